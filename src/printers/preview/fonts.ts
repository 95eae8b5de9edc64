import { readFile } from 'node:fs/promises';
import { extractTtfFromTtc } from '../../lib/fontCollection';
import type { FontDescription, FontEntry } from '../../model/records';

/** The catalogue's font with that id, else the first of the family with that name. */
export type GetFont = (idOrFamily: string) => FontEntry | null;

/** The font's own file; one out of a collection is cut out. */
export const readFontFile = async ({ path, postscriptName }: FontDescription): Promise<Uint8Array> => {
  const file = await readFile(path);
  if (file.toString('latin1', 0, 4) !== 'ttcf') return file;
  const font = extractTtfFromTtc(file, postscriptName);
  if (!font) throw new Error(`${path} holds no font ${postscriptName}`);
  return font;
};
