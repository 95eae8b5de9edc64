/** A block of cells that a spreadsheet shows as one. Its rows and its first column count from 0. */
export interface Merge {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
}

export interface SheetRow {
  readonly number: number;
  readonly isHidden: boolean;
  readonly fields: string[];
}

/** More than people merge: a hostile sheet must not keep the reader busy. */
const MOST_FILLED = 1_000_000;

/**
 * The rows that are not hidden, with what the spreadsheet shows beside each: a merged cell stands in its first row only,
 * and labels of the others would print without it.
 */
export const shownRows = (rows: readonly SheetRow[], merges: readonly Merge[]): string[][] => {
  spreadMergedCells(rows, merges);
  return rows.filter(({ isHidden }) => !isHidden).map(({ fields }) => fields);
};

const spreadMergedCells = (rows: readonly SheetRow[], merges: readonly Merge[]): void => {
  const tall = merges.filter(({ top, bottom }) => bottom > top).sort((a, b) => a.top - b.top);
  const open = new Map<number, { readonly bottom: number; readonly shown: string }>();
  let next = 0;
  let filled = 0;
  for (const { number, fields } of rows) {
    for (const [left, { bottom, shown }] of open) {
      if (number > bottom) open.delete(left);
      else if (++filled > MOST_FILLED) return;
      else {
        while (fields.length <= left) fields.push('');
        fields[left] ||= shown;
      }
    }
    for (; next < tall.length && tall[next]!.top <= number; next++) {
      const { top, bottom, left } = tall[next]!;
      const shown = fields[left];
      if (top === number && shown) open.set(left, { bottom, shown });
    }
  }
};
