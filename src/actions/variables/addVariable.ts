import type { Values } from '../../lib/values';
import { ELEMENT_IMAGE_DYNAMIC, ELEMENT_TEXT } from '../../model/constants';
import type { VariableRecord } from '../../model/records';
import { referenceTo } from '../../model/references';
import type { AppThunk } from '../../model/store';
import {
  defaultConfigForKind,
  KIND_PREFIX_CAMERA,
  variableSampleDataForKind,
} from '../../model/variableKinds';
import { requestAdd } from '../objects/add';
import { updateVariables, type VariableChange } from './variables';

export interface VariableToAdd {
  readonly name: string;
  /** Empty for plain text. */
  readonly kind: string;
  /** Without one it gets its kind's sample. */
  readonly value?: string;
  /** Settings beside those that its kind begins with. */
  readonly config?: Values;
}

/**
 * Makes a variable, and an object that shows it unless it is plain text, as one step. Resolves with false when there
 * is one of that name, or none is given.
 */
export const addVariable =
  (variable: VariableToAdd): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { name, kind } = variable;
    if (!name || name === '_') return false;
    if (isTaken(getState().canvasRecord.present.variables, name, kind)) return false;
    if (kind) await dispatch(addObjectShowing([variable]));
    else await dispatch(updateVariables(changesFor(variable)));
    return true;
  };

/** Whoever asks again for a variable that no text shows any more gets it back as he had set it up. */
export const isTaken = (variables: readonly VariableRecord[], name: string, kind: string): boolean => {
  const known = variables.find((variable) => variable.name === name);
  return known !== undefined && (known.inUse || !kind || known.kind !== kind);
};

/** Puts an object onto the label that shows variables. Those that aren't there are made, the others stay as they are. */
export const addObjectShowing =
  (variables: readonly VariableToAdd[], content = referenceTo(variables[0]!)): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    const known = getState().canvasRecord.present.variables;
    const missing = variables.filter(({ name }) => !known.some((variable) => variable.name === name));
    /** One that is there may be of another kind. */
    const text = known.reduce((result, variable) => {
      const meant = variables.find(({ name }) => name === variable.name);
      return meant ? result.replace(referenceTo(meant), () => referenceTo(variable)) : result;
    }, content);
    // The step that adds the object takes them along.
    await dispatch(updateVariables(missing.flatMap(changesFor), true));
    const isPicture = variables[0]!.kind === KIND_PREFIX_CAMERA;
    return dispatch(
      requestAdd({
        type: isPicture ? ELEMENT_IMAGE_DYNAMIC : ELEMENT_TEXT,
        payload: text,
        options: { select: false },
      }),
    );
  };

const changesFor = ({ name, kind, value, config }: VariableToAdd): VariableChange[] => [
  { name, value: value ?? variableSampleDataForKind(kind) },
  { name, value: { ...defaultConfigForKind(kind), ...config } },
];
