import { RESOURCE_FILENAME, RESOURCE_FILENAME_INTEGRATION } from '../../import/dataSource';
import { DataImportExtensions } from '../../import/importable';
import { UnreadableFile } from '../../import/readers/files';
import type { Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';
import { registerPendingOperation } from '../window/pendingOperations';
import { showErrorBox } from '../window/windowDialogs';
import { dataFileOf, pathToStore } from './dataFilePath';
import { importFailure } from './importFailure';
import { importFile, importIntegration, importShared, reimport } from './imports';
import { reloadRows } from './sharedSources';

// Imports that the user asks for. He reads why one failed, and may choose another file.

export const importFileDialog = (): AppThunk<Promise<void>> => async (dispatch) => {
  const { canceled, filePaths } = await request('openDialog', {
    title: 'Choose File',
    message: 'Import data variables into this label.',
    buttonLabel: 'Import',
    properties: ['openFile'],
    filters: [{ name: 'Spreadsheet, CSV and VCF', extensions: DataImportExtensions }],
  });
  if (!canceled && filePaths[0]) await dispatch(importChosenFile(filePaths[0]));
};

/** A new file is read as the one before: with generic names or with its header, and the same names for its titles. */
export const importChosenFile =
  (path: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    await request('dataFileChosen', path);
    const stored = await registerPendingOperation(pathToStore(path, getState().saved?.path));
    const { ignoreHeader = false, columnTitles } = getState().dataImport.dataSource?.config ?? {};
    await dispatch(importFilename(stored, { ignoreHeader, columnTitles }));
  };

export const importFilename = (path: string, options: Values = {}) =>
  telling(importFile(path, options), RESOURCE_FILENAME);

export const loadIntegration = (id: string, options: Values = {}) =>
  telling(importIntegration(id, options), RESOURCE_FILENAME_INTEGRATION);

export const loadSharedData = (id: string, options: Values = {}) => telling(importShared(id, options));

/** Imports the current source again, with these options over its own. A shared one is downloaded first. */
export const reloadImportedData =
  (options: Values = {}, refresh = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { resource } = getState().dataImport.dataSource ?? {};
    await dispatch(telling(refresh ? reloadRows(options) : reimport(options), resource));
  };

/** Whoever asks for the titles means those in any letters. */
export const setIgnoreHeader = (ignoreHeader: boolean) =>
  reloadImportedData({
    ignoreHeader,
    ...(!ignoreHeader && { titlesInAllLetters: true, unitsLine: undefined }),
  });
export const setDelimeter = (delimeter: ';' | ',') =>
  reloadImportedData({ delimeter, isDelimeterFound: false });
/** Undefined lets the text tell it. */
export const setCharacterSet = (characterSet: string | undefined) => reloadImportedData({ characterSet });
/** Takes another sheet of the workbook. */
export const setImportIndex = (importIndex: number) => reloadImportedData({ importIndex }, false);

/** Shows the data file in the system's file manager. */
export const showImportFile = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const { dataSource } = getState().dataImport;
  const path = dataSource && (dataFileOf(dataSource, getState()) ?? dataSource.config.path);
  if (path) await request('showInFolder', path);
  else console.warn('showImportFile: no import file path set');
};

/** Runs an import, and tells the user when it fails. Another file can take the place of one that can't be read. */
const telling =
  (action: AppThunk<Promise<void>>, resource?: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      await dispatch(action);
    } catch (error) {
      console.error('import error:', error);
      const told = importFailure(error as Error);
      if (told) await showErrorBox(told.title, told.text);
      const isFile = resource === RESOURCE_FILENAME || resource === RESOURCE_FILENAME_INTEGRATION;
      if (isFile && error instanceof UnreadableFile) await dispatch(importFileDialog());
    }
  };
