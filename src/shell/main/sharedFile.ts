import { open, readFile, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fileFailure } from '../../desktop/main/fileFailure';
import { type Operation, promiseWithTimeout } from '../../lib/promises';

// A file in a folder that several computers share. Each adds its lines while it has the lock.

/** A folder on the network may answer late, or never. */
const PATIENCE_MS = 10_000;

/** Works on such a file. Fails with what is lost without it, and why. */
export const whileFolderAnswers = async <T>(path: string, work: Operation<T>, loss: string): Promise<T> => {
  try {
    return await promiseWithTimeout(PATIENCE_MS, work, `The folder ${dirname(path)} does not answer.`);
  } catch (error) {
    throw new Error(`${loss} ${fileFailure(error as Error, path).message}`);
  }
};

/** Empty where there is no file yet. */
export const textOf = async (path: string): Promise<string> => {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
};

export const addLines = async (path: string, lines: string): Promise<void> => {
  const file = await open(path, 'a');
  try {
    const { size } = await file.stat();
    // Whoever may write in the folder counts on in this file.
    if (size === 0) await file.chmod(0o600 | ((await stat(dirname(path))).mode & 0o066));
    await file.writeFile(lines);
    await file.datasync();
  } finally {
    await file.close();
  }
};
