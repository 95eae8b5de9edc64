import { dataFileOf } from '../../actions/data/dataFilePath';
import { tellFailureAside } from '../../actions/data/importFailure';
import { reimport } from '../../actions/data/imports';
import { readPart, stat } from '../../desktop/window/files';
import { isFileSource } from '../../import/dataSource';
import { cacheKeyForFilePath } from '../../import/window/cacheKey';
import { isLoading } from '../../model/busy';
import type { AppStateRecord, DataSourceRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { type Disk, WrittenFile } from './writtenFile';

const LOOK_MS = 400;

const disk: Disk = {
  keyOf: cacheKeyForFilePath,
  endsWithLineBreak: async (path) => {
    const found = await stat(path);
    if (!found?.size) return false;
    return /[\r\n]/.test(await (await readPart(path, found.size - 1, 1)).text());
  },
};

/** Imports the design's data file again whenever another program has written it. */
export const followDataFile = (store: Store): void => {
  let file: WrittenFile | null = null;
  let source: DataSourceRecord | null = null;

  /** The file as the design holds it: what changed while the design was closed counts, too. */
  const fileToFollow = (state: AppStateRecord): WrittenFile | null => {
    const { autoImport, dataSource } = state.dataImport;
    if (!autoImport || !isFileSource(dataSource)) return null;
    const path = dataFileOf(dataSource, state);
    if (!path) return null;
    if (file?.path === path && source === dataSource) return file;
    return new WrittenFile(path, dataSource.config.cacheKey ?? null, disk);
  };

  const look = async (): Promise<void> => {
    const state = store.getState();
    if (isLoading(state)) return;
    file = fileToFollow(state);
    source = state.dataImport.dataSource;
    if (!(await file?.hasNewVersion(performance.now()))) return;
    // It may have been turned off, or another file chosen, while this one was looked at.
    if (fileToFollow(store.getState()) !== file) return;
    await store.dispatch(reimport({}, { isAutomatic: true }));
  };

  const lookAgain = async (): Promise<void> => {
    try {
      await look();
    } catch (error) {
      console.error('followDataFile:', error);
      void tellFailureAside(error as Error);
    }
    setTimeout(lookAgain, LOOK_MS);
  };
  void lookAgain();
};
