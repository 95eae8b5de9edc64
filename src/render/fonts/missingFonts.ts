import { ELEMENT_TEXT } from '../../model/constants';
import type { CanvasObjectRecord, CanvasRecord, FontMapRecord } from '../../model/records';

/** Names of the fonts that texts of the design ask for and this computer doesn't have. */
export const missingFonts = ({ objects }: CanvasRecord, fonts: FontMapRecord): string[] => [
  ...new Set(objects.flatMap((object) => missingFontOf(object, fonts) ?? [])),
];

export const missingFontsNote = (names: readonly string[]): string =>
  `Missing here: ${names.join(', ')}. Another font takes its place.`;

/** The name of an object's font; null when it is here, or when the fonts aren't known yet. */
export const missingFontOf = (
  { type, config }: CanvasObjectRecord,
  { data, sorted }: FontMapRecord,
): string | null => {
  const id = config.fontId;
  const isMissing = type === ELEMENT_TEXT && typeof id === 'string' && id !== '' && !(id in data);
  return isMissing && sorted.length > 0 ? fontName(id) : null;
};

/** Readable ids begin with the name; the others are only numbers. */
const fontName = (id: string): string =>
  id.startsWith('tq-font-') ? 'an unnamed font' : id.split('-')[0]!.replace(/([a-z])([A-Z])/g, '$1 $2');

const SIGNS = /barcode|code ?(?:39|93|128)|\d ?of ?\d|ean ?(?:8|13)|upc ?a|dingbats|(?:web|wing)dings/i;

/** Whether a font of that name draws bars or signs, which another one shows as letters. */
export const drawsSigns = (name: string): boolean => SIGNS.test(name);
