import { type FileStat, readText, stat } from '../../desktop/window/files';
import { valueHash } from '../../lib/valueHash';

// Two people may have the same design open, each on a computer of their own. Whoever saves last must not undo the work of
// the other one unasked.

interface Known {
  readonly path: string;
  readonly hash: number;
  /** When the file was written; whoever keeps copies in step may write the same again. */
  readonly time: number | undefined;
}

let known: Known | null = null;

/**
 * Remembers what the window has read from its file, or written to it. A file that is read is looked at before: what
 * somebody writes meanwhile must count as newer.
 */
export const noteFileContent = (path: string, text: string, found: FileStat | null): void => {
  known = { path, hash: valueHash(text), time: found?.mtimeMs };
};

/** Whether somebody else has changed the file since. One that can't be read says why when it is written. */
export const hasOtherContent = async (path: string): Promise<boolean> => {
  if (known?.path !== path) return false;
  try {
    return (await stat(path))?.mtimeMs !== known.time && valueHash(await readText(path)) !== known.hash;
  } catch {
    return false;
  }
};
