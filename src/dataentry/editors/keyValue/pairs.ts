import { cellsOfBlock, isBlock } from '../../../datatable/table/blockPaste';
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
  const [key, value] = rows[row]!;
  return rows.with(row, column === 0 ? [text, value] : [key, text]);
};

/** The rows with a block of a spreadsheet put in at a cell; null when the text is no block. */
export const withBlock = (
  rows: readonly Pair[],
  row: number,
  column: number,
  text: string,
): readonly Pair[] | null => {
  if (!isBlock(text)) return null;
  const table = { header: ['key', 'value'], data: rows.map(([key, value]) => ({ key, value })) };
  const filled = [...rows];
  for (const cell of cellsOfBlock(text, { index: row, column }, table).cells) {
    const [key, value] = filled[cell.index] ?? BLANK;
    filled[cell.index] = cell.header === 'key' ? [cell.value, value] : [key, cell.value];
  }
  return filled;
};
