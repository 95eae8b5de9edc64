import { dataFileOf } from '../../actions/data/dataFilePath';
import { tellFailureAside } from '../../actions/data/importFailure';
import { reimport } from '../../actions/data/imports';
import { designLoaded } from '../../actions/document/documentLoad';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import { readPart, stat } from '../../desktop/window/files';
import { isFileSource } from '../../import/dataSource';
import { cacheKeyForFilePath } from '../../import/window/cacheKey';
import { wait } from '../../lib/promises';
import { isLoading } from '../../model/busy';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { repeat } from './repeat';
import { type Disk, WrittenFile } from './writtenFile';

const LOOK_MS = 400;

/** A file that is never at rest, or a share that doesn't answer, keeps the first print waiting no longer than this. */
const MOST_OPENING_MS = 5000;

const disk: Disk = {
  keyOf: cacheKeyForFilePath,
  endsWithLineBreak: async (path) => {
    const found = await stat(path);
    if (!found?.size) return false;
    return /[\r\n]/.test(await (await readPart(path, found.size - 1, 1)).text());
  },
};

/**
 * Imports the design's data file again whenever another program has written it. What changed while the design was closed
 * is on the labels before the first of them prints.
 */
export const followDataFile = (store: Store): void => {
  let file: WrittenFile | null = null;
  let reasons: readonly unknown[] = [];

  /** The file as the design holds it: what changed while the design was closed counts, too. */
  const fileToFollow = (state: AppStateRecord): WrittenFile | null => {
    const { autoImport, dataSource } = state.dataImport;
    const present = [autoImport, dataSource, state.saved?.path, state.integrations];
    if (present.every((reason, index) => reason === reasons[index])) return file;
    reasons = present;
    const path = autoImport && isFileSource(dataSource) ? dataFileOf(dataSource, state) : null;
    return path ? new WrittenFile(path, dataSource!.config.cacheKey ?? null, disk) : null;
  };

  const follow = async (): Promise<void> => {
    // Rows that are being chosen or typed in must not move meanwhile: others would print, or get the text.
    const { selecting, editing } = store.getState().dataImport;
    if (isLoading(store.getState()) || selecting || editing) return;
    file = fileToFollow(store.getState());
    if (!(await file?.hasNewVersion(performance.now()))) return;
    // It may have been turned off, or another file chosen, while this one was looked at.
    if (fileToFollow(store.getState()) !== file) return;
    await store.dispatch(reimport({}, { isAutomatic: true })).catch((error: Error) => {
      void tellFailureAside(error);
      throw error;
    });
  };

  const loaded = designLoaded(store);
  const isUpToDate = new Promise<void>((done) => {
    const followOnce = () => follow().finally(() => file?.isChanging || done());
    void loaded.then(() => repeat('followDataFile', LOOK_MS, followOnce));
  });
  const patience = loaded.then(() => wait(MOST_OPENING_MS));
  void registerPendingOperation(Promise.race([isUpToDate, patience]));
};
