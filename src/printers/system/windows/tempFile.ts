import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { folders } from '../../../desktop/main/folders';

/** Gives a path for a file that doesn't outlive its use. */
export const withTempFile = async <T>(suffix: string, use: (path: string) => Promise<T>): Promise<T> => {
  const path = join(folders().temp, randomUUID() + suffix);
  try {
    return await use(path);
  } finally {
    await rm(path, { force: true }).catch((error) => {
      console.warn(`Could not remove temp file ${path}`, error);
    });
  }
};
