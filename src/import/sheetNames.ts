import type { ReadingOptions } from './readingOptions';

/** The chosen sheet was removed: another one in its place would print other labels. */
export class SheetGone extends Error {}

/**
 * People insert and move sheets: the chosen one is known by its name, or by its place when it was renamed. When there are
 * more or fewer than before, nobody knows which one it was.
 */
export const sheetIndex = (
  names: readonly string[],
  { importIndex = 0, indexNames: known = [] }: ReadingOptions,
): number => {
  const chosen = known[importIndex];
  if (chosen !== undefined && names.includes(chosen)) return names.indexOf(chosen);
  const index = Math.min(importIndex, names.length - 1);
  const isAnother = known.includes(names[index]!) || (names.length > 1 && names.length !== known.length);
  if (chosen !== undefined && isAnother)
    throw new SheetGone(
      `The workbook has no sheet "${chosen}" any more. Please choose the file again, and then its sheet.`,
    );
  return index;
};

/** The names of a workbook's sheets, as its source's settings hold them. A stranger's design may hold anything. */
export const normalizeSheetNames = (names: unknown): readonly string[] =>
  Array.isArray(names) ? names.filter((name) => typeof name === 'string') : [];
