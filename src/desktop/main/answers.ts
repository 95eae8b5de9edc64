import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open, readFile, stat } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { contentParts } from '../contentParts';

/** The answer to one request of a page. */
export interface Answer {
  readonly status?: number;
  readonly type?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body: string | Uint8Array;
}

/** Pages live here. The name never resolves: every request for it is answered by this program. */
export const ORIGIN = 'https://app.tavrel.invalid';

/** What pages may load and reach: this program, and nothing else. They run only the scripts that were built for them. */
const pagePolicy = [
  "default-src 'none'",
  `script-src ${ORIGIN}/assets/ ${ORIGIN}/message.js 'wasm-unsafe-eval'`,
  `worker-src ${ORIGIN}/assets/`,
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data: blob:",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "connect-src 'self' data: blob:",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

/** A file from the disk may be shown or read, but never run as a page of ours. */
const filePolicy = "sandbox; default-src 'none'; style-src 'unsafe-inline'; img-src data:";

const types: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
  '.ico': 'image/x-icon',
  '.pdf': 'application/pdf',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.ttc': 'font/collection',
  '.woff2': 'font/woff2',
};

const typeOf = (path: string): string => types[extname(path).toLowerCase()] ?? 'application/octet-stream';

export const json = (value: unknown): Answer => ({
  type: 'application/json',
  body: value === undefined ? '' : JSON.stringify(value),
});

/** A cause in words tells the page what kind of failure it is. */
export const failure = (status: number, error: unknown): Answer => ({
  status,
  type: 'text/plain; charset=utf-8',
  headers: error instanceof Error && typeof error.cause === 'string' ? { 'X-Cause': error.cause } : {},
  body: error instanceof Error ? error.message : String(error),
});

/** A file that the user's computer holds. */
export const diskFile = async (path: string): Promise<Answer> => ({
  type: typeOf(path),
  headers: { 'Content-Security-Policy': filePolicy },
  body: await readFile(await regularFile(path)),
});

/** The path, unless a device or the like lies there: reading one may never end. */
const regularFile = async (path: string): Promise<string> => {
  const found = await stat(path);
  if (found.isFile()) return path;
  if (found.isDirectory()) throw Object.assign(new Error(`${path} is a folder.`), { code: 'EISDIR' });
  throw new Error(`${path} is no file that can be read.`);
};

/** A part of such a file; shorter than asked for only at its end. */
export const diskFilePart = async (path: string, start: number, length: number): Promise<Answer> => ({
  body: Buffer.concat(
    await createReadStream(await regularFile(path), { start, end: start + length - 1 }).toArray(),
  ),
});

/** Tells the content of such a file from any other of its size; with `length` that of its beginning. */
export const diskFileHash = async (path: string, length = Infinity): Promise<Answer> => {
  const file = await open(await regularFile(path));
  try {
    const hash = createHash('sha256');
    for (const [start, end] of contentParts(Math.min(length, (await file.stat()).size))) {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(end - start), 0, end - start, start);
      hash.update(buffer.subarray(0, bytesRead));
    }
    return json(hash.digest('hex'));
  } finally {
    await file.close();
  }
};

const builtFiles = new Map<string, { readonly changed: number; readonly body: Uint8Array }>();

/** A file of the built page. Windows ask for the same few again and again, so they stay in memory. */
export const pageFile = async (folder: string, path: string): Promise<Answer> => {
  const file = normalize(join(folder, path === '/' ? 'index.html' : decodeURIComponent(path)));
  if (!file.startsWith(folder + sep)) return failure(404, 'Not found');
  const found = await stat(file).catch(() => null);
  if (!found?.isFile()) return failure(404, 'Not found');
  let known = builtFiles.get(file);
  if (known?.changed !== found.mtimeMs) {
    known = { changed: found.mtimeMs, body: await readFile(file) };
    builtFiles.set(file, known);
  }
  return { type: typeOf(file), headers: { 'Content-Security-Policy': pagePolicy }, body: known.body };
};

/** The page with the title that its window has from the beginning, and the route by which its first paint is styled. */
export const withTitle = (page: Answer, title: string, route = ''): Answer => {
  const text = (value: string) => value.replace(/[&<"]/g, (character) => `&#${character.charCodeAt(0)};`);
  const html = Buffer.from(page.body as Uint8Array)
    .toString()
    .replace('<html', () => `<html data-route="${text(route)}"`)
    .replace(/<title>.*?<\/title>/, () => `<title>${text(title)}</title>`);
  return { ...page, body: html };
};

/** The document of a window that shows one message and nothing else. */
export const messagePage: Answer = {
  type: 'text/html; charset=utf-8',
  headers: { 'Content-Security-Policy': pagePolicy },
  body: '<!doctype html><title>Tavrel</title><link rel="icon" href="/icon.svg"><script type="module" src="/message.js"></script>',
};
