import { RESOURCE_TABLE } from '../../import/dataSource';
import { isRowStringForAnySheet, queueForRowString, rowStringForQueue } from '../../import/rowQueue';
import { ellipsisLength } from '../../lib/texts';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import type { AppStateRecord, ImportRecord, LabelConfigRecord } from '../../model/records';
import { sideBySide } from '../../render/text/readingOrder';
import { rowsNow, type Table } from '../../variables/rowIdentity';

// Whom the user means: the row that the label shows, and those that were chosen to print. They stay the same articles or
// patients when the list changes. Where one isn't found again, nothing prints until he has read it.

/** Rows that were meant and not found again. They are looked for anew in each later list. */
interface Lost {
  readonly table: Table;
  readonly rows: readonly number[];
}

/** `stands`: the record that the label shows in its place. */
let shown: (Lost & { readonly stands: object | undefined }) | null = null;
/** `text`: what is left of the choice. */
let chosen: (Lost & { readonly text: string; readonly before: string }) | null = null;

/** Numbers that were typed for an earlier order of the same list. */
let typed: { readonly table: Table; readonly text: string } | null = null;
/** Typed numbers of which the user has read that they mean other rows by now: it's the places that he means. */
let places: string | null = null;

/** The first row shows by itself, until somebody has chosen it. */
let picked: object | undefined;

/** The user has chosen this row: he knows it. */
export const noteChosenRow = ({ data }: Pick<ImportRecord, 'data'>, index: number): void => {
  picked = data[index];
  shown = null;
};

interface Change {
  readonly before: ImportRecord;
  readonly after: Table;
  /** The same list as before, read anew: not another one that the user has chosen. */
  readonly isSameList: boolean;
}

/** The index of the row that the label shows, in the table as it is from now on. */
export const shownRowNow = ({ before, after, isSameList }: Change): number => {
  const last = after.data.length - 1;
  const { selectedRow, data } = before;
  const hasSameColumns = after.header.join() === before.header.join();
  if (!(selectedRow in data)) return hasSameColumns ? Math.min(selectedRow, last) : 0;
  const meant = shown && shown.stands === data[selectedRow] ? shown : { table: before, rows: [selectedRow] };
  const isPicked = meant === shown || selectedRow > 0 || picked === data[0];
  // The order of the moment, which another program writes there.
  const isOnly = meant !== shown && data.length === 1 && after.data.length === 1;
  const now = rowsNow(meant.table, after)(meant.rows[0]!);
  if (now !== null || !isPicked || !isSameList || isOnly) {
    shown = null;
    const index = Math.min(now ?? (hasSameColumns ? selectedRow : 0), last);
    if (isPicked) picked = after.data[index];
    return index;
  }
  const index = Math.min(selectedRow, last);
  shown = { ...meant, stands: after.data[index] };
  return index;
};

/** The label's settings with the chosen rows where they are from now on. Numbers that somebody has typed stay. */
export const withChosenRows = (
  label: LabelConfigRecord,
  { before, after, isSameList }: Change,
): LabelConfigRecord => {
  const text = label.printerConfig[PRINTER_ROWS];
  const isTyped = Boolean(text) && text !== label.printerConfig[PRINTER_ROWS_CHOSEN];
  const isOwnTable = before.dataSource?.resource === RESOURCE_TABLE;
  if (text !== places) places = null;
  if (!isTyped || !isSameList || isOwnTable) typed = null;
  else if (typed?.text !== text) typed = { table: before, text };
  if (!text || isTyped || text === 'ALL') return label;
  const meant =
    chosen && chosen.text === text ? { table: chosen.table, text: chosen.before } : { table: before, text };
  const now = rowsNow(meant.table, after);
  const found = new Map<number, number>();
  const lost: number[] = [];
  for (const [row, count] of queueForRowString(meant.text, meant.table)) {
    const index = now(row - 1);
    if (index === null) lost.push(row - 1);
    else found.set(index + 1, count);
  }
  // No row prints for a choice of which nothing is left, and not the current one.
  const next = rowStringForQueue(found, 0) ?? (isSameList ? NO_ROW : null);
  chosen =
    lost.length > 0 && isSameList && !isOwnTable
      ? { table: meant.table, before: meant.text, rows: lost, text: next ?? NO_ROW }
      : null;
  if (next === text) return label;
  const printerConfig = { ...label.printerConfig, [PRINTER_ROWS]: next, [PRINTER_ROWS_CHOSEN]: next };
  return { ...label, printerConfig };
};

