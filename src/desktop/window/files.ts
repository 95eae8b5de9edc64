import { contentParts } from '../contentParts';
import type { Folders } from '../types';
import { callDesktop, callDesktopNow, desktopUrl, MOST_BYTES } from './calls';

export interface FileStat {
  readonly size: number;
  /** When its content was changed. */
  readonly mtimeMs: number;
  /** When anything of it was changed, its name and folder included. */
  readonly ctimeMs: number;
  readonly kind: 'file' | 'folder';
}

/** An answer of the main process takes several times as much memory on its way. */
const PART_BYTES = 8 * 1024 * 1024;

/** Less than `length` bytes where the file ends. */
export const readPart = async (path: string, start: number, length: number): Promise<Blob> =>
  (await callDesktop('readPart', { path, start, length })).blob();

const readFile = async (path: string): Promise<Blob> => {
  const parts: Blob[] = [];
  do {
    parts.push(await readPart(path, parts.length * PART_BYTES, PART_BYTES));
  } while (parts.at(-1)!.size === PART_BYTES);
  return new Blob(parts);
};

export const readBytes = async (path: string): Promise<Uint8Array> =>
  new Uint8Array(await (await readFile(path)).arrayBuffer());

export const readText = async (path: string): Promise<string> => (await readFile(path)).text();

/** Tells the content of a file from any other of its size, as `hashOf` does for bytes. Nothing of it is handed over. */
export const fileHash = async (path: string, length?: number): Promise<string> =>
  (await callDesktop('hash', { path, ...(length !== undefined && { length }) })).json();

export const hashOf = async (bytes: Uint8Array): Promise<string> => {
  const parts = contentParts(bytes.length).map(([start, end]) => bytes.subarray(start, end));
  const content = await new Blob(parts as BlobPart[]).arrayBuffer();
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', content));
  return Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('');
};

/** Writes the whole file or nothing: beside it first, then in its place. */
export const writeFile = async (path: string, data: string | Uint8Array): Promise<void> => {
  // What is too large stays so, and is refused: it could not be read again.
  const isPacked = typeof data === 'string' && data.length > PACKED_FROM && data.length <= MOST_BYTES;
  await callDesktop('write', { path, isPacked }, isPacked ? await packed(data) : data);
};

/** A request takes several times its length in the memory of each process that it passes. */
const PACKED_FROM = 1024 * 1024;

const packed = async (data: string): Promise<Uint8Array> => {
  const stream = new Blob([data]).stream().pipeThrough(new CompressionStream('gzip'));
  return new Uint8Array(await new Response(stream).arrayBuffer());
};

/** Writes a new file; answers false, and leaves the file alone, when there is one already. */
export const createFile = async (path: string, data: string): Promise<boolean> =>
  (await callDesktop('create', { path }, data)).json();

/** Adds to the end of a file, which begins with it when it is new. */
export const appendToFile = async (path: string, data: string): Promise<void> => {
  await callDesktop('append', { path }, data);
};

/** Writes a new temporary file and gives its path. The main process removes it when it ends. */
export const writeTemp = async (data: Uint8Array, extension: string): Promise<string> =>
  (await callDesktop('writeTemp', { extension }, data)).json();

/** Removes files; one that is gone already is no failure. */
export const removeFiles = async (paths: readonly string[]): Promise<void> => {
  await callDesktop('remove', {}, JSON.stringify(paths));
};

/** Answers at once, for code that cannot wait: two milliseconds a call. */
export const existsSync = (path: string): boolean => callDesktopNow('exists', { path }) as boolean;

/** Null when there is nothing at the path. */
export const stat = async (path: string): Promise<FileStat | null> =>
  (await callDesktop('stat', { path })).json();

export interface FolderEntry extends FileStat {
  readonly name: string;
}

/** What lies in a folder. */
export const listFolder = async (path: string): Promise<readonly FolderEntry[]> =>
  (await callDesktop('list', { path })).json();

/** Makes the folder with all folders above it; one that exists is no failure. */
export const makeFolder = async (path: string): Promise<void> => {
  await callDesktop('makeFolder', { path });
};

/** An address that shows the file in an `<img>` and that `fetch` can read. */
export const fileUrl = (path: string): string => desktopUrl('read', { path });

/**
 * The picture at the first of these paths and web addresses that holds anything, in a kind that browsers know; or
 * what lies in its place. With a folder, only a file that really lies there counts. Reading holds up no other file.
 */
export const readPicture = async (
  places: readonly string[],
  within = '',
): Promise<Uint8Array | 'folder' | null> => {
  const response = await callDesktop('readPicture', { path: places[0], within }, JSON.stringify(places));
  const isPicture = response.headers.get('Content-Type') !== 'application/json';
  return isPicture ? new Uint8Array(await response.arrayBuffer()) : response.json();
};

/** Files whose paths the main process can read here, by the number under which they are kept. */
const kept = new Map<number, readonly File[]>();
Object.assign(globalThis, { keptFiles: kept });
let lastKept = 0;

export const keepFiles = (files: readonly File[]): { number: number; count: number } => {
  const number = ++lastKept;
  kept.set(number, files);
  // Whoever wanted the paths has them by then.
  setTimeout(() => kept.delete(number), 60_000);
  return { number, count: files.length };
};

/** The real paths of dropped, chosen or pasted files; files that never lay on a disk are left out. */
export const filePaths = async (files: readonly File[]): Promise<string[]> =>
  files.length === 0 ? [] : (await callDesktop('filePaths', keepFiles(files))).json();

let known: Promise<Folders> | undefined;

export const folders = (): Promise<Folders> => {
  known ??= callDesktop('folders').then((response) => response.json());
  return known;
};
