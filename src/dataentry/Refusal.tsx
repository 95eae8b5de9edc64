import type { VariableRecord } from '../model/records';
import { isRead, useRefusal } from './printedValue';
import styles from './Refusal.module.css';

/** Under a variable's field, why its value can't print, or prints as nobody expects. */
export const Refusal = ({ variable }: { variable: VariableRecord }) =>
  isRead(variable) ? <Why variable={variable} /> : null;

const Why = ({ variable }: { variable: VariableRecord }) => {
  const why = useRefusal(variable);
  return why && <output className={why.prints ? styles.note : styles.refusal}>{why.text}</output>;
};
