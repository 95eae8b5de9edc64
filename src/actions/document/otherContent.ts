import { type FileStat, readText, stat } from '../../desktop/window/files';
import { promiseWithTimeout } from '../../lib/promises';
import { valueHash } from '../../lib/valueHash';
import { type Fingerprint, getOpenFile } from '../../model/openFile';

// Two people may have the same design open, each on a computer of their own. Whoever saves last must not undo the work of
// the other one unasked.

/** A file that is read is looked at before: what somebody writes meanwhile must count as newer. */
export const fingerprintOf = (text: string, found: FileStat | null): Fingerprint => ({
  hash: valueHash(text),
  time: found?.mtimeMs,
});

const SILENCE_MS = 5000;

export interface OtherContent {
  readonly text: string;
  readonly fingerprint: Fingerprint;
}

/** What somebody else has written into the window's file since; null when it holds what is known, or is gone. */
export const otherContent = async (
  path: string,
  fingerprint = getOpenFile().fingerprint,
): Promise<OtherContent | null> => {
  if (getOpenFile().path !== path || !fingerprint) return null;
  // A share that is gone or doesn't answer has nothing newer to offer.
  const found = await promiseWithTimeout(SILENCE_MS, () => stat(path)).catch(() => null);
  if (!found || found.mtimeMs === fingerprint.time) return null;
  const text = await readText(path);
  const other = fingerprintOf(text, found);
  return other.hash === fingerprint.hash ? null : { text, fingerprint: other };
};

/** Whether somebody else has changed the file since. One that can't be read says why when it is written. */
export const isChangedElsewhere = async (path: string): Promise<boolean> =>
  Boolean(await otherContent(path).catch(() => null));
