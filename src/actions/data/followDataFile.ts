import { fileHash, readPart, stat } from '../../desktop/window/files';
import {
  isFileSource,
  isFollowed,
  RESOURCE_FILENAME_SHARED,
  shortStringForDataSourceRecord,
} from '../../import/dataSource';
import { cacheKeyOf, sizeInKey } from '../../import/window/cacheKey';
import { folderOf } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { repeat } from '../../lib/repeat';
import { SerialQueue } from '../../lib/serialQueue';
import { isLoading } from '../../model/busy';
import type { ImportRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { designLoaded } from '../document/documentLoad';
import { noteStanding } from '../document/notes';
import { registerPendingOperation } from '../window/pendingOperations';
import { dataFileOf } from './dataFilePath';
import { changeDataImport } from './dataImport';
import { FileOutOfReach, importFailure, NoRows, RowsOutdated } from './importFailure';
import { newestRows, reimport } from './imports';
import { setNewestRows } from './newestRows';
import { downloadEnded, reloadRows, sharedFault } from './sharedSources';
import { type Disk, WrittenFile } from './writtenFile';

const LOOK_MS = 400;

/**
 * A file that is never at rest keeps a print waiting for so many looks, however busy the computer is. One that only looks
 * cut off rests before.
 */
const MOST_LOOKS = 60;
const REST_LOOK_MS = 100;

/** A share that doesn't answer. */
const SILENCE_MS = 10_000;

/** Some programs remove a file before they write it anew. */
const REPLACE_MS = 2000;

/** A program that writes a list line by line may take so long for each. */
const GROWTH_MS = 3000;

/** Without a connection, the last download counts. */
const DOWNLOAD_MS = 5000;

/**
 * Takes in what a program's print needs of the file. `isAsked`: also that of a design whose rows don't follow it, and a shared
 * one as it is online. Gives the rows where the window keeps its own for now.
 */
export type TakeDataFile = (print: {
  readonly printsRows: boolean;
  readonly isAsked: boolean;
}) => Promise<ImportRecord | null>;

interface Look {
  /** Compares the content, too: before a print. */
  readonly isExact?: boolean;
  /** Also where the rows don't follow the file. */
  readonly isAsked?: boolean;
}

/** How the window's rows stand to their file. */
type Standing =
  /** A list that lies within the one before may still be written line by line until then. */
  | { readonly name: 'current'; readonly growsUntil: number }
  /** Another program is writing it, or has just removed it to do so. */
  | { readonly name: 'growing' }
  /** Its titles stand alone. Its first row may still be written until then. */
  | { readonly name: 'empty'; readonly growsUntil: number }
  /** It is newer, and somebody chooses or edits the rows that the window has. */
  | { readonly name: 'held' }
  | { readonly name: 'gone' }
  | { readonly name: 'unreadable'; readonly fault: Error };

const current: Standing = { name: 'current', growsUntil: 0 };

/** A workbook is an archive: its directory stands at its end, and behind that a note at most. */
const DIRECTORY_END = 66_000;

const disk: Disk = {
  find: async (path) => {
    const found = await stat(path);
    if (!found) return null;
    const { ctimeMs, mtimeMs } = found;
    return { key: cacheKeyOf(path, found), ctimeMs, age: Date.now() - mtimeMs };
  },
  hash: fileHash,
  goesOn: async (path, { key, hash }) =>
    Boolean(key && hash && (await fileHash(path, sizeInKey(key))) === hash),
  hasEnd: async (path) => {
    const found = await stat(path);
    if (!found?.size) return false;
    const isWorkbook = /\.xls[xm]$/i.test(path);
    const length = Math.min(found.size, isWorkbook ? DIRECTORY_END : 1);
    const end = await (await readPart(path, found.size - length, length)).text();
    return isWorkbook ? end.includes('PK\x05\x06') : /[\r\n]/.test(end);
  },
};

/**
 * Imports the design's data file again whenever another program has written it. Gives what takes in its newest version at
 * once: a program that prints right after it has written the file means the new rows. That fails when the program prints
 * rows, and nobody knows whether the window has those of the file.
 */
export const followDataFile = (store: Store): TakeDataFile => {
  let file: WrittenFile | null = null;
  /** What the window's state said of the file when it was found. */
  let foundBy: readonly unknown[] = [];
  let standing = current as Standing;

  const isGrowing = (): boolean =>
    standing.name === 'growing' || (standing.name === 'empty' && performance.now() < standing.growsUntil);

  /** People read it in the window, until it has mended itself. */
  const set = (next: Standing): void => {
    standing = next;
    const isEmpty = next.name === 'empty' && !isGrowing();
    if (store.getState().dataImport.isEmpty !== isEmpty) store.dispatch(changeDataImport({ isEmpty }));
    noteStanding('data file', noteOf(next, store.getState().dataImport));
  };
  const outdated = (reason: string) => new RowsOutdated(reason, store.getState().dataImport.timestamp);
  const setOutdated = (reason: string): void => set({ name: 'unreadable', fault: outdated(reason) });

  /** The file as the design holds it: what changed while the design was closed counts, too. */
  const fileToFollow = (): WrittenFile | null => {
    const state = store.getState();
    const { autoImport, dataSource } = state.dataImport;
    const present = [autoImport, dataSource, state.saved?.path, state.integrations];
    if (present.every((part, index) => part === foundBy[index])) return file;
    foundBy = present;
    const path = isFileSource(dataSource) ? dataFileOf(dataSource, state) : null;
    const { cacheKey: key, contentHash: hash } = dataSource?.config ?? {};
    const before = file?.path === path ? file : undefined;
    file = path ? new WrittenFile(path, autoImport ? { key, hash } : {}, disk, before) : null;
    set(isFollowed(state.dataImport) && !path ? { name: 'gone' } : current);
    return file;
  };

  const look = async ({ isExact, isAsked }: Look = {}): Promise<void> => {
    if (isLoading(store.getState())) return;
    const followed = fileToFollow();
    if (!followed || !(isAsked || isFollowed(store.getState().dataImport))) return;
    const isNew = await followed.hasNewVersion(performance.now(), isExact).catch((error: Error) => {
      if (fileToFollow() === followed) setOutdated(error.message);
      throw error;
    });
    // It may have been turned off, or another file chosen, while this one was looked at.
    if (fileToFollow() !== followed) return;
    const { path, goneSince, wasSeen, isChanging } = followed;
    if (goneSince !== null) {
      // A share that was disconnected takes the folder along. Whoever removes a list on purpose leaves that.
      if (wasSeen && (await stat(folderOf(path))) === null)
        return setOutdated(`${path} can not be reached: its folder is gone.`);
      const isReplaced = wasSeen && performance.now() - goneSince < REPLACE_MS;
      return set({ name: isReplaced ? 'growing' : 'gone' });
    }
    if (isNew) return readAgain(followed);
    if (isChanging) return set({ name: 'growing' });
    if (standing.name === 'empty') return set(standing);
    const isKnown = standing.name === 'unreadable' && !(standing.fault instanceof RowsOutdated);
    if (!isKnown && standing.name !== 'current') set(current);
  };

  const readAgain = async (followed: WrittenFile): Promise<void> => {
    const { selecting, editing, data: before } = store.getState().dataImport;
    if (selecting || editing) {
      // Rows that are being chosen or typed in must not move meanwhile: others would print, or get the text.
      followed.forget();
      return set({ name: 'held' });
    }
    try {
      await store.dispatch(reimport({}, { isAutomatic: true }));
    } catch (error) {
      if (error instanceof FileOutOfReach) {
        followed.forget();
        setOutdated(error.message);
      } else if (error instanceof NoRows)
        return set({ name: 'empty', growsUntil: performance.now() + GROWTH_MS });
      else set(importFailure(error as Error) ? { name: 'unreadable', fault: error as Error } : current);
      throw error;
    }
    fileToFollow();
    const { data } = store.getState().dataImport;
    const isWithin = data.length < before.length && data.every((row, index) => row === before[index]);
    set({ name: 'current', growsUntil: isWithin ? performance.now() + GROWTH_MS : 0 });
  };

  const looks = new SerialQueue();
  repeat('followDataFile', LOOK_MS, () => looks.add(look));

  const lookUntilWritten = async (how: Look): Promise<void> => {
    for (let left = MOST_LOOKS; ; left--) {
      await looks.add(() => look(how));
      if (!isGrowing()) break;
      if (left === 0) return setOutdated(`Another program is writing ${file?.path}.`);
      await wait(REST_LOOK_MS);
    }
    // Right after the design was opened it may just be asked for.
    await Promise.race([downloadEnded(), wait(DOWNLOAD_MS)]);
  };
  /** Nobody waits for it a second time. */
  let isSilent = false;
  /** What keeps the newest rows away is told by `standing`. */
  const takeNewest = async (how: Look = { isExact: true }): Promise<void> => {
    if (isSilent) return;
    const taken = lookUntilWritten(how)
      .catch((error: Error) => console.error(`followDataFile: ${error.message}`))
      .finally(() => {
        isSilent = false;
      });
    isSilent = await Promise.race([taken.then(() => false), wait(SILENCE_MS).then(() => true)]);
    if (isSilent) setOutdated(`${file?.path ?? 'The data'} can not be reached in time.`);
  };
  void registerPendingOperation(designLoaded(store).then(() => takeNewest()));
  setNewestRows(takeNewest);

  const takeFor: TakeDataFile = async ({ printsRows, isAsked }) => {
    const isOfFile = isFollowed(store.getState().dataImport);
    if (isAsked && !isOfFile) fileToFollow()?.forget();
    await takeNewest({ isExact: printsRows, isAsked });
    if (!isAsked && !(printsRows && isOfFile)) return null;
    const end = performance.now() + SILENCE_MS;
    while (standing.name === 'current' && performance.now() < standing.growsUntil) {
      if (performance.now() > end) throw outdated(`Another program is writing ${file?.path}.`);
      await wait(REST_LOOK_MS);
      await takeNewest();
    }
    const { dataImport } = store.getState();
    if (standing.name === 'held') return store.dispatch(newestRows());
    const isGone = standing.name === 'gone' || (isFileSource(dataImport.dataSource) && !file);
    // Without it, the design was saved with its rows for others.
    if (isGone && (isAsked || file?.wasSeen)) throw outdated(lackOf(dataImport, file));
    if (standing.name === 'empty') throw new NoRows();
    const fault = standing.name === 'unreadable' ? standing.fault : sharedFault(dataImport.dataSource);
    if (fault) throw fault;
    return null;
  };
  return async (print) => {
    const { dataSource } = store.getState().dataImport;
    if (print.isAsked && dataSource?.resource === RESOURCE_FILENAME_SHARED)
      await store.dispatch(reloadRows({}, { isAutomatic: true }));
    return takeFor(print).finally(() => {
      // Whoever doesn't follow the file misses nothing.
      if (!isFollowed(store.getState().dataImport)) set(current);
    });
  };
};

const lackOf = ({ dataSource }: ImportRecord, file: WrittenFile | null): string => {
  const path = file?.path ?? dataSource?.config.path;
  return path ? `There is no file ${path}.` : 'The source of the rows is not set up on this computer.';
};

const noteOf = (standing: Standing, rows: ImportRecord): string => {
  if (standing.name === 'gone')
    return rows.dataSource?.config.path ? missingDataNote(rows) : lackOf(rows, null);
  const failure = standing.name === 'unreadable' && importFailure(standing.fault);
  return failure ? `The rows stay as they were: the data file can't be read. ${failure.text}` : '';
};

/** Designs are sent without their lists, and show the last rows. */
const missingDataNote = ({ dataSource, timestamp }: ImportRecord): string => {
  const date = timestamp > 0 ? ` of ${new Date(timestamp).toLocaleDateString()}` : '';
  return `Missing here: the data file ${shortStringForDataSourceRecord(dataSource)}. The labels show its rows${date}.`;
};
