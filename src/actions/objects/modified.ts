import { FabricImage, type FabricObject } from 'fabric';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { pixelAlignImageObject } from '../../render/images/pixelAlignment';
import { kindOnCanvas } from '../../render/kinds/kinds';
import { normalizePlacement } from '../../render/placement';
import { storeFromCanvas } from '../record/canvasRecord';
import { updatedSavedWindowState } from '../window/windowMeta';
import { resolveDynamicSizes } from './dynamicSizes';

// The road of what is moved, turned or sized on the canvas itself, by hand or in a panel, into the record.

const placeOnDots = (object: FabricObject): void => {
  if (object instanceof FabricImage) pixelAlignImageObject(object);
  else normalizePlacement(object);
};

interface Changed {
  /** It has another size, which its settings also hold. */
  readonly isSized?: boolean;
  /** The user still chooses: no step for undo yet. Whoever closes the window then is asked all the same. */
  readonly isPreview?: boolean;
}

/** Puts the object on whole dots and stores the canvas as it is now. */
export const commitObjectModified =
  (object: FabricObject | null, { isSized, isPreview }: Changed = {}): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    if (object && isSized) {
      const record = getState().canvasRecord.present.objects.find(({ id }) => id === object.uuid);
      await kindOnCanvas(object).sized?.(object, record?.config ?? {});
      placeOnDots(object);
      await dispatch(resolveDynamicSizes([object.uuid]));
    }
    if (object) placeOnDots(object);
    getUserCanvas().requestRenderAll();
    await dispatch(storeFromCanvas(getState().canvasRecord.present, isPreview ? 'minor' : 'undoable'));
    if (isPreview) await dispatch(updatedSavedWindowState());
  };
