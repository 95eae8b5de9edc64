import { type FileStat, readText, stat } from '../../desktop/window/files';
import { valueHash } from '../../lib/valueHash';
import { type FileContent, getOpenFile } from '../../model/openFile';

// Two people may have the same design open, each on a computer of their own. Whoever saves last must not undo the work of
// the other one unasked.

/** A file that is read is looked at before: what somebody writes meanwhile must count as newer. */
export const contentOf = (text: string, found: FileStat | null): FileContent => ({
  hash: valueHash(text),
  time: found?.mtimeMs,
});

/** Whether somebody else has changed the file since. One that can't be read says why when it is written. */
export const hasOtherContent = async (path: string): Promise<boolean> => {
  const { path: known, content } = getOpenFile();
  if (known !== path || !content) return false;
  try {
    return (await stat(path))?.mtimeMs !== content.time && valueHash(await readText(path)) !== content.hash;
  } catch {
    return false;
  }
};
