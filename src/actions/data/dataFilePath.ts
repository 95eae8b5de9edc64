import { stat } from '../../desktop/window/files';
import {
  RESOURCE_FILENAME,
  RESOURCE_FILENAME_INTEGRATION,
  RESOURCE_FILENAME_SHARED,
} from '../../import/dataSource';
import { resolveImportPathForCurrentPlatform } from '../../import/storedPath';
import { getPlatform } from '../../lib/identity';
import { folderOf, isAbsolute, joinPath, pathFromFile, pathFromFolder, pathWithin } from '../../lib/paths';
import type { AppStateRecord, DataSourceRecord, ImportRecord } from '../../model/records';

/** Where a source's file lies on this computer. Null without one, and for a path of another system. */
export const dataFileOf = (
  { resource, config, sharedConfig }: DataSourceRecord,
  { saved, integrations }: AppStateRecord,
): string | null => {
  if (resource === RESOURCE_FILENAME_INTEGRATION)
    return integrations[config.integrationClient?.id]?.filePath ?? null;
  if (resource === RESOURCE_FILENAME_SHARED) return sharedConfig.path ?? null;
  if (resource !== RESOURCE_FILENAME || !config.path) return null;
  const design = saved?.path || null;
  const resolution = resolveImportPathForCurrentPlatform(config.path, design, getPlatform() === 'Win');
  if (!resolution.isUsable) console.warn(`data file ${config.path} of ${design}: ${resolution.reason}`);
  return resolution.resolvedPath ?? null;
};

/**
 * How a design that is saved at another place names its data file: a path that began in its old folder would lead
 * nowhere. Without a place it is a whole path. Null when nothing changes.
 */
export const movedDataPath = async (
  state: AppStateRecord,
  designPath: string | null,
): Promise<string | null> => {
  const { dataSource } = state.dataImport;
  const folder = state.saved?.path ? folderOf(state.saved.path) : null;
  const file = dataSource?.resource === RESOURCE_FILENAME ? dataFileOf(dataSource, state) : null;
  if (!file) return null;
  const isWhole = isAbsolute(dataSource!.config.path);
  if (!designPath) return isWhole ? null : file;
  // A whole path was chosen while the design had no folder, or leads to another place.
  const stays = isWhole
    ? folder !== null && !pathWithin(folderOf(designPath), file)
    : folderOf(designPath) === folder;
  return stays ? null : pathToStore(file, designPath);
};

export const withDataPath = <Rows extends Pick<ImportRecord, 'dataSource'>>(
  dataImport: Rows,
  path: string | null,
): Rows => {
  const { dataSource } = dataImport;
  if (path === null || !dataSource) return dataImport;
  return { ...dataImport, dataSource: { ...dataSource, config: { ...dataSource.config, path } } };
};

/**
 * How a design that is saved at another place names the folder of its print log. One that was stored as a whole path stays:
 * other computers may reach it there.
 */
export const movedLogFolder = async (
  { saved, printLog }: Pick<AppStateRecord, 'saved' | 'printLog'>,
  designPath: string | null,
): Promise<string | null> => {
  const { path } = printLog;
  if (!path || (saved?.path && isAbsolute(path))) return path;
  const folder = pathFromFile(saved?.path ?? '', path);
  return folder && designPath ? pathToStore(folder, designPath) : folder;
};

/** How the design names the file: from its own folder where that works, so that both can move together. */
export const pathToStore = async (path: string, designPath: string | undefined): Promise<string> => {
  if (!designPath) return path;
  const folder = folderOf(designPath);
  const way = pathFromFolder(folder, path);
  const relative = way === '' ? '.' : way;
  if (relative && (await stat(joinPath(folder, relative)))) return relative;
  console.warn(`importFileDialog: file does not exist at relative path ${relative}`);
  return path;
};
