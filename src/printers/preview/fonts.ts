import { readFileSync } from 'node:fs';
import { extractTtfFromTtc } from '../../lib/fontCollection';
import type { FontEntry } from '../../model/records';
import { warnOnce } from './warnOnce';

/** The catalogue's font with that id, else the first of the family with that name. */
export type GetFont = (idOrFamily: string) => FontEntry | null;

/** A standard font of every PDF viewer: the last resort. */
const COURIER = 'Courier';

/** Families that hold Chinese, Japanese or Korean, in the order in which they stand in for a missing font. */
const fallbackFamilies = [
  'PingFang SC',
  'PingFang TC',
  'Heiti SC',
  'Apple SD Gothic Neo',
  'AppleGothic',
  'Hiragino Sans',
  'Microsoft YaHei',
  'MS Gothic',
  'Yu Gothic',
  'Malgun Gothic',
  'Noto Sans Sc',
  'Noto Sans Jp',
  'Noto Sans Kr',
  'Noto Sans SC',
  'Noto Sans JP',
  'Noto Sans KR',
];

/** Gives documents the fonts that they embed: a font file's bytes, or the name of a standard font. */
export class FontResolver {
  private readonly fontBuffers = new Map<string, Uint8Array>();
  private cjkFallback: Uint8Array | null = null;

  constructor(private readonly getFont: GetFont) {}

  /** The same bytes object for the same name, so that a document embeds a font once. */
  readonly fontCallback = (requested: string): Uint8Array | typeof COURIER => {
    // A style's family keeps its quotes.
    const name = requested.replace(/^['"]|['"]$/g, '');
    const entry = this.getFont(name);
    if (entry) return this.loadFontBuffer(entry, name) ?? COURIER;
    this.cjkFallback ??= this.findFallback();
    return this.cjkFallback ?? COURIER;
  };

  private findFallback(): Uint8Array | null {
    for (const family of fallbackFamilies) {
      const entry = this.getFont(family);
      const bytes = entry && this.loadFontBuffer(entry, family);
      if (bytes) return bytes;
    }
    return null;
  }

  private loadFontBuffer({ raw: font }: FontEntry, name: string): Uint8Array | null {
    const known = this.fontBuffers.get(name);
    if (known) return known;
    try {
      const file = readFileSync(font.path);
      const bytes = isCollection(file) ? memberOf(file, font.postscriptName) : file;
      this.fontBuffers.set(name, bytes);
      return bytes;
    } catch (error) {
      warnOnce(`loadFontBuffer: read error for ${font.path}: ${(error as Error).message}`);
      return null;
    }
  }
}

const isCollection = (file: Buffer): boolean => file.toString('latin1', 0, 4) === 'ttcf';

const memberOf = (collection: Uint8Array, postscriptName: string): Uint8Array => {
  try {
    return extractTtfFromTtc(collection, postscriptName) ?? collection;
  } catch (error) {
    warnOnce(`loadFontBuffer: TTC extraction failed for ${postscriptName}: ${(error as Error).message}`);
    return collection;
  }
};
