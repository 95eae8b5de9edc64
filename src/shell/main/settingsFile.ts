import {
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readFileSync,
  realpathSync,
  renameSync,
  writeFileSync,
} from 'node:fs';
import { fileFailure } from '../../desktop/main/fileFailure';
import type { Values } from '../../lib/values';

export interface ReadSettings {
  readonly stored: Values;
  /** What the user must know of the file. */
  readonly fault?: string;
  /** The file holds settings that this run doesn't know: it must stay as it is. */
  readonly isUnread?: boolean;
}

/** How long the file may be in the hands of a virus scanner. */
const PATIENCE_MS = 2000;
const RETRY_MS = 50;

/** Only a missing file means that there are no settings yet. */
export const readSettingsFile = (path: string): ReadSettings => {
  try {
    const text = readPatiently(path);
    if (text === null) {
      console.info(`no settings file at ${path}`);
      return { stored: {} };
    }
    const stored = parse(text);
    if (stored) return { stored };
    const aside = `${path}.damaged-${Date.now()}`;
    renameSync(path, aside);
    return { stored: {}, fault: `The settings were damaged, and begin anew. The old file is kept: ${aside}` };
  } catch (error) {
    const { message } = fileFailure(error as Error, path);
    const rest =
      'Tavrel works with its first settings until it is started again, and keeps no change of them.';
    return { stored: {}, fault: `${message} ${rest}`, isUnread: true };
  }
};

/** Null when there is no file. */
const readPatiently = (path: string): string | null => {
  for (let left = PATIENCE_MS; ; left -= RETRY_MS)
    try {
      return readFileSync(path, 'utf8');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
      if (left <= 0) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_MS);
    }
};

const parse = (text: string): Values | null => {
  try {
    const stored = JSON.parse(text);
    return typeof stored === 'object' && !Array.isArray(stored) ? stored : null;
  } catch {
    return null;
  }
};

/** The file holds the old text or the new one, whenever the power fails. Nobody else may read it. */
export const writeSettingsFile = (path: string, text: string): void => {
  const target = existsSync(path) ? realpathSync(path) : path;
  const beside = `${target}.new`;
  const file = openSync(beside, 'w', 0o600);
  try {
    writeFileSync(file, text);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
  renameSync(beside, target);
};
