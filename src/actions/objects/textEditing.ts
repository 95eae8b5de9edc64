import type { IText } from 'fabric';
import { ELEMENT_TEXT } from '../../model/constants';
import type { CanvasObjectRecord, CanvasRecord, FontMapRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { CurvedText } from '../../render/text/CurvedText';
import { autoFit } from '../../render/text/fit';
import { showEditedText } from '../../render/text/showText';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { changedObject } from './canvasObjects';

/**
 * Lets the user type in a text on the canvas, or ends that. With `prepareOnly` the new record goes back to the
 * caller, who stores it.
 */
export const requestObjectEdit =
  (id: string, editing: boolean, prepareOnly = false): AppThunk<Promise<CanvasRecord | null>> =>
  async (dispatch, getState) => {
    const { canvasRecord, fonts } = getState();
    const manager = CanvasManager.getUserInstance();
    const object = canvasRecord.present.objects.find((entry) => entry.id === id);
    if (!object || object.editing === editing) return null;

    const canvasObject = manager.canvas.getObjectByUUID(id);
    const isText = canvasObject !== undefined && object.type === ELEMENT_TEXT;
    // Curved text can't be edited in place.
    const isCurved = isText && canvasObject instanceof CurvedText;
    if (isText && !isCurved) setEditing(canvasObject as IText, object, editing, fonts);
    const changed = changedObject(canvasRecord.present, id, (entry) =>
      isCurved ? entry : { ...entry, editing },
    )!;
    const record = manager.bumpCanvasRecordUuid(changed);
    if (prepareOnly) return record;
    await dispatch(updateCanvasRecordMinor(record));
    return null;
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
  text.exitEditing();
  text.set({ styles: {} });
  text.set({ text: config.text ?? '' });
  text.enterEditing();
  autoFit(text);
};
