import { createWriteStream, mkdirSync, readdirSync, rmSync, type WriteStream } from 'node:fs';
import { join } from 'node:path';
import type { FontDescription, FontEntry } from '../../model/records';

// Font trouble on a user's computer is looked into with a file of its own for each run.

const FONT_DIAG_FILE_PREFIX = 'font-diag-';
const FONT_DIAG_FILE_EXT = '.log';
const MAX_FONT_DIAG_FILES = 5;

let sink: WriteStream | null = null;

/** Opens this run's file in the folder, keeps the newest of earlier runs and gives the new path. */
export const initFontDiagnosticLog = (folder: string): string => {
  mkdirSync(folder, { recursive: true });
  const indices = existingFontDiagIndices(folder);
  for (const index of indices.slice(0, 1 - MAX_FONT_DIAG_FILES))
    remove(join(folder, fontDiagFilename(index)));
  const path = join(folder, fontDiagFilename((indices.at(-1) ?? -1) + 1));
  openSink(path);
  return path;
};

/** Where this run writes; null before the file is open and after it failed. */
export const currentFontDiagFile = (): string | null => (sink?.path as string | undefined) ?? null;

/** Writes one event as a line: its name and its details. */
export const fontDiagnosticLog = (event: string, details: object): void => {
  sink?.write(`${event} ${JSON.stringify(details)}\n`);
};

/** What an event tells of a font, null when there is none. */
export const fontDiagnosticData = (font: FontEntry | FontDescription | null, includePath = false) => {
  if (!font) return null;
  const { family, italic, monospace, postscriptName, style, weight, width, path } = described(font);
  return {
    family,
    italic,
    monospace,
    postscriptName,
    style,
    ...('raw' in font ? { uuid: font.uuid } : {}),
    weight,
    width,
    ...(includePath ? { path } : {}),
  };
};

const described = (font: FontEntry | FontDescription): FontDescription => ('raw' in font ? font.raw : font);

const fontDiagFilename = (index: number): string =>
  `${FONT_DIAG_FILE_PREFIX}${String(index).padStart(3, '0')}${FONT_DIAG_FILE_EXT}`;

/** Numbers of the folder's files, ascending. */
const existingFontDiagIndices = (folder: string): number[] => {
  try {
    return readdirSync(folder)
      .map((name) => /^font-diag-(\d+)\.log$/.exec(name)?.[1])
      .filter((digits) => digits !== undefined)
      .map(Number)
      .sort((a, b) => a - b);
  } catch (error) {
    console.warn(`fontDiagnosticLog existingFontDiagIndices readdir error: ${error}`);
    return [];
  }
};

const remove = (path: string): void => {
  try {
    rmSync(path);
  } catch (error) {
    console.warn(`fontDiagnosticLog prune unlink error: ${error}`);
  }
};

const openSink = (path: string): void => {
  const stream = createWriteStream(path, { flags: 'a' });
  stream.on('error', (error) => {
    console.warn(`fontDiagnosticLog write error: ${error}`);
    if (sink === stream) sink = null;
  });
  sink = stream;
};
