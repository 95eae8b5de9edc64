import { open, realpath, stat } from 'node:fs/promises';
import { NoAnswer, reach } from '../../desktop/main/reach';

/** Why a file can't be opened, as the user reads it. */
export interface FileFault {
  readonly title: string;
  readonly text: string;
  readonly kind?: 'missing' | 'refused';
}

export const fileFault = (path: string, title: string, kind?: FileFault['kind']): FileFault => ({
  kind,
  title,
  text: `Please check the file at ${path} and try again.\n\nIf this file is located on a network make sure the network is online.`,
});

/** The file itself, whichever link the path leads through. */
export const realFile = (path: string): Promise<string> => reach(path, () => realpath(path));

/** Null when the file can be read. */
export const readingFault = async (path: string): Promise<FileFault | null> => {
  try {
    return await reach(path, () => lookInto(path));
  } catch (error) {
    if (error instanceof NoAnswer) return fileFault(path, 'The folder does not answer');
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT' || code === 'ENOTDIR') return missing(path);
    const text = `Tavrel does not have access to open ${path}. Try opening the file by double-clicking.`;
    return { kind: 'refused', title: 'Permission Denied', text };
  }
};

const missing = (path: string): FileFault => fileFault(path, 'File can not be opened', 'missing');

const lookInto = async (path: string): Promise<FileFault | null> => {
  // A link can name a device, which may send for ever, or never.
  if (!(await stat(path)).isFile()) return missing(path);
  const file = await open(path);
  try {
    const { bytesRead } = await file.read(Buffer.alloc(1), 0, 1, 0);
    return bytesRead === 0 ? fileFault(path, 'File is empty') : null;
  } finally {
    await file.close();
  }
};
