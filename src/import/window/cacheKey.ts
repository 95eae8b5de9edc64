import { type FileStat, stat } from '../../desktop/window/files';

/** What tells whether a file has changed: its time and size, with its path. Null for one that isn't there. */
export const cacheKeyForFilePath = async (path: string): Promise<string | null> => {
  const found = await stat(path);
  return found && cacheKeyOf(path, found);
};

/** How large the file was. */
export const sizeInKey = (cacheKey: string): number => Number(JSON.parse(cacheKey).size);

export const cacheKeyOf = (path: string, { mtimeMs, size }: FileStat): string =>
  JSON.stringify({ path, mtimeMs: String(mtimeMs), size: String(size) });
