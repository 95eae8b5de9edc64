import { dataFileOf } from '../../actions/data/dataFilePath';
import {
  FileOutOfReach,
  importFailure,
  noteFileFault,
  RowsOutdated,
  sharedFaults,
} from '../../actions/data/importFailure';
import { reimport } from '../../actions/data/imports';
import { setNewestRows } from '../../actions/data/newestRows';
import { downloadEnded, reloadRows } from '../../actions/data/sharedSources';
import { designLoaded } from '../../actions/document/documentLoad';
import { noteOpening, withdrawNote } from '../../actions/document/openingNotes';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import { fileHash, readPart, stat } from '../../desktop/window/files';
import {
  isFileSource,
  isFollowed,
  RESOURCE_FILENAME_SHARED,
  shortStringForDataSourceRecord,
} from '../../import/dataSource';
import { cacheKeyOf } from '../../import/window/cacheKey';
import { folderOf } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import { isLoading } from '../../model/busy';
import type { ImportRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { repeat } from './repeat';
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

/** `isAsked`: also the file of a design whose rows don't follow it, and a shared one as it is online. */
export type TakeDataFile = (print: {
  readonly printsRows: boolean;
  readonly isAsked: boolean;
}) => Promise<void>;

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
  hasEnd: async (path) => {
    const found = await stat(path);
    if (!found?.size) return false;
    const isWorkbook = /\.xls[xm]$/i.test(path);
    const length = Math.min(found.size, isWorkbook ? DIRECTORY_END : 1);
    const end = await (await readPart(path, found.size - length, length)).text();
    return isWorkbook ? end.includes('PK\x05\x06') : /[\r\n]/.test(end);
  },
};

/** A share that was disconnected takes the folder along. Whoever removes a list on purpose leaves that. */
const isShareGone = async ({ path, wasSeen, goneSince }: WrittenFile): Promise<boolean> =>
  wasSeen && goneSince !== null && (await stat(folderOf(path))) === null;

/**
 * Imports the design's data file again whenever another program has written it. Gives what takes in its newest version at
 * once: a program that prints right after it has written the file means the new rows. That fails when the program prints
 * rows, and nobody knows whether the window has those of the file.
 */
