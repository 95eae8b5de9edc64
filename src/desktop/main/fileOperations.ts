import type { Stats } from 'node:fs';
import { appendFile, mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { type Answer, diskFile, diskFilePart, json } from './answers';
import { folders } from './folders';
import { OutsidePictures } from './outsidePictures';
import { replaceFile } from './replaceFile';
import { forgetTemporary, windowTemporaryPath } from './temporaryFiles';

export type Operation = (
  query: URLSearchParams,
  body: Uint8Array,
  window: string,
) => Promise<Answer> | Answer;

const unpack = promisify<Uint8Array, Buffer>(gunzip);

const aboutFile = (found: Stats) => ({
  size: found.size,
  mtimeMs: found.mtimeMs,
  ctimeMs: found.ctimeMs,
  kind: found.isDirectory() ? 'folder' : 'file',
});

const pictures = new OutsidePictures();

const pathOf = (query: URLSearchParams): string => {
  const path = query.get('path');
  if (!path) throw new Error('No file path was given');
  return path;
};

/** What pages may ask for on the disk of their user. */
export const fileOperations: Readonly<Record<string, Operation>> = {
  read: (query) => diskFile(pathOf(query)),

  readPart: (query) => diskFilePart(pathOf(query), Number(query.get('start')), Number(query.get('length'))),

  write: async (query, body) => {
    await replaceFile(pathOf(query), query.get('isPacked') === 'true' ? await unpack(body) : body);
    return json(undefined);
  },

  create: async (query, body) => {
    const isNew = await writeFile(pathOf(query), body, { flag: 'wx' }).then(
      () => true,
      (error: NodeJS.ErrnoException) => {
        if (error.code === 'EEXIST') return false;
        throw error;
      },
    );
    return json(isNew);
  },

  append: async (query, body) => {
    await appendFile(pathOf(query), body);
    return json(undefined);
  },

  writeTemp: async (query, body, window) => {
    const path = windowTemporaryPath(window, query.get('extension') ?? '');
    await writeFile(path, body);
    return json(path);
  },

  remove: async (_query, body, window) => {
    const paths: string[] = JSON.parse(Buffer.from(body).toString());
    await Promise.all(
      paths.map(async (path) => {
        await rm(path, { force: true });
        forgetTemporary(path, window);
      }),
    );
    return json(undefined);
  },

  exists: async (query) => json(await pictures.exists(pathOf(query))),

  stat: async (query) => {
    const found = await stat(pathOf(query)).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null;
      throw error;
    });
    if (!found) return json(null);
    return json(aboutFile(found));
  },

  /** What a folder holds, with what a file dialog shows of it. */
  list: async (query) => {
    const folder = pathOf(query);
    const entries = await Promise.all(
      (await readdir(folder)).map(async (name) => {
        const found = await stat(join(folder, name)).catch(() => null);
        return found && { name, ...aboutFile(found) };
      }),
    );
    return json(entries.filter(Boolean));
  },

  makeFolder: async (query) => {
    await mkdir(pathOf(query), { recursive: true });
    return json(undefined);
  },

  folders: () => json(folders()),

  /** A picture from a file or web address, or "folder" or null for what lies in its place. */
  readPicture: async (_query, body) => {
    const found = await pictures.read(JSON.parse(Buffer.from(body).toString()));
    return found instanceof Uint8Array ? { body: found } : json(found);
  },
};
