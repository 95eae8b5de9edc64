// A TrueType file that holds only some letters of its font, each at its place in the whole one. All numbers are big-endian.

interface Glyph {
  /**
   * Not empty in a part that was read: readGlyphs skips letters without an outline.
   */
  readonly outline: Buffer;
  readonly bearing: number;
}

/** What a document needs of a font besides its letters: how they are brought onto whole dots. */
const HINTING = ['cvt ', 'fpgm', 'prep'];
const DIRECTORY_HEADER = 12;
const DIRECTORY_RECORD = 16;
/**
 * This and the next four are byte offsets inside tables: three in head, then one in maxp and one
 * in hhea.
 */
const UNITS_PER_EM = 18;
const CHECKSUM_ADJUSTMENT = 8;
const LONG_PLACES = 50;
const GLYPH_COUNT = 4;
const METRIC_COUNT = 34;

/** Several files with different letters of one font, as one. */
export class TrueTypeParts {
  private constructor(
    private readonly tables: ReadonlyMap<string, Buffer>,
    private readonly glyphs: Map<number, Glyph>,
    /** The width of each letter; 0 for those that no part holds. */
    private readonly advances: number[],
    /** The largest numbers of points and the like that a letter has, for whoever reserves room for them. */
    private readonly limits: Buffer,
  ) {}

  /** Null when the file is none of these. */
  static of(file: Buffer): TrueTypeParts | null {
    const tables = tablesOf(file);
    const needed = ['head', 'hhea', 'hmtx', 'loca', 'glyf', 'maxp'];
    if (needed.some((tag) => !tables.has(tag))) return null;
    const { glyphs, advances } = readGlyphs(tables);
    // The limits are copied because add raises them in place, while the tables stay views of the
    // file's memory.
    return new TrueTypeParts(tables, glyphs, advances, Buffer.from(tables.get('maxp')!));
  }

  /**
   * Numbers of glyphs in the font, not character codes; letters with an empty outline are not
   * among them.
   */
  get letters(): Iterable<number> {
    return this.glyphs.keys();
  }

  /** Takes the letters of another part. False when that is of another font. */
  add(other: TrueTypeParts): boolean {
    const { tables, limits, glyphs, advances } = this;
    // A table that both parts lack counts as equal.
    const isSame = (tag: string) => (tables.get(tag) ?? EMPTY).equals(other.tables.get(tag) ?? EMPTY);
    const unitsOf = (font: TrueTypeParts) => font.tables.get('head')!.readUInt16BE(UNITS_PER_EM);
    if (!HINTING.every(isSame) || unitsOf(this) !== unitsOf(other)) return false;
    // All comparisons come before the first change, so a refused part leaves this one as it was. A
    // letter that only the other part has is compared with itself and passes.
    for (const [number, { outline }] of other.glyphs)
      if (!(glyphs.get(number)?.outline ?? outline).equals(outline)) return false;
    for (const [number, glyph] of other.glyphs) glyphs.set(number, glyph);
    // Widths already known stay, and zeros are filled: [500, 0] with [0, 600, 700] becomes [500,
    // 600, 700].
    for (const [number, advance] of other.advances.entries()) advances[number] ||= advance;
    // Starts behind the version and the glyph count, which write sets by itself, and keeps the
    // larger of each pair of 16-bit values.
    for (let at = GLYPH_COUNT + 2; at + 1 < Math.min(limits.length, other.limits.length); at += 2)
      limits.writeUInt16BE(Math.max(limits.readUInt16BE(at), other.limits.readUInt16BE(at)), at);
    return true;
  }

  /**
   * Builds glyf, loca and hmtx anew from the letters held and copies the rest, so that the part
   * can take more letters and be written again.
   */
  write(): Buffer {
    const count = this.advances.length;
    // One place more than there are letters: an outline runs from its own place to the next one,
    // and the first place stays 0.
    const places = Buffer.alloc(4 * (count + 1));
    const metrics = Buffer.alloc(4 * count);
    const outlines: Buffer[] = [];
    let end = 0;
    for (let number = 0; number < count; number++) {
      const glyph = this.glyphs.get(number);
      if (glyph) {
        // Fills up to a multiple of four: 5 bytes get 3 more, 8 get none.
        const padding = Buffer.alloc(-glyph.outline.length & 3);
        outlines.push(glyph.outline, padding);
        end += glyph.outline.length + padding.length;
        metrics.writeInt16BE(glyph.bearing, 4 * number + 2);
      }
      metrics.writeUInt16BE(this.advances[number]!, 4 * number);
      // Also written for letters that are not held. Their place equals the one before, which marks
      // them as empty and keeps the numbers of all others.
      places.writeUInt32BE(end, 4 * (number + 1));
    }
    const copyOf = (tag: string) => Buffer.from(this.tables.get(tag)!);
    const [head, hhea, maxp] = [copyOf('head'), copyOf('hhea'), Buffer.from(this.limits)];
    // Has to be zero while fileOf adds up the file; the real value is set there at the end.
    head.writeUInt32BE(0, CHECKSUM_ADJUSTMENT);
    head.writeInt16BE(1, LONG_PLACES);
    // Every letter gets a full record of width and bearing here, so no list of mere bearings
    // follows.
    hhea.writeUInt16BE(count, METRIC_COUNT);
    maxp.writeUInt16BE(count, GLYPH_COUNT);
    const hinting = HINTING.flatMap((tag) => {
      const table = this.tables.get(tag);
      return table ? [[tag, table] as const] : [];
    });
    return fileOf([
      ...hinting,
      ['glyf', Buffer.concat(outlines)],
      ['head', head],
      ['hhea', hhea],
      ['hmtx', metrics],
      ['loca', places],
      ['maxp', maxp],
    ]);
  }
}

