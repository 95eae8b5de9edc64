import { IText } from 'fabric';
import { isReplacing } from '../../model/busy';
import { ELEMENT_TEXT } from '../../model/constants';
import type { CanvasObjectRecord, FontMapRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { CurvedText } from '../../render/text/CurvedText';
import { autoFit } from '../../render/text/fit';
import { DEFAULT_TEXT } from '../../render/text/newText';
import { showEditedText } from '../../render/text/showText';
import { storeFromCanvas, updateCanvasRecord } from '../record/canvasRecord';
import { inBurst } from '../undo';
import { changedConfig, changedObject } from './canvasObjects';

/** Lets the user type in a text on the canvas, or ends that. */
export const requestObjectEdit =
  (id: string, editing: boolean): AppThunk<Promise<unknown>> =>
  async (dispatch) =>
    dispatch(showObjectEdit(id, editing)) && dispatch(storeObjectEdit(id, editing));

/** Does so on the canvas, and says whether the record is still to follow. */
export const showObjectEdit =
  (id: string, editing: boolean): AppThunk<boolean> =>
  (_dispatch, getState) => {
    const { canvasRecord, fonts } = getState();
    const object = canvasRecord.present.objects.find((entry) => entry.id === id);
    if (!object || object.editing === editing) return false;
    const canvasObject = getUserCanvas().getObjectByUUID(id);
    if (!canvasObject || object.type !== ELEMENT_TEXT) return true;
    // Curved text can't be edited in place.
    if (canvasObject instanceof CurvedText) return false;
    setEditing(canvasObject as IText, object, editing, fonts);
    return true;
  };

/** Whether a text is being typed in is no change of the design: the record keeps its state id. */
export const storeObjectEdit =
  (id: string, editing: boolean): AppThunk<unknown> =>
  (dispatch, getState) => {
    const record = changedObject(getState().canvasRecord.present, id, (object) => ({ ...object, editing }));
    return record && dispatch(updateCanvasRecord(record, 'minor'));
  };

/** Stores what has been typed on the canvas. A burst of typing is one step. */
export const storeTypedText =
  (id: string, text: string): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    if (isReplacing(getState())) return;
    const { canvasRecord } = getState();
    await dispatch(
      inBurst(`type ${id}`, (isFirst) => {
        const record = changedConfig(canvasRecord.present, id, (config) => ({
          text,
          lastText: isFirst ? config.text : config.lastText,
        }));
        if (record) return storeFromCanvas(record);
        return async () => console.error(`storeTypedText: no object ${id}`);
      }),
    );
  };

/** Does what replaces the objects on the canvas, and puts the cursor back into the text in which it was. */
export const goOnTyping =
  (replace: AppThunk<Promise<unknown>>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const typedIn = getState().canvasRecord.present.objects.find(({ editing }) => editing);
    const shown = () => typedIn && getUserCanvas().getObjectByUUID(typedIn.id);
    const before = (shown() as IText | undefined)?._text;
    await dispatch(replace);
    const text = shown();
    if (!before || !(text instanceof IText) || text instanceof CurvedText || text.isEditing) return;
    text.enterEditing();
    // Entering selects the whole text, as the next letter is to replace only one that was never written.
    await null;
    if (text.text === DEFAULT_TEXT) return;
    const cursor = endOfChange(before, text._text);
    text.setSelectionStart(cursor);
    text.setSelectionEnd(cursor);
  };

/** Where in the changed text that ends which isn't as before. */
const endOfChange = (before: readonly string[], now: readonly string[]): number => {
  let kept = 0;
  while (kept < Math.min(before.length, now.length) && before.at(-1 - kept) === now.at(-1 - kept)) kept++;
  return now.length - kept;
};

/** While it is edited, a text shows its markup and references as they were typed. */
const setEditing = (
  text: IText,
  { config }: CanvasObjectRecord,
  editing: boolean,
  fonts: FontMapRecord,
): void => {
  if (!editing) {
    if (text.isEditing) text.exitEditing();
    showEditedText(text, text.text, config, fonts);
    return;
  }
  // The field stays in which an input method may be about to write.
  if (text.isEditing && text.text === config.text && Object.keys(text.styles).length === 0) {
    autoFit(text);
    return;
  }
  text.exitEditing();
  text.set({ styles: {} });
  text.set({ text: config.text ?? '' });
  text.enterEditing();
  autoFit(text);
};
