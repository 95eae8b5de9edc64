import { createWriteStream } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import sanitizeFilename from 'sanitize-filename';
import { baseName } from '../../../lib/paths';

/** Fetches a published file into the folder, under the name that it comes with; gives its path when it is whole. */
export const downloadPushedFile = async (url: string, folder: string): Promise<string> => {
  const response = await fetch(url);
  if (!response.ok || !response.body) throw new Error(`download error: ${response.status}`);
  const [, quoted = ''] = /"(.*)"/.exec(response.headers.get('Content-Disposition') ?? '') ?? [];
  const name = sanitizeFilename(baseName(quoted));
  if (!name) throw new Error('download error: the file has no name');
  await mkdir(folder, { recursive: true });
  const path = join(folder, name);
  // Designs that use the file read it as soon as it changes: they find the old one or the new one.
  const beside = `${path}.new`;
  try {
    await pipeline(Readable.fromWeb(response.body as ReadableStream), createWriteStream(beside));
    await rename(beside, path);
  } finally {
    await rm(beside, { force: true });
  }
  return path;
};
