import type { FabricImage } from 'fabric';
import type { Values } from '../../lib/values';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { handleImagePlaceholderConfig } from '../../render/images/pictureLoading';
import { kindOf } from '../../render/kinds/kinds';
import { withoutCounting } from '../record/baseline';
import { storeAndRebuild } from '../record/canvasRecord';

/** Loads an object's picture or lays out its text again. Its record stays as it is. */
export const requestObjectRefresh =
  (id: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const record = getState().canvasRecord.present.objects.find((object) => object.id === id);
    if (!record) {
      console.warn('requestObjectRefresh not found');
      return;
    }
    const { refresh } = kindOf(record.type);
    if (refresh) await showing(() => refresh(canvasObject(id), record, getState()));
  };

/** One object after another. Those that fail keep no other from its turn; their failures are passed on at the end. */
export const refreshAllObjects = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const failures: unknown[] = [];
  for (const { id } of getState().canvasRecord.present.objects)
    await dispatch(requestObjectRefresh(id)).catch((error) => failures.push(error));
  if (failures.length > 0)
    throw new AggregateError(failures, `${failures.length} objects could not be refreshed`);
};

/** Draws the label anew from its record, for what no record holds: the language of dates. */
export const drawAnew = (): AppThunk<Promise<null>> => (dispatch, getState) =>
  dispatch(withoutCounting(storeAndRebuild(getState().canvasRecord.present, 'minor')));

/** Loads the picture of the given value, or of the one that shows now. Gives the settings with the picture's size. */
export const reloadPicture = ({ id, config }: CanvasObjectRecord, value?: string): Promise<Values> =>
  showing(() => {
    const image = canvasObject(id) as FabricImage;
    return handleImagePlaceholderConfig(image, { ...config, renderedText: value ?? image.renderedText });
  });

/** Has the canvas drawn after a change of its objects, a failed one too. */
const showing = async <Result>(change: () => Result | Promise<Result>): Promise<Result> => {
  try {
    return await change();
  } finally {
    getUserCanvas().requestRenderAll();
  }
};

const canvasObject = (id: string) => {
  const object = getUserCanvas().getObjectByUUID(id);
  if (!object) throw new Error(`no object ${id} on the canvas`);
  return object;
};
