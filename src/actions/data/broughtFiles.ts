import { oneListText, oneListTitle } from '../../import/importable';
import { baseName } from '../../lib/paths';
import type { AppThunk } from '../../model/store';
import { registerPendingOperation } from '../window/pendingOperations';
import { showErrorBox } from '../window/windowDialogs';
import { importChosenFile } from './userImports';

/** Imports the first of the data files that were dropped on the window or that it was opened with, once it is loaded. */
export const importBroughtFile =
  (files: Promise<readonly string[]>, loaded: Promise<void>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    // A print that follows at once waits for the new rows, but not until the user has read why there are none.
    const [[path, ...others]] = await registerPendingOperation(Promise.all([files, loaded]));
    if (!path) return;
    await dispatch(importChosenFile(path));
    if (others.length > 0)
      await showErrorBox(oneListTitle, oneListText(baseName(path), others.map(baseName)));
  };
