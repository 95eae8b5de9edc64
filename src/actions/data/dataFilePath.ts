import { stat } from '../../desktop/window/files';
import {
  RESOURCE_FILENAME,
  RESOURCE_FILENAME_INTEGRATION,
  RESOURCE_FILENAME_SHARED,
} from '../../import/dataSource';
import { resolveImportPathForCurrentPlatform } from '../../import/storedPath';
import { getPlatform } from '../../lib/identity';
import { folderOf, isAbsolute, joinPath, pathFromFolder } from '../../lib/paths';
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
  if (dataSource?.resource !== RESOURCE_FILENAME || !folder) return null;
  if (isAbsolute(dataSource.config.path ?? '/') || (designPath && folderOf(designPath) === folder))
    return null;
  const file = dataFileOf(dataSource, state);
  return file && (designPath ? pathToStore(file, designPath) : file);
};

export const withDataPath = (dataImport: ImportRecord, path: string | null): ImportRecord => {
  const { dataSource } = dataImport;
  if (path === null || !dataSource) return dataImport;
  return { ...dataImport, dataSource: { ...dataSource, config: { ...dataSource.config, path } } };
};

/** How the design names the file: from its own folder where that works, so that both can move together. */
export const pathToStore = async (path: string, designPath: string | undefined): Promise<string> => {
  if (!designPath) return path;
  const folder = folderOf(designPath);
  const relative = pathFromFolder(folder, path);
  if (relative && (await stat(joinPath(folder, relative)))) return relative;
  console.warn(`importFileDialog: file does not exist at relative path ${relative}`);
  return path;
};
