import { readFile, realpath, stat } from 'node:fs/promises';
import { pathWithin } from '../../lib/paths';
import { isTiff, refuseHugePicture } from '../../lib/pictureSize';
import { isThere, pathOnDisk } from './pathOnDisk';
import { readWeb } from './readWeb';
import { pngOfTiff } from './tiff';
import { isWebpWithExif, uprightWebp } from './webp';

// Reads the pictures that designs name, for the main process. A share that doesn't answer or a file made to harm
// holds up this program and nothing else.

/** Where a picture may lie: the first place that holds anything counts. */
export interface PictureRequest {
  readonly id: number;
  readonly places: readonly string[];
  /** Only files that really lie in this folder or below it, wherever links lead. */
  readonly within?: string;
  /** Only whether anything lies there. */
  readonly isLookup?: boolean;
}

export interface PictureReply {
  readonly id: number;
  /** The picture is here, and a second reply follows when it is ready. */
  readonly isRead?: boolean;
  /** In a kind that browsers know, or what lies in its place. */
  readonly found?: Uint8Array | 'folder' | boolean | null;
  readonly failure?: { readonly message: string; readonly code?: string };
}

const MEGABYTE = 1 << 20;
/** A page of 600 dpi in full colour, as scanners leave it. */
const MOST_BYTES = 256 * MEGABYTE;

const read = async ({ places, within }: PictureRequest): Promise<Buffer | 'folder' | null> => {
  for (const place of places) {
    if (/^https?:/i.test(place)) return readWeb(place);
    const path = await pathOnDisk(place);
    if (path === null) continue;
    if (within && !pathWithin(await realpath(within), await realpath(path))) continue;
    const found = await stat(path);
    if (found.isDirectory()) return 'folder';
    // A device may send for ever.
    if (!found.isFile()) throw new Error(`${place} is no picture.`);
    if (found.size > MOST_BYTES) throw new Error(`${place} is larger than any picture on a label.`);
    return readFile(path);
  }
  return null;
};

const prepare = async (picture: Buffer): Promise<Uint8Array> => {
  refuseHugePicture(picture);
  if (isTiff(picture)) return pngOfTiff(picture);
  return isWebpWithExif(picture) ? uprightWebp(picture) : picture;
};

const reply = (answer: PictureReply): void => void process.send?.(answer);

process.on('message', async (request: PictureRequest) => {
  const { id, places, isLookup } = request;
  try {
    if (isLookup) return reply({ id, found: (await Promise.all(places.map(isThere))).includes(true) });
    const found = await read(request);
    reply({ id, isRead: true });
    reply({ id, found: found instanceof Buffer ? await prepare(found) : found });
  } catch (error) {
    const { message, code } = error as NodeJS.ErrnoException;
    reply({ id, failure: { message, code } });
  }
});
// An ordinary end would wait for files that never answer.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
