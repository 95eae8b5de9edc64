import { type FileHandle, open, readdir, realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fontFolders, isFontFile } from '../../desktop/main/fontFolders';
import type { FontDescription } from '../../model/records';

/** Every font installed on this computer, by file path; what cannot be read as a font is left out. */
export const scanSystemFonts = async (folders = fontFolders()): Promise<FontDescription[]> => {
  const found = await Promise.all(folders.map((folder) => filesBelow(folder)));
  const paths = found.flat().filter(isFontFile).sort();
  const faces = new Array<FontDescription[]>(paths.length);
  let next = 0;
  const work = async () => {
    while (next < paths.length) {
      const index = next++;
      faces[index] = await readFaces(paths[index]);
    }
  };
  await Promise.all(Array.from({ length: 16 }, work));
  return faces.flat();
};

/** Leaves out what the user may not read, and nothing beside it. `above`: links may lead in a circle. */
const filesBelow = async (folder: string, above: readonly string[] = []): Promise<string[]> => {
  try {
    const place = await realpath(folder);
    if (above.includes(place)) return [];
    const entries = await readdir(folder, { withFileTypes: true });
    const paths = entries.map(async (entry) => {
      const path = join(folder, entry.name);
      const target = entry.isSymbolicLink() ? await stat(path).catch(() => null) : entry;
      return target?.isDirectory() ? filesBelow(path, [...above, place]) : [path];
    });
    return (await Promise.all(paths)).flat();
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT') console.info(`scanSystemFonts left out ${folder}: ${message}`);
    return [];
  }
};

/** The faces of one font file: several in a collection. Reads only the few tables that describe them. */
const readFaces = async (path: string): Promise<FontDescription[]> => {
  const file = await open(path).catch(() => null);
  if (!file) return [];
  try {
    const head = await read(file, 0, 12);
    if (head.toString('latin1', 0, 4) !== 'ttcf') return [await readFace(file, path, 0)];
    const offsets = await read(file, 12, 4 * head.readUInt32BE(8));
    const faces: FontDescription[] = [];
    for (let at = 0; at < offsets.length; at += 4)
      faces.push(await readFace(file, path, offsets.readUInt32BE(at)));
    return faces;
  } catch (error) {
    console.info(`scanSystemFonts left out ${path}: ${(error as Error).message}`);
    return [];
  } finally {
    await file.close();
  }
};

const read = async (file: FileHandle, position: number, length: number): Promise<Buffer> => {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  if (bytesRead < length) throw new Error('the file ends too early');
  return buffer;
};

const readFace = async (file: FileHandle, path: string, offset: number): Promise<FontDescription> => {
  const count = (await read(file, offset, 12)).readUInt16BE(4);
  const directory = await read(file, offset + 12, 16 * count);
  const table = async (tag: string, atMost = Number.POSITIVE_INFINITY): Promise<Buffer | null> => {
    for (let at = 0; at < directory.length; at += 16)
      if (directory.toString('latin1', at, at + 4) === tag)
        return read(file, directory.readUInt32BE(at + 8), Math.min(directory.readUInt32BE(at + 12), atMost));
    return null;
  };
  const names = readNames(await table('name'));
  const family = names.get(NAME_TYPOGRAPHIC_FAMILY) ?? names.get(NAME_FAMILY);
  if (!family) throw new Error('the font has no name');
  const style = names.get(NAME_TYPOGRAPHIC_STYLE) ?? names.get(NAME_STYLE) ?? 'Regular';
  const metrics = await table('OS/2', 64);
  const post = await table('post', 16);
  return {
    path,
    postscriptName: names.get(NAME_POSTSCRIPT) ?? `${family}-${style}`.replaceAll(' ', ''),
    family,
    style,
    weight: metrics?.readUInt16BE(4) || 400,
    width: metrics?.readUInt16BE(6) || 5,
    // The selection flags for italic and oblique.
    italic: ((metrics?.readUInt16BE(62) ?? 0) & 0x201) !== 0,
    monospace: (post?.readUInt32BE(12) ?? 0) !== 0,
  };
};

const NAME_FAMILY = 1;
const NAME_STYLE = 2;
const NAME_POSTSCRIPT = 6;
const NAME_TYPOGRAPHIC_FAMILY = 16;
const NAME_TYPOGRAPHIC_STYLE = 17;

/** The font's names by their kind: the English ones, or the first where there are none. */
const readNames = (table: Buffer | null): Map<number, string> => {
  const names = new Map<number, string>();
  if (!table) return names;
  const english = new Set<number>();
  const texts = table.readUInt16BE(4);
  for (let index = 0; index < table.readUInt16BE(2); index++) {
    const [platform, , language, kind, length, start] = [0, 2, 4, 6, 8, 10].map((part) =>
      table.readUInt16BE(6 + 12 * index + part),
    );
    const isEnglish = platform === 3 ? language === 0x409 : language === 0;
    if (names.has(kind) && (english.has(kind) || !isEnglish)) continue;
    const bytes = Buffer.from(table.subarray(texts + start, texts + start + length));
    const text = platform === 1 ? bytes.toString('latin1') : bytes.swap16().toString('utf16le');
    if (!text) continue;
    names.set(kind, text);
    if (isEnglish) english.add(kind);
  }
  return names;
};
