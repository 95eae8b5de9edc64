import { access, readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/**
 * The path as the disk writes it; null when nothing lies there. Folders that come from a Mac hold "é" as "e" and an
 * accent, which looks the same as what a table says and is another name.
 */
export const pathOnDisk = async (path: string): Promise<string | null> => {
  const fault = await access(path).then(
    () => null,
    (error: NodeJS.ErrnoException) => error,
  );
  if (!fault) return path;
  if (fault.code !== 'ENOENT' && fault.code !== 'ENOTDIR') throw fault;
  if (path.normalize('NFD') === path.normalize('NFC') || dirname(path) === path) return null;
  const folder = await pathOnDisk(dirname(path));
  if (folder === null) return null;
  const wanted = basename(path).normalize();
  const names = await readdir(folder).catch(() => []);
  const name = names.find((other) => other.normalize() === wanted);
  return name === undefined ? null : join(folder, name);
};

export const isThere = async (path: string): Promise<boolean> =>
  (await pathOnDisk(path).catch(() => null)) !== null;
