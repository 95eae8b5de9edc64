import { ellipsisLength } from '../../lib/texts';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import type { ImportRecord, LabelConfigRecord } from '../../model/records';
import { sideBySide } from '../../render/text/readingOrder';
import { movedRows, type Table } from '../../variables/movedRows';
import { queueForRowString, rowStringForQueue } from '../../variables/rowQueue';
import { noteNewest, noteStanding } from '../document/notes';

// The row that the label shows, and those that were chosen to print, stay the same articles or patients when the list
// changes.

/** The index of the row that the label shows, in the table as it is from now on. */
export const shownRowNow = (before: ImportRecord, after: Table): number => {
  const { selectedRow, header } = before;
  const place = movedRows(before, after)[selectedRow] ?? -1;
  if (place !== -1) return place;
  // One that is gone leaves its place to the row that stands there.
  return header.join() === after.header.join() ? Math.min(selectedRow, after.data.length - 1) : 0;
};

export interface ChosenRows {
  /** The label's settings with the chosen rows where they are from now on. Numbers that somebody has typed stay. */
  readonly label: LabelConfigRecord;
  /** The earlier indexes of those that are gone. Without any left, the shown row prints. */
  readonly gone: readonly number[];
}

/** "ALL" and what somebody has typed mean the same in any list. */
export const isForAnyList = ({ printerConfig }: LabelConfigRecord): boolean => {
  const rows = printerConfig[PRINTER_ROWS];
  return Boolean(rows) && (rows === 'ALL' || rows !== printerConfig[PRINTER_ROWS_CHOSEN]);
};

export const chosenRowsNow = (label: LabelConfigRecord, before: Table, after: Table): ChosenRows => {
  const text = label.printerConfig[PRINTER_ROWS];
  if (!text || isForAnyList(label)) return { label, gone: [] };
  const places = movedRows(before, after);
  const chosen = [...queueForRowString(text, before)];
  const now = chosen.flatMap(([row, count]): [number, number][] =>
    places[row - 1] === -1 ? [] : [[places[row - 1]! + 1, count]],
  );
  const gone = chosen.flatMap(([row]) => (places[row - 1] === -1 ? [row - 1] : []));
  const next = rowStringForQueue(new Map(now), 0);
  if (next === text) return { label, gone };
  const printerConfig = { ...label.printerConfig, [PRINTER_ROWS]: next, [PRINTER_ROWS_CHOSEN]: next };
  return { label: { ...label, printerConfig }, gone };
};

const MOST_TOLD = 3;

/** What the note about them is about. */
const CHOSEN = 'chosen rows';

/** Whoever has chosen others doesn't miss them. */
export const forgetGoneRows = (): void => noteStanding(CHOSEN, '');

export const noteGoneRows = (before: Table, gone: readonly number[]): void => {
  if (gone.length === 0) return;
  const texts = gone.slice(0, MOST_TOLD).map((row) => `"${rowText(before, row)}"`);
  const more = gone.length - texts.length;
  const told = [...texts, ...(more > 0 ? [`${more} more`] : [])].join(', ');
  noteNewest(CHOSEN, `The data no longer has these chosen rows, so they don't print: ${told}.`);
};

const LONGEST_TEXT = 60;

/** What people call a row: its first cells. */
export const rowText = ({ header, data }: Table, index: number): string => {
  const texts = header.flatMap((name) => data[index]?.[name]?.trim() || []);
  return ellipsisLength(sideBySide(texts).replaceAll('\n', ' '), LONGEST_TEXT);
};
