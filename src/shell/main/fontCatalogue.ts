import { createHash } from 'node:crypto';
import { readdirSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { extensionOf } from '../../lib/paths';
import { FontKindBuiltIn } from '../../model/constants';
import { type FontDescription, type FontEntry, FontMapRecord } from '../../model/records';
import { scanSystemFonts } from './fontCatalogueScanner';
import { fontDiagnosticData, fontDiagnosticLog } from './fontDiagnosticLog';

// Designs store the ids made here: neither the names of the application's fonts nor the way in which an id is
// made of them may ever change.

const ID_NAMESPACE = Buffer.from('d1e1568d7edf48c48f811bed48c96211', 'hex');
const MAX_FONTS = 100_000;
const MAX_COLLECTION_MIB = 9.9;

/** Scans the fonts that come with the application and the system's into one catalogue. */
export const fontGlob = async (
  folder = join(import.meta.dirname, '..', 'fonts', 'google'),
): Promise<FontMapRecord> => {
  console.info('main fontGlob', patternOf(folder));
  const catalogue = await allFontsPromise(folder);
  console.info('Fonts.allFontsPromise');
  return catalogue;
};

export const allFontsPromise = async (folder: string): Promise<FontMapRecord> => {
  const bundled = fontFilesIn(folder).map(describeBundledFont);
  if (bundled.length === 0) throw new Error(`allFontsPromise no ttf fonts at glob:${patternOf(folder)}`);
  const system = await scanSystemFonts();
  const all = [...system, ...bundled];
  fontDiagnosticLog('scanner-summary', {
    bundledCount: bundled.length,
    familyCount: new Set(all.map((font) => font.family)).size,
    systemCount: system.length,
  });
  return fontMapForRawFonts(all);
};

const patternOf = (folder: string): string => join(folder, '*', '*.ttf');

/** One folder holds one family. */
const fontFilesIn = (folder: string): string[] => {
  const names = (path: string) => {
    try {
      return readdirSync(path);
    } catch {
      return [];
    }
  };
  return names(folder).flatMap((family) =>
    names(join(folder, family))
      .filter((name) => name.endsWith('.ttf'))
      .map((name) => join(folder, family, name)),
  );
};

/** The file's name says everything: all of the application's fonts count as one weight. */
export const describeBundledFont = (path: string): FontDescription => {
  const name = basename(path);
  const isVariable = name.includes('VariableFont');
  const postscriptName = name
    .replaceAll('-', ' ')
    .replace('.ttf', '')
    .replace('VariableFont_wght', '')
    .trim();
  const words = postscriptName.split(' ').filter(Boolean);
  const hasStyle = !isVariable && words.length > 1;
  return {
    path,
    postscriptName,
    family: capitalCase((hasStyle ? words.slice(0, -1) : words).join(' ')),
    style: hasStyle ? capitalCase(words.at(-1) ?? '') : 'Regular',
    weight: 100,
    width: 5,
    italic: false,
    monospace: false,
    kind: FontKindBuiltIn,
  };
};

/** "NotoSansSC" becomes "Noto Sans Sc". */
const capitalCase = (text: string): string =>
  text
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .replace(/([A-Z])([A-Z][a-z])/g, '$1 $2')
    .split(/[^A-Za-z0-9]+/)
    .filter(Boolean)
    .map((word) => word[0].toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');

/** The two ids under which a font is known. */
export const fontIdsForRawFont = (font: FontDescription): { v1: string; canonical: string } => {
  const { postscriptName, family, style, weight, width, italic, monospace } = font;
  const name = [postscriptName, family, style, weight, width, italic, monospace].join('');
  const flags = `${italic ? 'i' : ''}${monospace ? 'm' : ''}`;
  const names = [postscriptName, family + (style === 'Regular' ? '' : style), weight, width, flags];
  return { v1: `tq-font-${uuidOfName(name)}`, canonical: names.join('-').replace(/\s/g, '') };
};

/** UUID version 5 without its hyphens. */
const uuidOfName = (name: string): string => {
  const bytes = createHash('sha1').update(ID_NAMESPACE).update(name).digest().subarray(0, 16);
  bytes[6] = (bytes[6] & 0x0f) | 0x50;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  return bytes.toString('hex');
};

/** The catalogue of a list of fonts. The first font with an id keeps it. */
export const fontMapForRawFonts = (fonts: readonly FontDescription[]): FontMapRecord => {
  const data: Record<string, FontEntry> = {};
  const families = new Map<string, FontEntry[]>();
  let count = 0;
  for (const raw of fonts) {
    if (isLargeCollection(raw.path)) continue;
    const { v1, canonical } = fontIdsForRawFont(raw);
    const taken = [canonical, v1].find((id) => Object.hasOwn(data, id));
    if (taken) {
      console.info(`fontMapForRawFonts skipping duplicate uuid:${taken} for ${JSON.stringify(raw)}`);
      continue;
    }
    if (count++ >= MAX_FONTS) continue;
    const computedStyle = raw.italic ? 'italic' : 'normal';
    const name = `${raw.family} ${raw.style}`;
    data[canonical] = { uuid: canonical, v1, name, computedStyle, raw, canonical: null };
    data[v1] = { uuid: v1, v1, name: 'TBD', computedStyle, raw, canonical };
    const family = families.get(raw.family) ?? [];
    families.set(raw.family, family);
    family.push(data[canonical]);
  }
  const entries = [...families.values()].flat();
  return FontMapRecord({
    data,
    familyToID: Object.fromEntries(
      [...families].map(([name, family]) => [name, family.map(({ uuid }) => uuid)]),
    ),
    idToBoldID: Object.fromEntries(
      [...families.values()].flatMap((family) =>
        family.flatMap((entry) => {
          const bold = boldestSibling(entry, family);
          logBoldPartner(entry, bold, family);
          return [
            [entry.uuid, bold.uuid],
            [entry.v1, bold.uuid],
          ];
        }),
      ),
    ),
    sorted: entries.sort(byFamilyAndWeight).map(({ uuid }) => uuid),
  });
};

const isLargeCollection = (path: string): boolean => {
  if (extensionOf(path) !== '.ttc') return false;
  try {
    return statSync(path).size / 1048576 > MAX_COLLECTION_MIB;
  } catch (error) {
    console.info('fontMapForRawFonts error:', error);
    return false;
  }
};

const byFamilyAndWeight = (a: FontEntry, b: FontEntry): number => {
  if (a.raw.family === b.raw.family) return a.raw.weight - b.raw.weight;
  return a.raw.family < b.raw.family ? -1 : 1;
};

const logBoldPartner = (entry: FontEntry, bold: FontEntry, family: readonly FontEntry[]): void =>
  fontDiagnosticLog('bold-map', {
    source: fontDiagnosticData(entry),
    bold: fontDiagnosticData(bold),
    familySize: family.length,
    familyWeights: [...new Set(family.map(({ raw }) => raw.weight))].sort((a, b) => a - b),
  });

/** The font that draws this one's bold text: the heaviest of its family, width and slant. */
const boldestSibling = (font: FontEntry, family: readonly FontEntry[]): FontEntry =>
  family
    .filter(({ raw }) => raw.width === font.raw.width && raw.italic === font.raw.italic)
    .reduce((best, other) => (heavier(other.raw, best.raw) ? other : best));

const heavier = (a: FontDescription, b: FontDescription): boolean =>
  a.weight === b.weight ? weightWordRank(a) > weightWordRank(b) : a.weight > b.weight;

const wordRanks: Readonly<Record<string, number>> = {
  ultralight: -300,
  extralight: -200,
  light: -100,
  thin: -50,
  regular: 1,
  medium: 1,
  bolditalic: 10,
  heavy: 25,
  semibold: 50,
  demibold: 51,
  black: 75,
  bold: 100,
  extrabold: 200,
};

/** Tried in this order on words that the table lacks, such as "condensedbold". */
const partRanks: readonly (readonly [RegExp, number])[] = [
  [/extrabold/, 200],
  [/bold$/, 100],
  [/demibold/, 51],
  [/semibold/, 50],
  [/black/, 75],
  [/bold/, 100],
];

/** Tells fonts of equal weight apart by the last word of their name. */
const weightWordRank = ({ postscriptName }: FontDescription): number => {
  const word = postscriptName.replace('-', ' ').split(' ').at(-1)?.toLowerCase() ?? '';
  if (Object.hasOwn(wordRanks, word)) return wordRanks[word];
  return partRanks.find(([part]) => part.test(word))?.[1] ?? 0;
};
