import { resolveImportPathForCurrentPlatform } from '../../import/storedPath';
import { getPlatform } from '../../lib/identity';
import { folderOf, isAbsolute, joinPath, pathFromFile, pathFromFolder } from '../../lib/paths';
import { isPicture } from '../../model/objectKinds';
import { getOpenFile } from '../../model/openFile';
import type { AppSavedRecord, CanvasRecord } from '../../model/records';
import { withDataPath } from '../data/dataFilePath';

// Texts and data rows name pictures from the design's folder. One that is saved elsewhere leaves them where they are, and
// remembers where that is.

/** Where pictures of the design lie when it is saved in the folder, which needn't be named. */
export const pictureFoldersFor = (folder: string | null, { objects }: CanvasRecord): readonly string[] => {
  if (!objects.some(({ type }) => isPicture(type))) return [];
  const { path, pictureFolders } = getOpenFile();
  const all = path === null ? pictureFolders : [folderOf(path), ...pictureFolders];
  return [...new Set(all)].filter((known) => known !== folder);
};

/** As the design's file names them: from its own folder where that works, so that all can move together. */
export const asNamedFrom = (folder: string, folders: readonly string[]): readonly string[] =>
  folders.map((known) => pathFromFolder(folder, known) ?? known);

/** An untitled copy has no folder: what its design names from there is named whole. */
export const copyOutOf = (folder: string, record: AppSavedRecord): AppSavedRecord => {
  const path = record.dataImport.dataSource?.config.path;
  const design = joinPath(folder, 'design');
  const whole =
    path && resolveImportPathForCurrentPlatform(path, design, getPlatform() === 'Win').resolvedPath;
  return {
    ...record,
    dataImport: withDataPath(record.dataImport, whole || null),
    printLog: {
      ...record.printLog,
      path: record.printLog.path && pathFromFile(design, record.printLog.path),
    },
    pictureFolders: [folder, ...wholeFolders(folder, record)],
  };
};

export const wholeFolders = (folder: string, { pictureFolders }: AppSavedRecord): readonly string[] =>
  pictureFolders.map((known) => (isAbsolute(known) ? known : joinPath(folder, known)));
