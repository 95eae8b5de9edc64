/*
 * Changes the variables of the design on the canvas and keeps the places that refer to them in
 * step. The thunks read the present canvas record when they run, build a new one beside it and
 * dispatch that. New values and settings go through withChange, which also adds a variable under
 * an unknown name. A new name or kind goes through redefine, which rewrites objects, other
 * variables, label settings, window state and the print log script together. One thunk leaves the
 * design alone and only selects the objects that refer to a variable.
 */
import type { Values } from '../../lib/values';
import { VariableRecord } from '../../model/records';
import { displayNameOf, variableNamesFromString } from '../../model/references';
import type { AppThunk } from '../../model/store';
import {
  defaultConfigForKind,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_LIST,
  LIST_OPTIONS_KEY,
  LIST_OPTIONS_VALUE_KEY,
} from '../../model/variableKinds';
import { mapVariables } from '../../model/variableUpkeep';
import { strictInputValueForFormat } from '../../variables/format';
import { withTypedText } from '../../variables/typedElsewhere';
import { updateLabelConfig } from '../label/label';
import { changedConfig } from '../objects/canvasObjects';
import { requestSelection } from '../objects/selection';
import { setPrintLogJS } from '../printers/printLogSettings';
import { storeAndRebuild, updateCanvasRecord } from '../record/canvasRecord';
import { withCompanion } from '../record/stepNotes';
import { selectDataTab } from '../window/tabs';
import { changeUI, moved } from '../window/ui';
import {
  inLabelConfig,
  inObject,
  inScript,
  inUI,
  inVariable,
  type Renaming,
  referringSettings,
  settingsForRename,
} from './variableReferences';

/** A text is the variable's new value, a map changes its settings. */
export interface VariableChange {
  readonly name: string;
  readonly value: string | null | Values;
}

/**
 * Folds the changes in one after the other, so a later one for the same name builds on what the
 * earlier one left, and dispatches a single record for all of them.
 */
export const updateVariables =
  (changes: readonly VariableChange[], skipUndo = false): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    const state = getState();
    const { present } = state.canvasRecord;
    // Only a string counts as typed; null and a map of settings do not bring the variable to
    // withTypedText.
    const isTyped = ({ name }: VariableRecord) =>
      changes.some((change) => change.name === name && typeof change.value === 'string');
    // The typed text is handled after the whole list is folded in, so withTypedText gets the final
    // variable, together with the state from before the changes.
    const variables = changes
      .reduce<readonly VariableRecord[]>(withChange, present.variables)
      .map((variable) => (isTyped(variable) ? withTypedText(variable, state) : variable));
    const record = { ...present, variables };
    return dispatch(skipUndo ? updateCanvasRecord(record, 'minor') : updateCanvasRecord(record));
  };

export const updateVariable = (name: string, value: VariableChange['value'], skipUndo = false) =>
  updateVariables([{ name, value }], skipUndo);

const withChange = (
  variables: readonly VariableRecord[],
  { name, value }: VariableChange,
): readonly VariableRecord[] => {
  // A name that no variable has yet is appended, so the existing order holds and a later change in
  // the same list finds the new one.
  if (!variables.some((variable) => variable.name === name))
    return [...variables, VariableRecord({ name, value })];
  return variables.map((variable) => (variable.name === name ? changed(variable, value) : variable));
};

/**
 * Settings are laid over the old ones, key by key and one level deep: { a: 1, b: 2 } changed by {
 * b: 3 } becomes { a: 1, b: 3 }. Text and null replace the value and leave the settings.
 */
const changed = (variable: VariableRecord, value: unknown): VariableRecord => {
  if (value === null || typeof value === 'string') {
    // Only the format kind restricts its input, and it does so by the settings the variable has
    // now.
    const isFormat = variable.kind === KIND_PREFIX_FORMAT;
    return { ...variable, value: isFormat ? strictInputValueForFormat(value, variable.config) : value };
  }
  // Null is an object to typeof as well, so it has to be dealt with above before this test.
  if (typeof value === 'object') return { ...variable, config: { ...variable.config, ...value } };
  console.error(`canvasRecord updateVariables unknown type of value ${typeof value}`);
  return variable;
};

/** Only one that nothing refers to stays away. */
export const removeVariable =
  (name: string): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    // References to the name are not looked for here. An unknown name leaves the list as it was,
    // and the record is dispatched all the same.
    const variables = present.variables.filter((variable) => variable.name !== name);
    return dispatch(updateCanvasRecord({ ...present, variables }));
  };

