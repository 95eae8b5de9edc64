import { setAutoImport } from '../../actions/data/dataImport';
import { tellFailureAside } from '../../actions/data/importFailure';
import { importFile } from '../../actions/data/imports';
import { NotNewest, takeNewerFile } from '../../actions/document/newerFile';
import { noteOfWindow } from '../../actions/document/openingNotes';
import { listFolder, removeFiles, stat } from '../../desktop/window/files';
import { isImportable } from '../../import/importable';
import { cacheKeyForFilePath } from '../../import/window/cacheKey';
import { baseName, joinPath } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { request } from '../../messages/window/messages';
import { isBusy, isLoading } from '../../model/busy';
import { printerOfDesign } from '../../model/designPrinter';
import type { Store } from '../../model/store';
import { printCopy } from '../../printjobs/PrintQueueActions';
import { isUsersTurn, takeTurn } from '../../printjobs/turns';
import { BatchFiles, type FileInFolder } from './batchFiles';
import { jobsPrinted } from './jobsPrinted';
import { designPrinterListed, missingPrinter } from './missingPrinter';
import type { RendererCommander } from './RendererCommander';
import { repeat } from './repeat';

const LOOK_MS = 500;

/** How long a printed file stays, for the eyes of whoever put it there. */
const BatchWatchDeleteDelayMs = 3000;

/** Prints every data file that is put into the design's batch folder, and then removes it. */
export const followBatchFolder = (store: Store, commander: RendererCommander): void => {
  let folder: string | null = null;
  let files: BatchFiles | null = null;

  repeat('followBatchFolder', LOOK_MS, async () => {
    const state = store.getState();
    if (isLoading(state)) return;
    const { batchPath } = state.dataImport;
    if (batchPath !== folder) {
      folder = batchPath;
      // The folder may have come with a stranger's design.
      const isAllowed = batchPath !== null && (await request('allowOutput', { batch: batchPath }));
      files = isAllowed ? new BatchFiles() : null;
      if (folder && files) tellWaiting(await listFolder(folder));
    }
    if (!folder || !files) return;
    const taken = files.takeNew(await listFolder(folder), performance.now());
    if (taken.length > 0) await designPrinterListed(store);
    for (const file of taken) {
      const path = joinPath(folder, file.name);
      if (isImportable(file.name)) void commander.enqueue(() => printFile(store, path, file));
      else console.warn(`fsWatcherBatch unsupported file type ${file.name}`);
    }
  });
};

/** What came while the design was closed, as after a power failure, doesn't print: somebody has to know. */
const tellWaiting = (entries: readonly FileInFolder[]): void => {
  const { length } = entries.filter(({ name, kind }) => kind === 'file' && isImportable(name));
  if (length === 0) return;
  const [files, they] =
    length === 1 ? ['1 data file was', 'It prints'] : [`${length} data files were`, 'They print'];
  noteOfWindow(`${files} in the batch folder already. ${they} only when put there anew.`);
};

/** A file whose labels were not all printed stays where it is. */
const printFile = async (store: Store, path: string, taken: FileInFolder): Promise<void> => {
  const { dispatch, getState } = store;
  await idle(store);
  // From here on the window's rows are those of the file: what the user prints waits.
  const { endTurn } = await dispatch(takeTurn('program', async () => {}));
  try {
    await dispatch(takeNewerFile());
    if (await isReplaced(path, taken)) return console.warn(`fsWatcherBatch ${path} was replaced meanwhile`);
    const printer = printerOfDesign(getState());
    if (!printer) throw new Error(missingPrinter(getState()));
    dispatch(setAutoImport(false));
    // Another workbook has sheets of its own: the one at the chosen place counts, whatever its name.
    const { indexNames: _, ...config } = getState().dataImport.dataSource?.config ?? {};
    await dispatch(importFile(path, config, { isAutomatic: true }));
    const { cacheKey } = getState().dataImport.dataSource!.config;
    const requestRef = `batch-${crypto.randomUUID()}`;
    await dispatch(printCopy({ requestContext: { requestRef, printer }, throwErrors: true }));
    removePrinted(store, path, { cacheKey, requestRef }).catch((error: Error) =>
      console.error(`fsWatcherBatch ${path} was not removed: ${error.message}`),
    );
  } catch (error) {
    console.error(`fsWatcherBatch ${path} was not printed:`, error);
    if (error instanceof NotNewest) noteOfWindow(`${baseName(path)} was not printed. ${error.message}`);
    void tellFailureAside(error as Error);
  } finally {
    endTurn();
  }
};

/** Another program has written it again while it waited: that file has a turn of its own. */
const isReplaced = async (path: string, { mtimeMs, size }: FileInFolder): Promise<boolean> => {
  const found = await stat(path);
  return found !== null && (found.mtimeMs !== mtimeMs || found.size !== size);
};

/** The user may be printing or working: the file waits for its turn. */
const idle = async ({ dispatch, getState }: Store): Promise<void> => {
  const isInUse = () =>
    dispatch(isUsersTurn()) || isBusy(getState()) || getState().printQueue.spoolingProgress !== null;
  while (isInUse()) await wait(LOOK_MS);
};

const removePrinted = async (
  store: Store,
  path: string,
  { cacheKey, requestRef }: { readonly cacheKey: string; readonly requestRef: string },
): Promise<void> => {
  if (!(await jobsPrinted(store, requestRef))) {
    console.warn(`fsWatcherBatch ${path} stays: its labels were cancelled`);
    return;
  }
  await wait(BatchWatchDeleteDelayMs);
  // Another one may have come under its name.
  if ((await cacheKeyForFilePath(path)) === cacheKey) await removeFiles([path]);
};
