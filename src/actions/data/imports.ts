import {
  dataSourceRecordForFilename,
  dataSourceRecordForIntegrationClient,
  isFileSource,
  RESOURCE_FILENAME,
  RESOURCE_FILENAME_INTEGRATION,
} from '../../import/dataSource';
import { ERROR_NO_DATA } from '../../import/readers/files';
import { type ImportedData, readDataFile } from '../../import/window/readDataFile';
import { retryOperation } from '../../lib/promises';
import type { Values } from '../../lib/values';
import type { DataSourceRecord, ImportRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { incrementRendering } from '../window/ui';
import { resolvedPath } from './dataFilePath';
import { storeRows } from './dataImport';

// Rows from files. These actions reject when nothing was imported, and then they have changed nothing. Whoever
// imports for the user takes those of userImports.ts, which tell him why.

const READ_ATTEMPTS = 4;
const READ_AGAIN_MS = 500;

/** Imports a data file. Its path is kept as it is given: absolute, or from the design's folder. */
export const importFile =
  (path: string, options: Values = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(incrementRendering(1));
    try {
      const file = resolvedPath(path, getState());
      const read = () => readDataFile(file, options);
      await dispatch(
        importRows(
          () => retryOperation(read, READ_AGAIN_MS, READ_ATTEMPTS, 'importFile'),
          (config) => dataSourceRecordForFilename(path, { ...config, path }),
        ),
      );
    } finally {
      dispatch(incrementRendering(-1));
    }
  };

/** Imports what an integration has downloaded. */
export const importIntegration =
  (id: string, options: Values = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const integration = getState().integrations[id];
    if (!integration) throw new Error(`loadIntegration unavailable ${id}`);
    const { filePath, client } = integration;
    await dispatch(
      importRows(
        () => readDataFile(filePath ?? '', options),
        (config) =>
          dataSourceRecordForIntegrationClient(client, { ...config, integrationClient: client, path: null }),
      ),
    );
  };

/** Imports the downloaded file of a shared online source. */
export const importShared =
  (id: string, options: Values = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const source = getState().sharedImports[id];
    if (!source) throw new Error(`dataSource unavailable ${id}`);
    await dispatch(
      importRows(
        () => readDataFile(source.sharedConfig.path ?? '', options),
        (config) => ({ ...source, config: { ...source.config, ...config } }),
      ),
    );
  };

/** Reads the current source again, with its own options under the given ones. */
export const reimport =
  (options: Values = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dataSource } = getState().dataImport;
    if (!isFileSource(dataSource)) return;
    const { id, resource, config } = dataSource;
    const all = { ...config, ...options };
    if (resource === RESOURCE_FILENAME) await dispatch(importFile(config.path, all));
    else if (resource === RESOURCE_FILENAME_INTEGRATION)
      await dispatch(importIntegration(config.integrationClient?.id, all));
    else await dispatch(importShared(id, all));
  };

let begun = 0;
let stored = 0;

/** Of several imports the one that began last counts, however long the others take. */
const importRows =
  (
    read: () => Promise<ImportedData>,
    sourceFor: (config: Values) => DataSourceRecord,
  ): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const turn = ++begun;
    const { config, ...rows } = await read();
    if (turn < stored) throw new Error('Data that was asked for later came first');
    stored = turn;
    await dispatch(requestVariableImport(sourceFor(config), rows));
  };

/** Columns become variables, rows become labels. */
export const requestVariableImport =
  (
    dataSource: DataSourceRecord,
    { header, data }: Pick<ImportRecord, 'header' | 'data'>,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (data.length === 0) throw new Error(ERROR_NO_DATA);
    const earlier = getState().dataImport;
    const hasSameColumns = header.join() === earlier.header.join();
    const selectedRow = hasSameColumns ? Math.min(earlier.selectedRow, data.length - 1) : 0;
    await dispatch(storeRows({ header, data, dataSource, selectedRow, timestamp: Date.now() }));
  };
