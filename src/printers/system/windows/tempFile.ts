import { rm } from 'node:fs/promises';
import { forgetTemporary, temporaryPath } from '../../../desktop/main/temporaryFiles';

/** Gives a path for a file that doesn't outlive its use. */
export const withTempFile = async <T>(suffix: string, use: (path: string) => Promise<T>): Promise<T> => {
  const path = temporaryPath(suffix);
  try {
    return await use(path);
  } finally {
    await rm(path, { force: true }).then(
      () => forgetTemporary(path),
      (error) => console.warn(`Could not remove temp file ${path}`, error),
    );
  }
};