export const followDataFile = (store: Store): TakeDataFile => {
  let file: WrittenFile | null = null;
  /** The last one that there was: where only commands ask for it, its next version probably ends as that did. */
  let last: WrittenFile | null = null;
  let reasons: readonly unknown[] = [];
  /** Why the rows of its newest version are not on the labels. */
  let fault: Error | null = null;
  /** The same for programs alone: people see it in the window, and may go on with the rows that it has. */
  let lack: Error | null = null;

  /** Until when nobody knows whether a list is whole that ends within the one before: it may be written line by line. */
  let growsUntil = 0;
  /** Whether a program wants the rows read again that the design keeps as they are. */
  let isAsked = false;

  const rowsOutdated = (reason: string) => new RowsOutdated(reason, store.getState().dataImport.timestamp);

  let missing = '';
  /** Tells people that the list is gone, until it is there again. */
  const noteMissing = (note: string): void => {
    if (note === missing) return;
    withdrawNote(missing);
    missing = note;
    if (note) noteOpening(note);
  };

  /** The file as the design holds it: what changed while the design was closed counts, too. */
  const fileToFollow = (): WrittenFile | null => {
    const state = store.getState();
    const { autoImport, dataSource } = state.dataImport;
    const isOfCommand = isAsked && !isFollowed(state.dataImport);
    const present = [autoImport, dataSource, state.saved?.path, state.integrations, isOfCommand];
    if (present.every((reason, index) => reason === reasons[index])) return file;
    reasons = present;
    fault = null;
    lack = null;
    noteFileFault(null);
    noteMissing('');
    const isOfFile = isFollowed(state.dataImport) || (isOfCommand && isFileSource(dataSource));
    const path = isOfFile ? dataFileOf(dataSource!, state) : null;
    const { cacheKey: key, contentHash: hash } = dataSource?.config ?? {};
    const hadEnd = last?.path === path ? last?.hadEnd : null;
    file = path ? new WrittenFile(path, autoImport ? { key, hash } : {}, disk, hadEnd) : null;
    last = file ?? last;
    if (isOfFile && !path) {
      const name = dataSource!.config.path;
      lack = rowsOutdated(
        name ? `There is no file ${name}.` : 'The source of the rows is not set up on this computer.',
      );
      noteMissing(name ? missingDataNote(state.dataImport) : lack.message);
    }
    return file;
  };

  /** Told once, however often it is asked for. */
  const outdated = (reason: string): void => {
    if (fault instanceof RowsOutdated) return;
    fault = rowsOutdated(reason);
    noteFileFault(fault);
  };
  const isReached = (): void => {
    if (!(fault instanceof RowsOutdated)) return;
    fault = null;
    noteFileFault(null);
  };

  /** Answers whether the rows may be others in a moment: the file is still being written. */
  const follow = async (isExact = false): Promise<boolean> => {
    if (isLoading(store.getState())) return false;
    const followed = fileToFollow();
    if (!followed) return false;
    const { path } = followed;
    const isNew = await followed.hasNewVersion(performance.now(), isExact).catch((error: Error) => {
      if (fileToFollow() === followed) outdated(error.message);
      throw error;
    });
    // It may have been turned off, or another file chosen, while this one was looked at.
    if (fileToFollow() !== followed) return false;
    if (await isShareGone(followed)) {
      outdated(`${path} can not be reached: its folder is gone.`);
      return false;
    }
    const { goneSince, wasSeen } = followed;
    if (goneSince !== null && wasSeen && performance.now() - goneSince < REPLACE_MS) return true;
    noteMissing(goneSince === null ? '' : missingDataNote(store.getState().dataImport));
    if (!isNew) {
      if (followed.isChanging) return true;
      lack = goneSince === null ? null : rowsOutdated(`There is no file ${path}.`);
      isReached();
      return false;
    }
    const { selecting, editing } = store.getState().dataImport;
    if (selecting || editing) {
      // Rows that are being chosen or typed in must not move meanwhile: others would print, or get the text.
      followed.forget();
      lack = rowsOutdated(`${path} has changed, and its rows are being chosen or edited in the window.`);
      return false;
    }
    const { data: before } = store.getState().dataImport;
    await store.dispatch(reimport({}, { isAutomatic: true })).catch((error: Error) => {
      if (error instanceof FileOutOfReach) {
        followed.forget();
        outdated(error.message);
      } else {
        fault = importFailure(error) && error;
        noteFileFault(error);
      }
      throw error;
    });
    fault = null;
    lack = null;
    noteFileFault(null);
    const { data } = store.getState().dataImport;
    const isWithin = data.length < before.length && data.every((row, index) => row === before[index]);
    growsUntil = isWithin ? performance.now() + GROWTH_MS : 0;
    return false;
  };
  const looks = new SerialQueue();
  const look = (isExact?: boolean) => looks.add(() => follow(isExact));
  repeat('followDataFile', LOOK_MS, look);

  const takeNewest = async (isExact: boolean): Promise<void> => {
    for (let left = MOST_LOOKS; await look(isExact); left--) {
      if (left === 0) {
        outdated(`Another program is writing ${file?.path}.`);
        break;
      }
      await wait(REST_LOOK_MS);
    }
    // Right after the design was opened it may just be asked for.
    await Promise.race([downloadEnded(), wait(DOWNLOAD_MS)]);
    fault ??= sharedFaults.get(store.getState().dataImport.dataSource?.id ?? '') ?? null;
  };
  /** Nobody waits for it a second time. */
  let isSilent = false;
  const takeNow = async (isExact = true): Promise<void> => {
    if (isSilent) return;
    const taken = takeNewest(isExact)
      .catch((error: Error) => console.error(`followDataFile: ${error.message}`))
      .finally(() => {
        isSilent = false;
      });
    isSilent = await Promise.race([taken.then(() => false), wait(SILENCE_MS).then(() => true)]);
    if (isSilent) outdated('The data file could not be read in time.');
  };
  void registerPendingOperation(designLoaded(store).then(() => takeNow()));
  setNewestRows(async () => {
    const known = fault;
    await takeNow();
    // Who has read it once may print the rows that are there.
    if (fault && fault !== known) throw fault;
  });
  return async (print) => {
    const { resource } = store.getState().dataImport.dataSource ?? {};
    if (print.isAsked && resource === RESOURCE_FILENAME_SHARED)
      await store.dispatch(reloadRows({}, { isAutomatic: true }));
    isAsked = print.isAsked;
    try {
      await takeNow(print.printsRows);
      for (const end = performance.now() + SILENCE_MS; print.printsRows && performance.now() < growsUntil; ) {
        if (performance.now() > end) throw rowsOutdated(`Another program is writing ${file?.path}.`);
        await wait(REST_LOOK_MS);
        await takeNow();
      }
      const reason = fault ?? lack;
      if (reason && (print.printsRows || isAsked)) throw reason;
    } finally {
      isAsked = false;
    }
  };
};

/** Designs are sent without their lists, and show the last rows. */
const missingDataNote = ({ dataSource, timestamp }: ImportRecord): string => {
  const date = timestamp > 0 ? ` of ${new Date(timestamp).toLocaleDateString()}` : '';
  return `Missing here: the data file ${shortStringForDataSourceRecord(dataSource)}. The labels show its rows${date}.`;
};
