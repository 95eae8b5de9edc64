import { createWriteStream } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import sanitize from 'sanitize-filename';
import { NO_DATA_FILE } from '../sharedLink';
import { answerFault } from './answerFault';
import { type Chain, followRedirects } from './redirects';

/** Nothing so large could be imported. */
const MOST_BYTES = 1024 * 1024 * 1024;

/** A server that says nothing for so long has given up. */
export const IDLE_MS = 20_000;

interface DownloadOptions {
  readonly idleMs?: number;
  /** Finds the file's name; it must be a safe one. */
  readonly nameOf?: (chain: Chain) => string | null;
  /** Ends the download. */
  readonly ending?: AbortSignal;
}

/**
 * Downloads a file into the folder, in place of one of its name, and gives that name. Until all of it has come, the
 * folder holds what it held before.
 */
export const downloadSheet = async (
  folder: string,
  link: string,
  userAgent: string,
  { idleMs = IDLE_MS, nameOf = fileNameOf, ending }: DownloadOptions = {},
): Promise<string> => {
  const controller = new AbortController();
  const signal = ending ? AbortSignal.any([controller.signal, ending]) : controller.signal;
  const timer = setTimeout(() => controller.abort(new Error('The server does not answer.')), idleMs);
  const heard = () => void timer.refresh();
  try {
    const headers = { 'User-Agent': userAgent, Accept: '*/*' };
    const chain = await followRedirects(link, headers, signal).catch(asDownloadFailure);
    const file = chain.responses.at(-1)!;
    if (!file.ok) throw new Error(refusal(file));
    const name = nameOf(chain) ?? asDownloadFailure(new Error(NO_NAME));
    await save(file, join(folder, name), { heard, signal });
    return name;
  } finally {
    clearTimeout(timer);
  }
};

const NO_NAME = 'Unable to determine filename from the link. Please check the link manually.';

const refusal = ({ status, statusText }: Response): string => {
  const texts: Readonly<Record<number, string>> = {
    401: 'Unable to download file. The URL requires authentication.',
    403: 'Unable to download file. The URL may be restricted, require authentication, or blocked by the server. Please verify the URL is publicly accessible.',
  };
  return texts[status] ?? `Failed to download file: HTTP ${status} ${statusText}`;
};

const asDownloadFailure = (error: Error): never => {
  // A request that fails keeps its reason behind "fetch failed".
  const cause = error.cause instanceof Error ? error.cause.message : String(error);
  throw new Error(`Failed to download file: ${cause}`);
};

/** The first name that the way to the file gives. */
const fileNameOf = ({ responses, urls }: Chain): string | null => {
  const candidates = [
    ...urls.slice(1).map(nameInUrl),
    ...responses.map((response) => nameInHeader(response.headers.get('Content-Disposition') ?? '')),
    nameInUrl(urls[0]!),
  ];
  return candidates.map(safeFileName).find(Boolean) ?? null;
};

/** The last part of a path, if it can name a file here, else an empty text. */
export const safeFileName = (path: string | null | undefined): string =>
  sanitize(path?.split(/[\\/]/).at(-1) ?? '');

const nameInUrl = (url: string): string | null => {
  const segment = new URL(url).pathname.split('/').findLast((part) => part.includes('.'));
  try {
    return segment ? decodeURIComponent(segment) : null;
  } catch {
    return null;
  }
};

const nameInHeader = (header: string): string | null => {
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(header) ?? [];
  if (encoded) return encoded.replaceAll('%20', ' ').replace(/%[0-9a-f]{2}/gi, '');
  return /filename="([^"]+)"/i.exec(header)?.[1] ?? null;
};

interface Line {
  /** Something has come. */
  readonly heard: () => void;
  readonly signal: AbortSignal;
}

class NoDataFile extends Error {
  override readonly cause = NO_DATA_FILE;
}

const save = async (file: Response, path: string, { heard, signal }: Line): Promise<void> => {
  await mkdir(join(path, '..'), { recursive: true });
  const beside = `${path}.part`;
  let size = 0;
  const watch = new Transform({
    transform: (chunk, _encoding, done) => {
      heard();
      size += chunk.length;
      done(size > MOST_BYTES ? new Error('The file is too large.') : null, chunk);
    },
  });
  try {
    const body = file.body ? Readable.fromWeb(file.body as never) : Readable.from([]);
    await pipeline(body, watch, createWriteStream(beside), { signal });
    const fault = await answerFault(beside, path);
    if (fault) throw new NoDataFile(fault);
    await rename(beside, path);
  } catch (error) {
    await rm(beside, { force: true });
    if (error instanceof NoDataFile) throw error;
    const { message } = signal.aborted ? (signal.reason as Error) : (error as Error);
    throw new Error(`Failed to save file: ${message}`);
  }
};
