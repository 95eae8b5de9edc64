import { IText } from 'fabric';
import { readClipboardPicture, writeClipboardText } from '../../desktop/window/clipboard';
import { toJson } from '../../lib/orderedJson';
import { request } from '../../messages/window/messages';
import { canvasRecordFromJSON } from '../../model/designFile';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { requestAddPayloadForImagePath, requestAddPayloadForImageUri } from '../../render/images/addRequests';
import { reviveObjects } from '../../render/reviveObjects';
import { updateCanvasRecord } from '../record/canvasRecord';
import { requestAdd } from './add';
import { deleteSelected } from './deleteSelected';

// Copied objects lie with the main process, so that every window can paste them. The system's clipboard holds a
// copied text for other programs, and nothing otherwise: an older picture there would be pasted in their place.

/** How far a pasted object lies from the copied one, to the right and down. */
const PASTE_OFFSET = 10;

/** A paste right after a copy waits for it. */
let copying: Promise<unknown> = Promise.resolve();

/** Copies what is selected; false when nothing is. */
export const copySelected = (): AppThunk<boolean> => (_dispatch, getState) => {
  const manager = CanvasManager.getUserInstance();
  const selected = new Set(manager.getCanvasSelectedUUIDs());
  if (selected.size === 0) return false;
  const { present } = getState().canvasRecord;
  const objects = present.objects
    .filter(({ id }) => selected.has(id))
    .map((object) => ({ ...object, selected: false, highlighted: false, editing: false }));
  const canvas = manager.snapshot();
  const fabricRep = {
    ...canvas,
    objects: canvas.objects.filter(({ uuid }: { uuid: string }) => selected.has(uuid)),
  };
  const copied = toJson({ objects, fabricRep });
  const [only, ...others] = manager.getCanvasSelectedObjects();
  const text = only instanceof IText && others.length === 0 ? only.text : '';
  copying = Promise.all([
    request('storeSharedClipboard', copied),
    writeClipboardText(text).catch((error) => console.warn('copy: the system clipboard stays:', error)),
  ]);
  return true;
};

export const cutSelected = (): AppThunk<Promise<void>> => async (dispatch) => {
  if (dispatch(copySelected())) await dispatch(deleteSelected());
};

export const duplicateSelected = (): AppThunk<Promise<void>> => async (dispatch) => {
  if (dispatch(copySelected())) await dispatch(pasteObjects());
};

/** Pastes a file of the file manager, else a picture of another program, else the objects that were copied last. */
export const paste = (): AppThunk<Promise<void>> => async (dispatch) => {
  await copying;
  const [path] = await request('clipboardFilePaths');
  if (path) {
    await dispatch(requestAdd(await requestAddPayloadForImagePath(path)));
    return;
  }
  const picture = await readClipboardPicture().catch((error) => {
    console.warn('paste: the system clipboard can not be read:', error);
    return null;
  });
  if (picture) await dispatch(requestAdd(requestAddPayloadForImageUri(picture)));
  else await dispatch(pasteObjects());
};

const pasteObjects = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await copying;
  const text = await request('readSharedClipboard');
  if (!text) return;
  const copied = canvasRecordFromJSON(text);
  const objects = await reviveObjects(copied);
  const manager = CanvasManager.getUserInstance();
  await manager.built();
  const ids = new Map(copied.objects.map(({ id }) => [id, crypto.randomUUID()]));
  for (const object of objects) {
    object.set({
      uuid: ids.get(object.uuid),
      left: object.left + PASTE_OFFSET,
      top: object.top + PASTE_OFFSET,
    });
    object.setCoords();
  }
  manager.canvas.discardActiveObject();
  manager.canvas.add(...objects);
  const { present } = getState().canvasRecord;
  const pasted = copied.objects.map((object) => ({ ...object, id: ids.get(object.id)!, selected: true }));
  const record = manager.updateCanvasRecordObjects(present, (others) => [
    ...others.map((object) => ({ ...object, selected: false, highlighted: false })),
    ...pasted,
  ]);
  await dispatch(updateCanvasRecord(record));
  // The next paste lands beside this one.
  dispatch(copySelected());
};
