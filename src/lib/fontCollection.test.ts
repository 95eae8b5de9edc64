/*
 * Puts two font files into one collection, cuts the bold one out again and compares it with the
 * file that went in. An unknown name must give null, and a shortened collection must throw.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { extractTtfFromTtc } from './fontCollection';
import { collectFonts } from './testing/collectFonts';

const fontPath = (weight: string): string =>
  `node_modules/@expo-google-fonts/source-sans-pro/SourceSansPro_${weight}.ttf`;

/** The tables of a font by name, with every offset checked. */
const tablesOf = (font: Buffer): Map<string, string> => {
  const tables = new Map<string, string>();
  for (let table = 0; table < font.readUInt16BE(4); table++) {
    const at = 12 + 16 * table;
    const offset = font.readUInt32BE(at + 8);
    // TrueType tables begin at multiples of four bytes.
    expect(offset % 4).toBe(0);
    const end = offset + font.readUInt32BE(at + 12);
    tables.set(font.toString('latin1', at, at + 4), font.toString('base64', offset, end));
  }
  return tables;
};

test('a font cut out of a collection is the font that went in', () => {
  const [regular, bold] = ['400Regular', '700Bold'].map((weight) => readFileSync(fontPath(weight)));
  const collection = collectFonts([regular!, bold!]);
  const cut = extractTtfFromTtc(collection, 'SourceSansPro-Bold')!;
  // Contents are compared by table name, since a cut font may hold the same tables at other
  // offsets.
  expect(tablesOf(Buffer.from(cut))).toEqual(tablesOf(bold!));
  expect(extractTtfFromTtc(collection, 'SourceSansPro-Light')).toBeNull();
  expect(() => extractTtfFromTtc(collection.subarray(0, 5000), 'SourceSansPro-Bold')).toThrow();
});