const NO_ROW = '0';

/** Why the row that the label shows must not print yet; null when it is the one that was meant. */
export const shownRowDoubt = ({ dataImport }: AppStateRecord): string | null => {
  const { data, selectedRow, header } = dataImport;
  if (!shown || shown.stands !== data[selectedRow]) return null;
  const stands = rowText({ header, data }, selectedRow);
  return `${missing(shown)} The label shows "${stands}" in its place. Please choose a row, or print again if this is the right one.`;
};

export const chosenRowsDoubt = ({ labelConfig }: AppStateRecord): string | null =>
  chosen && chosen.text === labelConfig.printerConfig[PRINTER_ROWS]
    ? `${missing(chosen)} Please look at the rows to print, and print again.`
    : null;

/** Why typed numbers must not print yet: somebody has sorted the list since, or put a row between. */
export const typedRowsDoubt = ({ labelConfig, dataImport }: AppStateRecord): string | null => {
  if (!typed || typed.text !== labelConfig.printerConfig[PRINTER_ROWS] || typed.text === places) return null;
  const { text, table } = typed;
  if (isRowStringForAnySheet(text)) return null;
  const counts = queueForRowString(text, table);
  const now = rowsNow(table, dataImport);
  // Rows that are gone tell nothing: a list of orders has others each day.
  const moved = [...counts].flatMap(([row, count]) => {
    const index = now(row - 1);
    return index === null || counts.get(index + 1) === count ? [] : [row - 1];
  });
  if (moved.length === 0) return null;
  return `The data has changed, and these numbers mean other rows now. They meant ${listed({ table, rows: moved })}. Please look at the rows to print, and print again.`;
};

/** He has read it: from now on these numbers mean what stands there. */
export const typedRowsWereRead = (): void => {
  places = typed?.text ?? null;
};

/** Whether row numbers, as somebody has typed them for the earlier table, mean other rows in the later one. */
export const meansOthers = (text: string, earlier: Table, later: Table): boolean => {
  if (earlier.data === later.data || isRowStringForAnySheet(text)) return false;
  const now = rowsNow(earlier, later);
  return [...queueForRowString(text, earlier).keys()].some((row) => now(row - 1) !== row - 1);
};

/** Keeps in mind what is meant now. What it gives brings that back. */
export const keepMeant = (): (() => void) => {
  const now = { shown, chosen, typed, picked };
  return () => {
    ({ shown, chosen, typed, picked } = now);
  };
};

/** He has read it: what he prints from now on is what he means. */
export const doubtWasRead = (): void => {
  picked = shown?.stands ?? picked;
  shown = null;
  chosen = null;
};

const missing = (lost: Lost): string =>
  `The data has changed and has no longer, or not as it was: ${listed(lost)}.`;

const listed = ({ table, rows }: Lost): string => {
  const texts = rows.slice(0, MOST_TOLD).map((row) => `"${rowText(table, row)}"`);
  const more = rows.length - texts.length;
  return [...texts, ...(more > 0 ? [`${more} more`] : [])].join(', ');
};

const MOST_TOLD = 3;
const LONGEST_TEXT = 60;

/** What people call a row: its first cells. */
export const rowText = ({ header, data }: Table, index: number): string => {
  const texts = header.flatMap((name) => data[index]?.[name]?.trim() || []);
  return ellipsisLength(sideBySide(texts).replaceAll('\n', ' '), LONGEST_TEXT);
};
