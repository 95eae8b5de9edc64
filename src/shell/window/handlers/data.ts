import { importChosenFile } from '../../../actions/data/userImports';
import { isImportable } from '../../../import/importable';
import { isLoading } from '../../../model/busy';
import type { Store } from '../../../model/store';
import { registerPendingOperation } from '../../../printjobs/readiness';
import { takeDroppedFiles } from '../droppedFiles';
import type { MessageHandlers } from '../installHandlers';

/** Rows for the window's design that come from outside the window. */
export const dataHandlers = (store: Store): MessageHandlers => {
  const importFirst = async (paths: Promise<readonly string[]>): Promise<void> => {
    const [path] = await paths;
    await designLoaded(store);
    if (path) await store.dispatch(importChosenFile(path));
  };
  /** A print that follows at once prints the new rows. */
  const take = (paths: Promise<readonly string[]>): Promise<void> => {
    const imported = importFirst(paths);
    registerPendingOperation(imported);
    return imported;
  };
  takeDroppedFiles(isImportable, take);
  return { importFile: (path) => take(Promise.resolve([path])) };
};

const designLoaded = ({ getState, subscribe }: Store): Promise<void> =>
  new Promise((done) => {
    const check = () => {
      if (isLoading(getState())) return;
      unsubscribe();
      done();
    };
    const unsubscribe = subscribe(check);
    check();
  });
