import type { FabricImage, FabricText } from 'fabric';
import type { Values } from '../../lib/values';
import {
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_TEXT,
} from '../../model/constants';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { handleImageConfig } from '../../render/images/imageObjects';
import { handleImagePlaceholderConfig } from '../../render/images/pictureLoading';
import { isStandIn } from '../../render/images/StandIn';
import { setStyledText } from '../../render/text/styledText';

/** Loads an object's picture or lays out its text again. Its record stays as it is. */
export const requestObjectRefresh =
  (id: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const { canvasRecord, fonts } = getState();
    const record = canvasRecord.present.objects.find((object) => object.id === id);
    if (!record) {
      console.warn('requestObjectRefresh not found');
      return;
    }
    const { type, config } = record;
    if (type === ELEMENT_IMAGE_DYNAMIC || type === ELEMENT_IMAGE_CATALOG) await reloadPicture(record);
    if (type === ELEMENT_IMAGE) handleImageConfig(canvasObject(id) as FabricImage, config);
    if (type !== ELEMENT_TEXT) return;
    const text = canvasObject(id);
    if (!isStandIn(text)) setStyledText(text as FabricText, config.text, fonts);
  };

/** One object after another. Those that fail keep no other from its turn; their failures are passed on at the end. */
export const refreshAllObjects = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const failures: unknown[] = [];
  for (const { id } of getState().canvasRecord.present.objects)
    await dispatch(requestObjectRefresh(id)).catch((error) => failures.push(error));
  if (failures.length > 0)
    throw new AggregateError(failures, `${failures.length} objects could not be refreshed`);
};

/** Loads the picture of the given value, or of the one that shows now. Gives the settings with the picture's size. */
export const reloadPicture = async ({ id, config }: CanvasObjectRecord, value?: string): Promise<Values> => {
  const image = canvasObject(id) as FabricImage;
  try {
    return await handleImagePlaceholderConfig(image, {
      ...config,
      renderedText: value ?? image.renderedText,
    });
  } finally {
    getUserCanvas().requestRenderAll();
  }
};

const canvasObject = (id: string) => {
  const object = getUserCanvas().getObjectByUUID(id);
  if (!object) throw new Error(`no object ${id} on the canvas`);
  return object;
};
