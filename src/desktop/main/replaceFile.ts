import { randomUUID } from 'node:crypto';
import { access, constants, open, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { retryOperation } from '../../lib/promises';

/** Writes a whole file or leaves the old one as it was: beside it first, flushed, then in its place. */
export const replaceFile = async (path: string, data: string | Uint8Array): Promise<void> => {
  // A link keeps pointing at the file that it points at now.
  const target = await realpath(path).catch(() => path);
  const old = await stat(target).catch(() => null);
  // Who may write in the folder could replace a file that its owner protects.
  if (old) await access(target, constants.W_OK);
  // Short: the name itself may be as long as the system takes.
  const beside = join(dirname(target), `.${randomUUID().slice(0, 8)}.tmp`);
  try {
    const file = await open(beside, 'wx', old ? old.mode & 0o777 : undefined);
    try {
      await file.writeFile(data);
      await file.sync();
    } finally {
      await file.close();
    }
    // On Windows a virus scanner may hold the old file for a moment.
    await retryOperation(() => rename(beside, target), 50, process.platform === 'win32' ? 10 : 1, 'rename');
  } catch (error) {
    await rm(beside, { force: true });
    throw error;
  }
};
