import { once } from 'node:events';
import { readFile, realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { pathWithin } from '../../lib/paths';
import { isTiff, refuseHugePicture } from '../../lib/pictureSize';
import { pathOnDisk } from './pathOnDisk';
import { reach } from './reach';
import { readWeb } from './readWeb';

const MEGABYTE = 1 << 20;
/** A page of 600 dpi in full colour, as scanners leave it. */
const MOST_BYTES = 256 * MEGABYTE;
/** For so long a TIFF may be read. */
const LONGEST_MS = 20_000;
/** A web server that did not answer is left alone so long: the next labels of a print don't wait for it again. */
const SILENT_MS = 60_000;
const silentUntil = new Map<string, number>();

/**
 * The picture at the first of these paths and web addresses that holds anything, in a kind that browsers know; or
 * "folder" for what lies in its place. With `within`, only files count that really lie there, wherever links lead.
 */
export const readPicture = async (
  places: readonly string[],
  within?: string,
): Promise<Uint8Array | 'folder' | null> => {
  for (const place of places) {
    const isWeb = /^https?:/i.test(place);
    const found = isWeb ? await readFromWeb(place) : await reach(place, () => readFromDisk(place, within));
    if (found === null) continue;
    if (found === 'folder') return found;
    refuseHugePicture(found);
    return isTiff(found) ? readTiff(found) : found;
  }
  return null;
};

const readFromWeb = async (address: string): Promise<Buffer> => {
  const { host } = new URL(address);
  if ((silentUntil.get(host) ?? 0) > Date.now()) throw new Error(`${host} does not answer.`);
  return readWeb(address).catch((error: Error) => {
    if (error.name === 'TimeoutError') silentUntil.set(host, Date.now() + SILENT_MS);
    throw error;
  });
};

const readFromDisk = async (place: string, within?: string): Promise<Buffer | 'folder' | null> => {
  const path = await pathOnDisk(place);
  if (path === null || (within && !pathWithin(await realpath(within), await realpath(path)))) return null;
  const found = await stat(path);
  if (found.isDirectory()) return 'folder';
  // A device may send for ever.
  if (!found.isFile()) throw new Error(`${place} is no picture.`);
  if (found.size > MOST_BYTES) throw new Error(`${place} is larger than any picture on a label.`);
  return readFile(path);
};

const readTiff = async (tiff: Uint8Array): Promise<Uint8Array> => {
  const reader = new Worker(join(import.meta.dirname, 'tiffReader.js'), { workerData: tiff });
  try {
    const [png] = await once(reader, 'message', { signal: AbortSignal.timeout(LONGEST_MS) });
    return png;
  } finally {
    void reader.terminate();
  }
};
