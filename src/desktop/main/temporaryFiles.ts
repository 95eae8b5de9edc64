import { randomUUID } from 'node:crypto';
import { readdirSync, rmSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { folders } from './folders';

const PREFIX = 'tmp-';
const made = new Set<string>();
let isFirst = true;

/** A path for a new temporary file or folder. It is removed when this program ends, unless it stays. */
export const temporaryPath = (extension: string, { stays = false } = {}): string => {
  if (isFirst) {
    isFirst = false;
    process.once('exit', removeMade);
    removeLeftBehind();
  }
  const point = extension && !extension.startsWith('.') ? '.' : '';
  const path = join(folders().temp, `${stays ? '' : PREFIX}${randomUUID()}${point}${extension}`);
  if (!stays) made.add(path);
  return path;
};

/** For a file that is gone already. */
export const forgetTemporary = (path: string): void => {
  made.delete(path);
};

/** Gives a path for a file that doesn't outlive its use. */
export const withTemporaryFile = async <T>(
  extension: string,
  use: (path: string) => Promise<T>,
): Promise<T> => {
  const path = temporaryPath(extension);
  try {
    return await use(path);
  } finally {
    await rm(path, { force: true }).then(
      () => forgetTemporary(path),
      (error: Error) => console.warn(`withTemporaryFile: ${error.message}`),
    );
  }
};

const removeMade = (): void => {
  for (const path of made) {
    try {
      rmSync(path, { recursive: true, force: true, maxRetries: 3 });
    } catch {
      // Another program still writes into the folder: the next start removes it.
    }
  }
};

/** A program that was killed could not remove its files: after a day nobody reads them any more. */
const removeLeftBehind = (): void => {
  const yesterday = Date.now() - 24 * 60 * 60 * 1000;
  for (const name of readdirSync(folders().temp)) {
    if (!name.startsWith(PREFIX)) continue;
    const path = join(folders().temp, name);
    const stat = statSync(path, { throwIfNoEntry: false });
    if (stat && stat.mtimeMs < yesterday) rmSync(path, { recursive: true, force: true });
  }
};
