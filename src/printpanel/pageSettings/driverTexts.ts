/*
 * Turns the raw keys and values of printer drivers, and label sizes, into display texts. Keys and
 * values are first looked up in fixed tables. A value that isn't there is tried against a few
 * patterns, and is split into capitalised words only if none of them fits. The way back doesn't
 * exist, so callers must keep the raw strings for the driver.
 */
import { roundToPrecision, toFixedText } from '../../lib/numbers';
import { CUPS_CUSTOM_PAPER_PREFIX } from '../../model/constants';

// Drivers name their options and values tersely; people read these texts.

const VENDOR_PREFIX_MAP: Readonly<Record<string, string>> = {
  InputSlot: 'Media Source',
  EPIJ_PSrc: 'Paper Source',
  EPIJ_Size: 'Paper Size',
  EPIJ_Medi: 'Media Coating',
  EPIJ_Ink_: 'Ink Type',
  EPIJ_Mode: 'Color Mode',
  EPIJ_APri: 'Print Priority',
  EPIJ_Manu: 'Manual Feed',
  EPIJ_Qual: 'Quality',
  EPIJ_Bi_D: 'Bidirectional',
  EPIJ_MdSv: 'Media Saving',
  EPIJ_CMat: 'Color Matching',
  EPIJ_UEpL: 'Use Epson Layout',
  EPIJ_ERGB: 'ERGB',
  EPIJ_ECAv: 'EC Available',
  EPIJ_Brit: 'Brightness',
  EPIJ_Cont: 'Contrast',
  EPIJ_Satu: 'Saturation',
  EPIJ_Cyan: 'Cyan',
  EPIJ_Mage: 'Magenta',
  EPIJ_Yell: 'Yellow',
  EPIJ_OSColMat: 'OS Color Matching',
  EPIJ_HdofClSp: 'Head of Color Space',
  EPIJ_OSCMProf: 'OS Color Profile',
  EPIJ_LbAc: 'Auto Cut',
  EPIJ_LbCI: 'Cut Interval',
  EPIJ_LbNt: 'Notification',
  EPIJ_LbPs: 'Pause',
  EPIJ_IPMa: 'IP Manual',
  EPIJ_IPrf: 'IP Profile',
  EPIJ_RBMa: 'RB Manual',
  EPIJ_RBCm: 'RB Command',
  EPIJ_DTMa: 'DT Manual',
  EPIJ_DTHP: 'DT HP',
  EPIJProfileSpec: 'Profile Specification',
  EPIJ_Bidi_Com: 'Bidirectional Communication',
  EPIJ_DfltMedi: 'Default Media',
  EPIJ_DfltACut: 'Default Auto Cut',
  EPIJ_DfltNtfc: 'Default Notification',
  EPIJ_DfltPaus: 'Default Pause',
};

/**
 * Grouped by option, because the same number means different things: 0 is 'No Saving' under
 * EPIJ_MdSv but 'After last page of collate' under EPIJ_LbAc. The numeric keys are strings at run
 * time, so a value '2003' finds its entry.
 */
const EPSON_VALUE_MAP: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  EPIJ_Medi: {
    1006: 'Plain Paper',
    1001: 'Matte Paper',
    1002: 'Synthetic',
    1007: 'Texture Paper',
    1008: 'Wristband',
    1003: 'Glossy Paper',
    1004: 'Glossy Film',
    1005: 'High Glossy Paper',
  },
  EPIJ_Qual: { 2001: 'Max Speed', 2002: 'Speed', 2003: 'Normal', 2004: 'Quality', 2005: 'High Quality' },
  EPIJ_LbAc: {
    0: 'After last page of collate',
    1: 'At specified label',
    2: 'After printing last label',
    3: 'No cut, stop at peel position',
    4: 'No cut, stop at cut position',
    5: 'No cut, stop at print end position',
  },
  EPIJ_MdSv: { 0: 'No Saving', 1: 'Eliminate Lower Margin', 2: 'Eliminate Lower and Upper Margin' },
};

export const formatOptionKey = (key: string): string =>
  own(VENDOR_PREFIX_MAP, key) ?? spacedWords(key.replace(/^EPIJ_/, ''));

