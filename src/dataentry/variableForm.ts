import { inBurst } from '../actions/undo';
import { updateVariables } from '../actions/variables/variables';
import type { Values } from '../lib/values';
import type { VariableRecord } from '../model/records';
import type { Form } from '../widgets/form/forms';

/** The values of the design's variables, a field for each name. */
export const variableForm: Form = {
  name: 'variables',
  initialValues: ({ canvasRecord }) => valuesOf(canvasRecord.present.variablesCached),
  store: (values) => {
    const changes = Object.entries(values).map(([name, value]) => ({ name, value }));
    return inBurst(`type ${Object.keys(values)}`, () => updateVariables(changes));
  },
};

const known = new WeakMap<readonly VariableRecord[], Values>();

/** Asked for by every field whenever anything in the window changes. */
const valuesOf = (variables: readonly VariableRecord[]): Values => {
  const values =
    known.get(variables) ?? Object.fromEntries(variables.map(({ name, value }) => [name, value ?? '']));
  known.set(variables, values);
  return values;
};
