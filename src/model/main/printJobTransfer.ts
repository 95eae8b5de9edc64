import { readFile } from 'node:fs/promises';
import { basename, dirname, extname, resolve } from 'node:path';
import { promisify } from 'node:util';
import { inflate } from 'node:zlib';
import { folders } from '../../desktop/main/folders';
import { JPEG, PACKED_DOTS } from '../packedPicture';
import type { PrintJobRecord } from '../records';

const unpack = promisify(inflate);
/** What is unpacked comes in parts of so many bytes, each of which takes its time to be handed over. */
const PART_BYTES = 256 * 1024;

/** The compressed form that dots were read from, for whoever needs them like that again. */
const compressed = new WeakMap<Uint8Array, Uint8Array>();

/** The same dots compressed, of a picture that arrived that way. */
export const compressedDotsOf = (dots: Uint8Array): Uint8Array | undefined => compressed.get(dots);

/** A window's print job with its picture. The file stays: the window may print the job again, and removes it. */
export const printJobFromJSON = async (job: PrintJobRecord): Promise<PrintJobRecord> => {
  if (job.tempFile === null) return job;
  const path = ownTemporary(job.tempFile);
  const packed = await readFile(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
  if (!packed) return job;
  if (extname(path) === JPEG) return { ...job, jpeg: packed };
  const bytes = await unpack(packed, { chunkSize: PART_BYTES });
  if (extname(path) !== PACKED_DOTS) return { ...job, changes: bytes };
  compressed.set(bytes, packed);
  return { ...job, dots: bytes };
};

/** A temporary file that a print job names. */
export const ownTemporary = (file: string): string => {
  const path = resolve(file);
  if (dirname(path) !== resolve(folders().temp) || !basename(path).startsWith('tmp-'))
    throw new Error(`The print job names a file that is none of ours: ${file}`);
  return path;
};
