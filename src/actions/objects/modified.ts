import { FabricImage, type FabricObject } from 'fabric';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { pixelAlignImageObject } from '../../render/images/pixelAlignment';
import { kindOnCanvas } from '../../render/kinds/kinds';
import { normalizePlacement } from '../../render/placement';
import { updateCanvasRecord, updateCanvasRecordMinor } from '../record/canvasRecord';
import { updatedSavedWindowState } from '../window/windowMeta';
import { resolveDynamicSizes } from './dynamicSizes';

// The road of what is moved, turned or sized on the canvas itself, by hand or in a panel, into the record.

const placeOnDots = (object: FabricObject): void => {
  if (object instanceof FabricImage) pixelAlignImageObject(object);
  else normalizePlacement(object);
};

type Store = typeof updateCanvasRecord;

/** Puts the object on whole dots and stores the canvas as it is now. */
const storeCanvas =
  (store: Store) =>
  (object?: FabricObject | null): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    const manager = CanvasManager.getUserInstance();
    if (object) placeOnDots(object);
    manager.canvas.requestRenderAll();
    return dispatch(store(manager.bumpCanvasRecordUuid(getState().canvasRecord.present)));
  };

/** One step for undo. */
export const commitObjectModified = storeCanvas(updateCanvasRecord);

/** Outside the undo history, while the user still chooses. Whoever closes the window then is asked all the same. */
export const previewObjectModified = storeCanvas((record) => async (dispatch) => {
  await dispatch(updateCanvasRecordMinor(record));
  await dispatch(updatedSavedWindowState());
  return null;
});

const storeSized =
  (storeObject: typeof commitObjectModified) =>
  (object: FabricObject): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const record = getState().canvasRecord.present.objects.find(({ id }) => id === object.uuid);
    await kindOnCanvas(object).sized?.(object, record?.config ?? {});
    placeOnDots(object);
    await dispatch(resolveDynamicSizes([object.uuid]));
    return dispatch(storeObject(object));
  };

/** The same for an object of another size, which its settings also hold. */
export const commitObjectSized = storeSized(commitObjectModified);
export const previewObjectSized = storeSized(previewObjectModified);