/** Gives a variable another kind, with that kind's settings; "" makes it plain text. */
export const changeVariableKind =
  (name: string, newKind: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const variable = present.variables.find((entry) => entry.name === name);
    if (!variable) return null;
    // A copy, because the list branch writes into it and would otherwise alter the defaults of
    // that kind for later variables.
    const config = { ...defaultConfigForKind(newKind) };
    // A list begins with what the variable holds now.
    if (newKind === KIND_PREFIX_LIST)
      config[LIST_OPTIONS_KEY] = [{ [LIST_OPTIONS_VALUE_KEY]: [variable.value ?? ''] }];
    // The old settings are dropped, not merged. Every object is searched in all referring
    // settings, whatever its type, unlike in a rename, where settingsForRename picks them per
    // object.
    return dispatch(redefine(variable, { kind: newKind || null, config }, () => referringSettings));
  };

export const changeVariableName =
  (name: string, newName: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    // This also stops a rename to the variable's own name, so nothing is dispatched for it.
    if (present.variables.some((variable) => variable.name === newName)) {
      console.warn('changeVariableName newName already exists');
      return null;
    }
    const variable = present.variables.find((entry) => entry.name === name);
    if (!variable) {
      console.warn('changeVariableName could not find index of var');
      return null;
    }
    return dispatch(redefine(variable, { name: newName }, settingsForRename));
  };

/** Gives a variable another name or kind, also wherever the design refers to it. */
const redefine =
  (
    variable: VariableRecord,
    changes: Partial<VariableRecord>,
    /** Those that refer to it by its new name from now on. */
    settingsOf: typeof settingsForRename,
  ): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    // Both sides are whole variables, since a reference can carry the kind beside the name and
    // either may have changed.
    const renaming: Renaming = { from: variable, to: { ...variable, ...changes } };
    const record = {
      ...mapVariables(present, (entry) =>
        entry.name === variable.name ? { ...entry, ...changes } : inVariable(entry, renaming),
      ),
      objects: present.objects.map((object) => inObject(object, settingsOf(object), renaming)),
    };
    // Outside the canvas, undo has no history of its own.
    const apply =
      (step: Renaming): AppThunk =>
      (_dispatch, getState) => {
        // Read each time the step runs, so an undo much later rewrites the settings as they are
        // then and keeps what was changed in between.
        const { labelConfig, ui, printLog } = getState();
        dispatch(updateLabelConfig(inLabelConfig(labelConfig, step)));
        dispatch(changeUI(inUI(ui, step)));
        // An empty script is passed over, and one without a reference comes back equal and is not
        // stored again.
        const logged = printLog.js && inScript(printLog.js, step);
        if (logged && logged !== printLog.js) void dispatch(setPrintLogJS(logged));
      };
    // Undo is the same rewriting with the two ends swapped: after V1 became V2, it turns V2 back
    // into V1.
    const companion = { redo: apply(renaming), undo: apply({ from: renaming.to, to: renaming.from }) };
    // The first time, the settings outside the canvas are changed here, ahead of the record;
    // withCompanion then attaches both directions to the canvas step.
    dispatch(companion.redo);
    return dispatch(withCompanion(companion, updateCanvasRecord(record)));
  };

/** Selects every object that refers to the variable. */
export const selectObjectsInUse =
  (name: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const { variables, objects } = getState().canvasRecord.present;
    if (!variables.some((variable) => variable.name === name)) {
      console.warn(`selectObjectsInUse no variable ${name}`);
      return null;
    }
    // References are reduced to their display names before the comparison, so the name given has
    // to be one without its kind.
    const refersTo = (text: unknown) => variableNamesFromString(text).map(displayNameOf).includes(name);
    const users = objects.filter(({ config }) => referringSettings.some((key) => refersTo(config[key])));
    return dispatch(requestSelection(users.map(({ id }) => id)));
  };

/** Moves a variable in the user's order. */
export const moveVariable =
  (from: number, to: number): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const { variablesCached } = present;
    // The positions are indexes into variablesCached, not variables. The in test turns away
    // negative numbers and those past the end.
    if (from === to || !(from in variablesCached) || !(to in variablesCached)) return null;
    return dispatch(updateCanvasRecord({ ...present, variablesCached: moved(variablesCached, from, to) }));
  };

/** Makes an object's text the value of a new variable, and has the object refer to that. */
export const convertToVariable =
  (id: string, name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    // Taken before the object's text becomes the reference, which would otherwise end up as the
    // variable's own value. An object without text gives an empty value.
    const text = present.objects.find((object) => object.id === id)?.config.text ?? '';
    const referring = changedConfig(present, id, () => ({ text: `{${name}}` }));
    // Without a changed object no variable is made either.
    if (!referring) return;
    // Both at once: undo never leaves a variable without its text.
    const record = { ...referring, variables: withChange(referring.variables, { name, value: text }) };
    await dispatch(storeAndRebuild(record));
    dispatch(selectDataTab());
  };
