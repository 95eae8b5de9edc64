/*
 * Brings rows from files, shared sources and integrations to the window's design. The handlers
 * share one promise for the loaded design: what would work on the design waits for it, while the
 * list of shared imports is taken at once.
 */
import { importBroughtFile } from '../../../actions/data/broughtFiles';
import { handleSharedImportRecords, refreshOpened } from '../../../actions/data/sharedSources';
import { loadIntegration, loadSharedData } from '../../../actions/data/userImports';
import { designLoaded } from '../../../actions/document/documentLoad';
import { registerPendingOperation } from '../../../actions/window/pendingOperations';
import { isImportable } from '../../../import/importable';
import type { Store } from '../../../model/store';
import { takeDroppedFiles } from '../droppedFiles';
import type { MessageHandlers } from '../installHandlers';

/** Rows for the window's design that come from outside the window. */
export const dataHandlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  const loaded = designLoaded(store);
  takeDroppedFiles(isImportable, (paths) => dispatch(importBroughtFile(paths, loaded)));
  // Registered before the design is there, so the pending operation spans both the loading and the
  // refresh that follows it.
  registerPendingOperation(loaded.then(() => dispatch(refreshOpened())));
  return {
    // The single path is wrapped in a promise because dropped files, which share this import, have
    // their paths found later.
    importFile: (path) => dispatch(importBroughtFile(Promise.resolve([path]), loaded)),
    sharedSources: (sharedImports) => dispatch(handleSharedImportRecords(sharedImports)),
    loadSharedSource: ({ id }) => loaded.then(() => dispatch(loadSharedData(id))),
    loadIntegration: ({ id }) => loaded.then(() => dispatch(loadIntegration(id))),
  };
};
