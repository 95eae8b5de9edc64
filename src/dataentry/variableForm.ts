import { inBurst } from '../actions/undo';
import { updateVariables } from '../actions/variables/variables';
import type { Values } from '../lib/values';
import type { VariableRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { SCRIPT_KEY } from '../model/variableKinds';
import { pendingChanges } from '../widgets/form/formReducer';
import { type Form, storePendingChanges } from '../widgets/form/forms';
import { isTried } from './editors/script/liveRun';

/** The values of the design's variables, a field for each name. */
export const variableForm: Form = {
  name: 'variables',
  initialValues: ({ canvasRecord }) => valuesOf(canvasRecord.present.variablesCached),
  store: (values) => async (dispatch, getState) => {
    const { variables } = getState().canvasRecord.present;
    const changes = Object.entries(values)
      // Removed or renamed meanwhile: it must not come back.
      .filter(([name]) => variables.some((variable) => variable.name === name))
      .map(([name, value]) => ({ name, value }));
    if (changes.length === 0) return;
    await dispatch(inBurst(`type ${Object.keys(values)}`, () => updateVariables(changes)));
  },
};

const known = new WeakMap<readonly VariableRecord[], Values>();

/** Asked for by every field whenever anything in the window changes. */
const valuesOf = (variables: readonly VariableRecord[]): Values => {
  const values =
    known.get(variables) ??
    Object.fromEntries(variables.map(({ name, value }) => [name, String(value ?? '')]));
  known.set(variables, values);
  return values;
};

/** The settings of one variable, a field for each. */
export const settingsForm = (name: string): Form => ({
  name: formName(name),
  initialValues: ({ canvasRecord }) =>
    canvasRecord.present.variablesCached.find((variable) => variable.name === name)?.config ?? gone,
  store: (config) => async (dispatch, getState) => {
    if (SCRIPT_KEY in config) {
      const isKnown = await isTried(getState(), config[SCRIPT_KEY]);
      // The text that the user goes on with comes after it.
      if (!isKnown && SCRIPT_KEY in pendingChanges(getState().form, formName(name)).edits) return;
    }
    // Removed or renamed meanwhile: it must not come back.
    if (!getState().canvasRecord.present.variables.some((variable) => variable.name === name)) return;
    const store = updateVariables([{ name, value: config }]);
    // What is typed goes through many values on its way to one; each tick of a box counts.
    const isTyped = !Object.values(config).some((value) => typeof value === 'boolean');
    await dispatch(isTyped ? inBurst(`set ${name} ${Object.keys(config)}`, () => store) : store);
  },
});

const formName = (name: string): string => `variable ${name}`;

const gone: Values = {};

/** Changes settings of a variable together with the value that goes with them, as one step. */
export const setUpVariable =
  (name: string, config: Values, value?: string): AppThunk<Promise<unknown>> =>
  async (dispatch) => {
    await dispatch(storePendingChanges());
    const changes = [{ name, value: config }, ...(value === undefined ? [] : [{ name, value }])];
    return dispatch(updateVariables(changes));
  };
