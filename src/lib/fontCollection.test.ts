import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { extractTtfFromTtc } from './fontCollection';

const fontPath = (weight: string): string =>
  `node_modules/@expo-google-fonts/source-sans-pro/SourceSansPro_${weight}.ttf`;

/** Puts fonts into one file, as collections hold them: the directories first, then the tables. */
const collect = (fonts: readonly Buffer[]): Buffer => {
  const header = Buffer.alloc(12 + 4 * fonts.length);
  header.write('ttcf');
  header.writeUInt32BE(fonts.length, 8);
  let position = header.length;
  const parts = fonts.map((font, i) => {
    header.writeUInt32BE(position, 12 + 4 * i);
    const moved = Buffer.from(font);
    for (let table = 0; table < font.readUInt16BE(4); table++) {
      const at = 12 + 16 * table + 8;
      moved.writeUInt32BE(font.readUInt32BE(at) + position, at);
    }
    position += font.length;
    return moved;
  });
  return Buffer.concat([header, ...parts]);
};

/** The tables of a font by name, with every offset checked. */
const tablesOf = (font: Buffer): Map<string, string> => {
  const tables = new Map<string, string>();
  for (let table = 0; table < font.readUInt16BE(4); table++) {
    const at = 12 + 16 * table;
    const offset = font.readUInt32BE(at + 8);
    expect(offset % 4).toBe(0);
    tables.set(
      font.toString('latin1', at, at + 4),
      font.subarray(offset, offset + font.readUInt32BE(at + 12)),
    );
  }
  return tables;
};

test('a font cut out of a collection is the font that went in', () => {
  const [regular, bold] = ['400Regular', '700Bold'].map((weight) => readFileSync(fontPath(weight)));
  const collection = collect([regular!, bold!]);
  const cut = extractTtfFromTtc(collection, 'SourceSansPro-Bold')!;
  expect(tablesOf(Buffer.from(cut))).toEqual(tablesOf(bold!));
  expect(extractTtfFromTtc(collection, 'SourceSansPro-Light')).toBeNull();
  expect(() => extractTtfFromTtc(collection.subarray(0, 5000), 'SourceSansPro-Bold')).toThrow();
});
