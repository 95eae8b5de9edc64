import type { AppStateRecord, ImportRecord } from '../model/records';

type Rows = ImportRecord['data'];

const NUMERIC = /^\s*(\d{1,2})([/-])(\d{1,2})\2(\d{4}|\d{2})(?!\d)/;

/** Which number is the day in a column's dates; null where none of them tells. */
const dayPlaces = new WeakMap<Rows, Map<string, 1 | 3 | null>>();

/**
 * A date of the chosen data row, with its day first and with points, which every locale reads so. Lists come from other
 * countries: 13/4/2027 tells that 3/4/2027 in the same column is no 4th of March.
 */
export const dateInColumn = (
  text: string | null,
  variable: string,
  { dataImport: { data, selectedRow, dataSource } }: Pick<AppStateRecord, 'dataImport'>,
): string | null => {
  const found = text && NUMERIC.exec(text);
  const column = found && columnOf(text, variable, data[selectedRow]);
  if (!found || !column) return text;
  // The cells of a workbook are dates whatever they show, and tell it for certain.
  const place: 1 | 3 | null = dataSource?.config.dayPlaces?.[column] ?? dayPlaceOf(data, column);
  if (!place) return text;
  const year = found[4]!.length === 2 ? `20${found[4]}` : found[4];
  return [found[place], found[4 - place], year].join('.') + text.slice(found[0].length);
};

/** The column of a row that a variable's value comes from; null for one that was typed. */
export const columnOf = (text: string, variable: string, row: Rows[number] | undefined): string | null => {
  // Columns are named with the variable's kind, or without.
  const names = [variable, variable.slice(variable.indexOf(':') + 1)];
  const column = names.find((name) => row && Object.hasOwn(row, name));
  return column !== undefined && row![column] === text ? column : null;
};

const dayPlaceOf = (data: Rows, column: string): 1 | 3 | null => {
  const known = dayPlaces.get(data) ?? new Map<string, 1 | 3 | null>();
  dayPlaces.set(data, known);
  if (!known.has(column)) known.set(column, findDayPlace(data, column));
  return known.get(column)!;
};

const findDayPlace = (data: Rows, column: string): 1 | 3 | null => {
  const places = new Set<1 | 3>();
  for (const row of data) {
    const found = NUMERIC.exec(String(row[column] ?? ''));
    if (!found) continue;
    for (const place of [1, 3] as const) if (Number(found[place]) > 12) places.add(place);
  }
  const [place = null, other] = places;
  return other ? null : place;
};
