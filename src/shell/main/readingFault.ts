import { open, realpath, stat } from 'node:fs/promises';
import { NoAnswer, reach } from '../../desktop/main/reach';

export const MISSING = 'File can not be opened';

/** The file itself, whichever link the path leads through. */
export const realFile = (path: string): Promise<string> => reach(path, () => realpath(path));

/** Why the file can't be read; null when it can. */
export const readingFault = async (path: string): Promise<string | null> => {
  try {
    return await reach(path, () => lookInto(path));
  } catch (error) {
    if (error instanceof NoAnswer) return 'The folder does not answer';
    const { code } = error as NodeJS.ErrnoException;
    return code === 'ENOENT' || code === 'ENOTDIR' ? MISSING : 'Permission Denied';
  }
};

const lookInto = async (path: string): Promise<string | null> => {
  // A link can name a device, which may send for ever, or never.
  if (!(await stat(path)).isFile()) return MISSING;
  const file = await open(path);
  try {
    const { bytesRead } = await file.read(Buffer.alloc(1), 0, 1, 0);
    return bytesRead === 0 ? 'File is empty' : null;
  } finally {
    await file.close();
  }
};
