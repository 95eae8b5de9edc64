import { inBurst } from '../actions/undo';
import { updateVariables } from '../actions/variables/variables';
import type { Values } from '../lib/values';
import type { VariableRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { type Form, storePendingChanges } from '../widgets/form/forms';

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

/** The settings of one variable, a field for each. */
export const settingsForm = (name: string): Form => ({
  name: `variable ${name}`,
  initialValues: ({ canvasRecord }) =>
    canvasRecord.present.variablesCached.find((variable) => variable.name === name)?.config ?? gone,
  store: (config) => async (dispatch, getState) => {
    // Removed or renamed meanwhile: it must not come back.
    if (!getState().canvasRecord.present.variables.some((variable) => variable.name === name)) return;
    const store = updateVariables([{ name, value: config }]);
    // What is typed goes through many values on its way to one; each tick of a box counts.
    const isTyped = !Object.values(config).some((value) => typeof value === 'boolean');
    await dispatch(isTyped ? inBurst(`set ${name} ${Object.keys(config)}`, () => store) : store);
  },
});

const gone: Values = {};

/** Changes settings of a variable together with the value that goes with them, as one step. */
export const setUpVariable =
  (name: string, config: Values, value?: string): AppThunk<Promise<unknown>> =>
  async (dispatch) => {
    await dispatch(storePendingChanges());
    const changes = [{ name, value: config }, ...(value === undefined ? [] : [{ name, value }])];
    return dispatch(updateVariables(changes));
  };