/** `removeParentPrefix` leaves out the option's name where the value repeats it. */
export const formatOptionValue = (key: string, value: string, removeParentPrefix = false): string => {
  // Looks up the raw value, before any prefix is cut; an option without a table simply finds
  // nothing.
  const known = own(own(EPSON_VALUE_MAP, key) ?? {}, value);
  if (known !== undefined) return known;
  const text = removeParentPrefix ? withoutPrefix(key, value) : value;
  // Each pattern must fit the whole text, so at most one of the three rewrites it: '300x600dpi'
  // becomes '300×600 DPI' and passes the other two unchanged.
  const formatted = formatSpecialValues(formatDimension(formatDpi(text)));
  // An unchanged text means that no pattern fitted, and only then is it treated as words.
  return formatted === text ? spacedWords(text) : formatted;
};

/**
 * Keys come from the driver and may be anything. A plain lookup of 'toString' would return the
 * function that objects inherit.
 */
const own = <Value>(table: Readonly<Record<string, Value>>, key: string): Value | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/**
 * Cuts the option's name off the front of a value, word by word: InputSlot is Input, Slot, and
 * InputSlotManual is Input, Slot, Manual, which leaves 'Manual'.
 */
const withoutPrefix = (key: string, value: string): string => {
  const [prefix, words] = [key, value].map((text) => text.split(/(?!^)(?=[A-Z])/)) as [string[], string[]];
  // Whole words are compared, without regard to case. 'DuplexerOn' thus keeps its start under the
  // option Duplex, as 'Duplexer' is another word.
  const repeats = prefix.every((word, i) => word.toLowerCase() === words[i]?.toLowerCase());
  // The value must have more words than the name, or 'Duplex' under Duplex would become an empty
  // text.
  return key !== '' && words.length > prefix.length && repeats ? words.slice(prefix.length).join('') : value;
};

export const formatDpi = (text: string): string => {
  if (/^\d+dpi$/i.test(text)) return text.replace(/dpi$/i, ' DPI');
  return /^\d+x\d+dpi$/i.test(text) ? text.replace(/x/g, '×').replace(/dpi$/i, ' DPI') : text;
};

/**
 * Anything else, such as 'A4', comes back as it was, which `formatOptionValue` takes as "no
 * pattern fitted".
 */
export const formatDimension = (text: string): string =>
  text.replace(/^w(\d+)h(\d+)$/, '$1"×$2"').replace(/^(\d+)x(\d+)$/, '$1×$2');

/**
 * Needed because `capitalizeWords` leaves words in capitals alone and would keep 'AUTO'.
 */
export const formatSpecialValues = (text: string): string => (text === 'AUTO' ? 'Auto' : text);

export const insertSpacesBeforeCapitals = (text: string): string => text.replace(/([a-z])([A-Z])/g, '$1 $2');

/**
 * Words of two or more capitals count as abbreviations and stay, so 'RGB' is kept while 'rgb'
 * becomes 'Rgb'. Numbers equal their own upper case and stay as well.
 */
export const capitalizeWords = (text: string): string =>
  text
    .split(/[\s\-_]+/)
    .map((word) =>
      word.length > 1 && word === word.toUpperCase()
        ? word
        : word.slice(0, 1).toUpperCase() + word.slice(1).toLowerCase(),
    )
    .join(' ');

/**
 * The spaces have to go in first, since capitalising lowers the rest of a word: 'PageSize' would
 * end as 'Pagesize'.
 */
const spacedWords = (text: string): string => capitalizeWords(insertSpacesBeforeCapitals(text));

export const isCustomPaper = (value: string): boolean => value.startsWith(CUPS_CUSTOM_PAPER_PREFIX);

/**
 * Cuts by length without looking, so ask `isCustomPaper` first; any other value would lose its
 * first characters.
 */
export const customPaperDisplayName = (value: string): string => value.slice(CUPS_CUSTOM_PAPER_PREFIX.length);

/** The size of a label. */
export const formatDims = (width: number, height: number, metric: boolean): string => {
  // Millimetres get one decimal and inches two: 2.625 by 1 inches reads 2.63 × 1.00".
  const decimals = metric ? 1 : 2;
  const sides = [width, height].map((side) => toFixedText(roundToPrecision(side, decimals), decimals));
  return sides.join(' × ') + (metric ? ' mm' : '"');
};
