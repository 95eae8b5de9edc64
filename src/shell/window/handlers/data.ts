import { handleSharedImportRecords, refreshOpened } from '../../../actions/data/sharedSources';
import { importChosenFile, loadIntegration, loadSharedData } from '../../../actions/data/userImports';
import { designLoaded } from '../../../actions/document/documentLoad';
import { registerPendingOperation } from '../../../actions/window/pendingOperations';
import { showErrorBox } from '../../../actions/window/windowDialogs';
import { isImportable, oneListText, oneListTitle } from '../../../import/importable';
import { baseName } from '../../../lib/paths';
import type { Store } from '../../../model/store';
import { takeDroppedFiles } from '../droppedFiles';
import type { MessageHandlers } from '../installHandlers';

/** Rows for the window's design that come from outside the window. */
export const dataHandlers = (store: Store): MessageHandlers => {
  const loaded = designLoaded(store);
  const take = async (paths: Promise<readonly string[]>): Promise<void> => {
    // A print that follows at once waits for the new rows, but not until the user has read why there are none.
    const [[path, ...others]] = await registerPendingOperation(Promise.all([paths, loaded]));
    if (!path) return;
    await store.dispatch(importChosenFile(path));
    if (others.length > 0)
      await showErrorBox(oneListTitle, oneListText(baseName(path), others.map(baseName)));
  };
  takeDroppedFiles(isImportable, take);
  registerPendingOperation(loaded.then(() => store.dispatch(refreshOpened())));
  return {
    importFile: (path) => take(Promise.resolve([path])),
    sharedSources: (sharedImports) => store.dispatch(handleSharedImportRecords(sharedImports)),
    loadSharedSource: ({ id }) => loaded.then(() => store.dispatch(loadSharedData(id))),
    loadIntegration: ({ id }) => loaded.then(() => store.dispatch(loadIntegration(id))),
  };
};
