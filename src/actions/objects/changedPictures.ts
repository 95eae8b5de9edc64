import { wait } from '../../lib/promises';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { kindOf } from '../../render/kinds/kinds';
import { requestObjectRefresh } from './objectRefresh';

/** A file that is still being written changes again within this time. */
const REST_MS = 300;

/** One that never rests is shown as far as it is. */
const MOST_LOOKS = 10;

/** Shows logos and photos as their files are now, where another program has replaced these. */
export const showChangedPictures = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  for (const { id, type, config } of getState().canvasRecord.present.objects) {
    const object = getUserCanvas().getObjectByUUID(id);
    const isOutdated = async () => Boolean(object && (await kindOf(type).isOutdated?.(object, config)));
    for (let left = MOST_LOOKS; left > 0 && (await isOutdated()); left--) {
      await wait(REST_MS);
      await dispatch(requestObjectRefresh(id)).catch((error: Error) =>
        console.warn(`showChangedPictures ${id}: ${error.message}`),
      );
      await wait(REST_MS);
    }
  }
};
