/*
 * Maps operation names to handlers that take a query, a body and a window, and answer for the
 * disk. Short values travel in the query, contents and lists of paths in the body. Most handlers
 * run their disk work inside reach, under the path concerned, and wrap the result as an answer.
 * Failures that a caller has to expect, such as a missing file for stat, become values; others go
 * on to the caller.
 */
import type { Stats } from 'node:fs';
import { appendFile, mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { type Answer, diskFile, diskFileHash, diskFilePart, json } from './answers';
import { folders } from './folders';
import { readPicture } from './outsidePictures';
import { isThere } from './pathOnDisk';
import { reach } from './reach';
import { replaceFile } from './replaceFile';
import { forgetTemporary, temporaryPath } from './temporaryFiles';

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

/**
 * Ten names are looked at in rounds of 4, 4 and 2.
 */
const LOOKS_AT_ONCE = 4;

/**
 * An empty path counts as missing. Handlers that aren't async throw this at once instead of
 * returning a rejected promise.
 */
const pathOf = (query: URLSearchParams): string => {
  const path = query.get('path');
  if (!path) throw new Error('No file path was given');
  return path;
};

/** What pages may ask for on the disk of their user. */
export const fileOperations: Readonly<Record<string, Operation>> = {
  read: (query) => reach(pathOf(query), () => diskFile(pathOf(query))),

  // Number(null) is 0, so a missing start or length counts as 0.
  readPart: (query) =>
    reach(pathOf(query), () =>
      diskFilePart(pathOf(query), Number(query.get('start')), Number(query.get('length'))),
    ),

  hash: (query) => {
    // A missing length has to stay apart from 0, which Number(null) would make of it.
    const length = query.get('length');
    return reach(pathOf(query), () =>
      diskFileHash(pathOf(query), length === null ? undefined : Number(length)),
    );
  },

  write: async (query, body) => {
    // Unpacked before the file is touched: damaged data rejects here and leaves the old content in
    // place.
    const data = query.get('isPacked') === 'true' ? await unpack(body) : body;
    await reach(pathOf(query), (signal) => replaceFile(pathOf(query), data, signal));
    return json(undefined);
  },

  create: async (query, body) => {
    // The flag wx checks and creates in one step, so a file that is already there keeps its
    // content and gives false.
    const isNew = await reach(pathOf(query), () => writeFile(pathOf(query), body, { flag: 'wx' })).then(
      () => true,
      (error: NodeJS.ErrnoException) => {
        if (error.code === 'EEXIST') return false;
        throw error;
      },
    );
    return json(isNew);
  },

  append: async (query, body) => {
    await reach(pathOf(query), () => appendFile(pathOf(query), body));
    return json(undefined);
  },

  writeTemp: async (query, body) => {
    const path = temporaryPath(query.get('extension') ?? '');
    await writeFile(path, body);
    return json(path);
  },

  remove: async (_query, body) => {
    const paths: string[] = JSON.parse(Buffer.from(body).toString());
    await Promise.all(
      paths.map(async (path) => {
        // With force, a path that is already gone counts as removed. A removal that fails never
        // gets to forgetTemporary.
        await reach(path, () => rm(path, { force: true }));
        forgetTemporary(path);
      }),
    );
    return json(undefined);
  },

  exists: async (query) => json(await reach(pathOf(query), () => isThere(pathOf(query)))),

  stat: async (query) => {
    const found = await reach(pathOf(query), () => stat(pathOf(query))).catch(
      (error: NodeJS.ErrnoException) => {
        // ENOTDIR comes when a parent in the path is a file, so nothing can lie there either.
        if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null;
        throw error;
      },
    );
    if (!found) return json(null);
    return json(aboutFile(found));
  },

  /** What a folder holds, with what a file dialog shows of it. */
  list: async (query) => {
    const folder = pathOf(query);
    const look = async (name: string) => {
      // Names whose stat fails, such as links to nowhere, drop out of the list instead of failing
      // it.
      const found = await stat(join(folder, name)).catch(() => null);
      return found ? [{ name, ...aboutFile(found) }] : [];
    };
    return json(
      await reach(folder, async () => {
        const names = await readdir(folder);
        const entries = [];
        // All at once would take every thread of the program, if the folder hangs just then.
        while (names.length > 0)
          entries.push(...(await Promise.all(names.splice(0, LOOKS_AT_ONCE).map(look))));
        return entries.flat();
      }),
    );
  },

  makeFolder: async (query) => {
    await reach(pathOf(query), () => mkdir(pathOf(query), { recursive: true }));
    return json(undefined);
  },

  folders: () => json(folders()),

  /** A picture from a file or web address, or "folder" or null for what lies in its place. */
  readPicture: async (query, body) => {
    const places = JSON.parse(Buffer.from(body).toString());
    // An empty within becomes undefined, which sets no limit.
    const found = await readPicture(places, query.get('within') || undefined);
    return found instanceof Uint8Array ? { body: found } : json(found);
  },
};
