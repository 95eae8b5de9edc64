import { stat } from '../../desktop/window/files';
import {
  RESOURCE_FILENAME,
  RESOURCE_FILENAME_INTEGRATION,
  RESOURCE_FILENAME_SHARED,
} from '../../import/dataSource';
import { resolveImportPathForCurrentPlatform } from '../../import/storedPath';
import { getPlatform } from '../../lib/identity';
import { folderOf, joinPath, pathFromFolder } from '../../lib/paths';
import type { AppStateRecord, DataSourceRecord } from '../../model/records';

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

/** How the design names the file: from its own folder where that works, so that both can move together. */
export const pathToStore = async (path: string, { saved }: AppStateRecord): Promise<string> => {
  if (!saved?.path) return path;
  const folder = folderOf(saved.path);
  const relative = pathFromFolder(folder, path);
  if (relative && (await stat(joinPath(folder, relative)))) return relative;
  console.warn(`importFileDialog: file does not exist at relative path ${relative}`);
  return path;
};
