import { access, constants, lstat, mkdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileFailure } from '../../desktop/main/fileFailure';
import { folders } from '../../desktop/main/folders';
import { reach } from '../../desktop/main/reach';
import { replaceFile } from '../../desktop/main/replaceFile';
import { pathFromFile } from '../../lib/paths';
import { MOCK_SAVE_FILENAME, MOCK_SAVE_LOCATION } from '../../model/constants';
import type { PrintJobRecord } from '../../model/records';

/** The folder of finished and unfinished preview documents, which start-up clears of old files. */
export const previewFolder = async (): Promise<string> => {
  const folder = join(folders().temp, 'print-preview');
  await mkdir(folder, { recursive: true });
  return folder;
};

/** Begins the names of preview documents. */
export const PREVIEW_PREFIX = 'tv-preview-';

let lastTime = 0;

/** A new file name each time, also within one millisecond; names sort by their age. */
export const previewFileName = (designName: string | null, extension: string): string => {
  lastTime = Math.max(Date.now(), lastTime + 1);
  return (
    PREVIEW_PREFIX +
    [safeText(designName ?? ''), lastTime].filter((part) => part !== '').join('-') +
    extension
  );
};

/** Writes a file into the folder that the design names, under the design's file name or else the given one. */
export const saveForUser = async (
  { config, window }: PrintJobRecord,
  ending: string,
  otherwise: string,
  data: Uint8Array,
): Promise<void> => {
  // Windows are named by their design's path.
  const location: string = config[MOCK_SAVE_LOCATION] ?? '';
  const folder = location && pathFromFile(window ?? '', location);
  const name: string = config[MOCK_SAVE_FILENAME] ?? '';
  try {
    if (!folder) throw new Error('no folder is chosen');
    await reach(folder, async (signal) => {
      if (!(await stat(folder).catch(() => null))) throw new Error(`there is no folder ${folder}`);
      await access(folder, constants.W_OK);
      const path = join(folder, name ? name + ending : otherwise);
      // What came with the design may lead out of the folder that the user allowed.
      if ((await lstat(path).catch(() => null))?.isSymbolicLink()) await rm(path);
      await replaceFile(path, data, signal);
    });
  } catch (error) {
    throw new Error(`Could not save file: ${fileFailure(error as Error, folder ?? '').message}`);
  }
};

const safeText = (text: string): string =>
  text
    .replace(/[^A-Za-z0-9_-]/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40);