const EMPTY = Buffer.alloc(0);

const tablesOf = (file: Buffer): Map<string, Buffer> => {
  const tables = new Map<string, Buffer>();
  for (let i = 0; i < file.readUInt16BE(4); i++) {
    const record = DIRECTORY_HEADER + DIRECTORY_RECORD * i;
    const start = file.readUInt32BE(record + 8);
    // A view, not a copy: writing to it would change the file that was passed in.
    const content = file.subarray(start, start + file.readUInt32BE(record + 12));
    tables.set(file.toString('latin1', record, record + 4), content);
  }
  return tables;
};

const readGlyphs = (tables: ReadonlyMap<string, Buffer>) => {
  const [head, hhea, hmtx, loca, glyf, maxp] = ['head', 'hhea', 'hmtx', 'loca', 'glyf', 'maxp'].map(
    (tag) => tables.get(tag)!,
  ) as [Buffer, Buffer, Buffer, Buffer, Buffer, Buffer];
  const isLong = head.readInt16BE(LONG_PLACES) === 1;
  // The short form stores half the offset: 150 stands for byte 300.
  const placeOf = (number: number) =>
    isLong ? loca.readUInt32BE(4 * number) : 2 * loca.readUInt16BE(2 * number);
  const metricCount = hhea.readUInt16BE(METRIC_COUNT);
  const glyphs = new Map<number, Glyph>();
  const advances: number[] = [];
  for (let number = 0; number < maxp.readUInt16BE(GLYPH_COUNT); number++) {
    // Letters past the last full record share its width: with 3 records, letter 7 takes that of
    // record 2.
    advances.push(hmtx.readUInt16BE(4 * Math.min(number, metricCount - 1)));
    const outline = glyf.subarray(placeOf(number), placeOf(number + 1));
    if (outline.length === 0) continue;
    // Behind the full records come bearings of two bytes each: with 3 records, that of letter 5 is
    // at 4 * 3 + 2 * 2 = 16.
    const bearing =
      number < metricCount
        ? hmtx.readInt16BE(4 * number + 2)
        : hmtx.readInt16BE(4 * metricCount + 2 * (number - metricCount));
    // A copy: the rest of the file is not kept for it.
    glyphs.set(number, { outline: Buffer.from(outline), bearing });
  }
  return { glyphs, advances };
};

const fileOf = (tables: readonly (readonly [string, Buffer])[]): Buffer => {
  const header = Buffer.alloc(DIRECTORY_HEADER + DIRECTORY_RECORD * tables.length);
  // For the search fields of the header: 9 tables give power 3, a range of 128 and a remainder of
  // 16.
  const power = Math.floor(Math.log2(tables.length));
  header.writeUInt32BE(0x00010000, 0);
  header.writeUInt16BE(tables.length, 4);
  header.writeUInt16BE(16 * 2 ** power, 6);
  header.writeUInt16BE(power, 8);
  header.writeUInt16BE(16 * (tables.length - 2 ** power), 10);
  const parts = [header];
  let end = header.length;
  for (const [index, [tag, content]] of tables.entries()) {
    const record = DIRECTORY_HEADER + DIRECTORY_RECORD * index;
    // The padding lets the next table begin at a multiple of four and sumOf read whole words; the
    // directory still gets the unpadded length.
    const padded = Buffer.concat([content, Buffer.alloc(-content.length & 3)]);
    header.write(tag, record, 'latin1');
    header.writeUInt32BE(sumOf(padded), record + 4);
    header.writeUInt32BE(end, record + 8);
    header.writeUInt32BE(content.length, record + 12);
    parts.push(padded);
    end += padded.length;
  }
  const file = Buffer.concat(parts);
  const head = tables.findIndex(([tag]) => tag === 'head');
  const start = header.readUInt32BE(DIRECTORY_HEADER + DIRECTORY_RECORD * head + 8);
  // Makes the sum of the whole file 0xb1b0afba. The shift turns a negative difference into its
  // unsigned 32-bit value.
  file.writeUInt32BE((0xb1b0afba - sumOf(file)) >>> 0, start + CHECKSUM_ADJUSTMENT);
  return file;
};

/**
 * Adds up 32-bit words and drops the overflow: 0xffffffff and 2 give 1. The length must be a
 * multiple of four, or the last read throws.
 */
const sumOf = (words: Buffer): number => {
  let sum = 0;
  for (let at = 0; at < words.length; at += 4) sum = (sum + words.readUInt32BE(at)) | 0;
  return sum >>> 0;
};
