/*
 * Supplies blank pages as geometry in inches, and named page sizes that can be asked for in either
 * unit. The two are separate: the named sizes are looked up by key, converted and rounded, and
 * carry no margins or gaps.
 */
import { roundToPrecision } from '../../lib/numbers';
import { MM_IN_INCHES } from '../constants';
import type { SheetGeometry } from './geometry';

/**
 * The gaps are 0 and not null, so pages built from this are spaced rather than centred.
 */
const emptySheet = {
  scale: 1,
  marginTop: 0,
  marginRight: 0,
  marginBottom: 0,
  marginLeft: 0,
  colSpacing: 0,
  rowSpacing: 0,
};
export const DefaultSheetLetter: SheetGeometry = { ...emptySheet, width: 8.5, height: 11 };
/**
 * 210 by 297 mm in inches to three places, finer than the 8.27 by 11.69 that
 * `measureForDefaultSheet` returns.
 */
export const DefaultSheetA4: SheetGeometry = { ...emptySheet, width: 8.268, height: 11.693 };

export const DEFAULT_SHEET_LETTER = 'DEFAULT_SHEET_LETTER';
export const DEFAULT_SHEET_A4 = 'DEFAULT_SHEET_A4';
export const DEFAULT_SHEET_SHIPPING = 'DEFAULT_SHEET_SHIPPING';
export const DEFAULT_SHEET_SMALL_SQUARE = 'DEFAULT_SHEET_SMALL_SQUARE';

interface PageSize {
  readonly name: string;
  readonly width: number;
  readonly height: number;
  /** The unit in which the size is defined. */
  readonly metric: boolean;
}

/** The page sizes offered by name. */
const pageSizes: ReadonlyMap<string, PageSize> = new Map([
  [DEFAULT_SHEET_LETTER, { name: 'Letter', width: 8.5, height: 11, metric: false }],
  [DEFAULT_SHEET_A4, { name: 'A4', width: 210, height: 297, metric: true }],
  [DEFAULT_SHEET_SHIPPING, { name: 'Shipping 4x6', width: 4, height: 6, metric: false }],
  [DEFAULT_SHEET_SMALL_SQUARE, { name: 'Square 2x2', width: 2, height: 2, metric: false }],
]);

export const nameForDefaultSheet = (key: string): string => pageSizes.get(key)?.name ?? 'Unknown';

/** The page size in the asked unit; without lengths for an unknown key. */
export const measureForDefaultSheet = (
  key: string,
  metric: boolean,
): { width: number | null; height: number | null } => {
  const size = pageSizes.get(key);
  if (!size) return { width: null, height: null };
  // Converts only when the units differ: A4 asked in inches gives 210 / 25.4, rounded to 8.27, and
  // a width of 4 inches asked in millimetres gives 101.6.
  const factor = size.metric === metric ? 1 : metric ? MM_IN_INCHES : 1 / MM_IN_INCHES;
  const rounded = (length: number): number => roundToPrecision(length * factor, metric ? 1 : 2);
  return { width: rounded(size.width), height: rounded(size.height) };
};
