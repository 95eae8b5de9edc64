import type { Values } from '../../../lib/values';
import { KV_DATA_KEY, KV_DATA_KEY_LC } from '../../../model/variableKinds';
import type { Pair } from './keyValueCsv';

// The rows of the grid: pairs, of which those without a key aren't stored, and a blank one at the end.

const BLANK: Pair = ['', ''];

export const isBlank = ([key, value]: Pair): boolean => key === '' && value === '';

export const ensureTrailingBlankRow = (rows: readonly Pair[]): readonly Pair[] => {
  const last = rows.at(-1);
  return last && isBlank(last) ? rows : [...rows, BLANK];
};

/** The settings that hold the pairs. A key that comes again keeps its first place and takes the later value. */
export const settingsOf = (rows: readonly Pair[]): Values => {
  const pairs = rows.filter(([key]) => key !== '');
  return {
    [KV_DATA_KEY]: new Map(pairs),
    [KV_DATA_KEY_LC]: new Map(pairs.map(([key, value]) => [key.toLowerCase(), value])),
  };
};

export const withCell = (
  rows: readonly Pair[],
  row: number,
  column: number,
  text: string,
): readonly Pair[] => {
  const [key, value] = rows[row] ?? BLANK;
  return rows.with(row, column === 0 ? [text, value] : [key, text]);
};

/**
 * The rows with a block of a spreadsheet put in at a cell; null when the text is no block. An empty line takes a row only
 * where one is: a price that is missing in a column of prices must not move the next ones up.
 */
export const withBlock = (
  rows: readonly Pair[],
  row: number,
  column: number,
  text: string,
): readonly Pair[] | null => {
  if (!/[\t\n]/.test(text)) return null;
  const lines = text.split('\n').map((line) => line.replace(/\r$/, ''));
  const last = lines.findLastIndex((line) => line !== '');
  const isOneColumn = !text.includes('\t');
  const result = [...rows];
  let at = row;
  for (const line of lines.slice(0, last + 1)) {
    const pair: [string, string] = [...(result[at] ?? BLANK)];
    if (line === '' && !(isOneColumn && pair[1 - column])) continue;
    for (const [along, cell] of line.split('\t').entries())
      if (column + along < pair.length) pair[column + along] = cell.trim();
    result[at] = pair;
    at++;
  }
  return result;
};
