import { RESOURCE_FILENAME_SHARED } from '../../import/dataSource';
import { NO_DATA_FILE } from '../../import/sharedLink';
import { isEqual, type Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import type { AppStateRecord, DataSourceRecord } from '../../model/records';
import { type AppThunk, SHARED_IMPORT_UPDATE } from '../../model/store';
import { noteOfDesign } from '../document/notes';
import { registerPendingOperation } from '../window/pendingOperations';
import { changeDataImport } from './dataImport';
import { DownloadFailure } from './importFailure';
import { type Occasion, reimport } from './imports';

// Files that people share online. The main process downloads them, and tells all windows what there is.

const sharedSourceOf = ({ dataImport: { dataSource } }: AppStateRecord): DataSourceRecord | null =>
  dataSource?.resource === RESOURCE_FILENAME_SHARED ? dataSource : null;

/** Reads the design's source again, a shared one as it is online now. Rejects when that fails: the old rows stay. */
export const reloadRows =
  (options: Values = {}, occasion: Occasion = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const source = sharedSourceOf(getState());
    if (source) await registerPendingOperation(download(source.id));
    await dispatch(reimport(options, occasion));
  };

/** Shared rows may have changed while the design was closed. Without a connection the last download counts. */
export const refreshOpened = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const source = sharedSourceOf(getState());
  if (!source || !(source.id in getState().sharedImports)) return;
  const note = (error: Error) => noteOfDesign(`The shared data may be outdated. ${error.message}`);
  await registerPendingOperation(download(source.id)).catch(note);
  await dispatch(reimport({}, { isAutomatic: true })).catch(note);
};

/** Sources whose links last led to no data file, and why. */
const faults = new Map<string, DownloadFailure>();

/** Why nobody knows whether the source's rows still hold. A program must not print them then. */
export const sharedFault = (source: DataSourceRecord | null): DownloadFailure | undefined =>
  faults.get(source?.id ?? '');

/** Downloads that this window waits for, and reads itself when they have come. */
let downloads = 0;

let latest: Promise<void> = Promise.resolve();

/** Resolves when it is known whether the shared source still gives rows. */
export const downloadEnded = (): Promise<void> => latest;

const download = (id: string): Promise<void> => {
  const begun = fetchAgain(id);
  latest = begun.catch(() => {});
  return begun;
};

const fetchAgain = async (id: string): Promise<void> => {
  downloads++;
  try {
    await request('refreshSharedSource', id);
    faults.delete(id);
  } catch (error) {
    const { message, cause } = error as Error;
    const failure = new DownloadFailure(message);
    if (cause === NO_DATA_FILE) faults.set(id, failure);
    throw failure;
  } finally {
    downloads--;
  }
};

/** Takes over what the main process knows, and the rows of the design's source when it has changed. */
export const handleSharedImportRecords =
  (sharedImports: AppStateRecord['sharedImports']): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(SHARED_IMPORT_UPDATE({ sharedImports }));
    const source = sharedSourceOf(getState());
    if (!source) return;
    const known = sharedImports[source.id];
    const { sharedConfig = {}, updatedAt = source.updatedAt } = known ?? {};
    const isSame = isEqual(sharedConfig, source.sharedConfig) && updatedAt === source.updatedAt;
    if (isSame) return;
    faults.delete(source.id);
    dispatch(changeDataImport({ dataSource: { ...source, sharedConfig, updatedAt } }));
    if (known && downloads === 0) await dispatch(reimport({}, { isAutomatic: true }));
  };
