import type { VariableRecord } from '../model/records';
import { isRead, useRefusal } from './usePrintedValues';

/** Under a variable's field, why its value can't print, or prints as nobody expects. */
export const Refusal = ({ variable }: { variable: VariableRecord }) =>
  isRead(variable) ? <Why variable={variable} /> : null;

const Why = ({ variable }: { variable: VariableRecord }) => {
  const why = useRefusal(variable);
  if (!why) return null;
  return (
    <output className="help-text" style={{ color: why.prints ? undefined : 'var(--red)' }}>
      {why.text}
    </output>
  );
};
