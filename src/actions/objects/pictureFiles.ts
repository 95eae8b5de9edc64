import { baseName, extensionOf } from '../../lib/paths';
import type { AppThunk } from '../../model/store';
import { requestAddPayloadForImagePath } from '../../render/images/addRequests';
import { registerPendingOperation } from '../window/pendingOperations';
import { showErrorBox } from '../window/windowDialogs';
import { requestAdd } from './add';

const endings = new Set(['.png', '.jpg', '.jpeg', '.gif', '.pdf', '.tif', '.tiff']);
export const isPictureFile = (name: string): boolean => endings.has(extensionOf(name));

/** A label whose objects are locked takes none. */
export const addDroppedPictures =
  (paths: Promise<readonly string[]>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!getState().canvasRecord.present.lockMovement) await dispatch(addPictureFiles(await paths));
  };

/** Puts pictures onto the label, of a PDF its first page. Tells the user which files hold none. */
export const addPictureFiles =
  (paths: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const failures: string[] = [];
    for (const path of paths)
      try {
        await registerPendingOperation(dispatch(addPictureFile(path)));
      } catch (error) {
        console.error('addPictureFiles:', error);
        failures.push(baseName(path));
      }
    await tellUnreadable(failures);
  };

/** A large photo takes seconds. */
const addPictureFile =
  (path: string): AppThunk<Promise<unknown>> =>
  async (dispatch) =>
    dispatch(requestAdd(await requestAddPayloadForImagePath(path)));

/** Names the files that hold no picture, if there are any. */
export const tellUnreadable = async (names: readonly string[]): Promise<void> => {
  if (names.length > 0) await showErrorBox('No Image', `No image could be read from ${names.join(', ')}.`);
};
