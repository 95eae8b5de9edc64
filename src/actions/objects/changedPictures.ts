import { withdrawMessage } from '../../desktop/window/dialogs/messageBox';
import { baseName } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { repeat } from '../../lib/repeat';
import { listOf } from '../../lib/texts';
import { request } from '../../messages/window/messages';
import { isBusy } from '../../model/busy';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk, Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { pictureSettled } from '../../render/images/pictureLoading';
import { kindOf } from '../../render/kinds/kinds';
import { requestObjectRefresh } from './objectRefresh';

/** A file that is still being written changes again within this time. */
const REST_MS = 300;

/** One that never rests is shown as far as it is. */
const MOST_LOOKS = 10;

/**
 * Shows logos and photos as their files are now, where another program has replaced these. For somebody who waits until
 * all are there, `waiting` names those to come.
 */
export const showChangedPictures =
  (waiting?: Map<string, string>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const showChanged = async ({ id, type, config }: CanvasObjectRecord) => {
      const object = getUserCanvas().getObjectByUUID(id);
      const { isOutdated } = kindOf(type);
      if (!object || !isOutdated) return;
      waiting?.set(id, baseName(String(object.renderedText || config.text || '')));
      const isChanged = async () => {
        // What is written while a picture loads counts as newer.
        if (waiting) await pictureSettled(object)?.catch(() => {});
        return isOutdated(object, config);
      };
      for (let left = MOST_LOOKS; left > 0 && (await isChanged()); left--) {
        await wait(REST_MS);
        await dispatch(requestObjectRefresh(id)).catch((error: Error) =>
          console.warn(`showChangedPictures ${id}: ${error.message}`),
        );
        await wait(REST_MS);
      }
      waiting?.delete(id);
    };
    await Promise.all(getState().canvasRecord.present.objects.map(showChanged));
  };

const LOOK_MS = 1000;

/** The label on the screen shows logos and photos as their files are. */
export const followPictures = ({ dispatch, getState }: Store): void =>
  repeat('followPictures', LOOK_MS, async () => {
    if (!isBusy(getState())) await dispatch(showChangedPictures());
  });

/** So long nobody wonders why nothing happens. */
const TELL_MS = 1500;

const MESSAGE = 'waiting for pictures';

/** Shows them for somebody who waits for it, and reads for what. Answers false once he has cancelled. */
export const changedPicturesShown = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  const waiting = new Map<string, string>();
  const shown = dispatch(showChangedPictures(waiting)).then(() => true);
  if (await Promise.race([shown, wait(TELL_MS)])) return true;
  const cancelled = request('messageBox', {
    name: MESSAGE,
    type: 'info',
    title: 'Waiting for Pictures',
    message: 'These files have changed, or are slow to answer. The label prints as soon as it shows them.',
    detail: listOf([...new Set(waiting.values())]),
    buttons: ['Cancel'],
  });
  const isShown = await Promise.race([shown, cancelled.then(() => false)]);
  if (isShown) withdrawMessage(MESSAGE);
  return isShown;
};
