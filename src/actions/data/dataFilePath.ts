import { stat } from '../../desktop/window/files';
import { resolveImportPathForCurrentPlatform } from '../../import/storedPath';
import { getPlatform } from '../../lib/identity';
import { folderOf, joinPath, pathFromFolder } from '../../lib/paths';
import type { AppStateRecord } from '../../model/records';

/** Where the data file of a design lies on this computer; null for a path of another system. */
export const usablePath = (path: string, { saved }: AppStateRecord): string | null => {
  const resolution = resolveImportPathForCurrentPlatform(path, saved?.path || null, getPlatform() === 'Win');
  console.info(`data file ${path} of ${saved?.path || 'an unsaved design'}:`, resolution.reason);
  return resolution.resolvedPath ?? null;
};

/** The same, but always a path: reading one that leads nowhere says so to the user. */
export const resolvedPath = (path: string, state: AppStateRecord): string => usablePath(path, state) ?? path;

/** How the design names the file: from its own folder where that works, so that both can move together. */
export const pathToStore = async (path: string, { saved }: AppStateRecord): Promise<string> => {
  if (!saved?.path) return path;
  const folder = folderOf(saved.path);
  const relative = pathFromFolder(folder, path);
  if (relative && (await stat(joinPath(folder, relative)))) return relative;
  console.warn(`importFileDialog: file does not exist at relative path ${relative}`);
  return path;
};
