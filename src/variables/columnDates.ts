import { dateOrder } from '../lib/dateOrder';
import type { AppStateRecord, ImportRecord } from '../model/records';
import { columnFact } from './columnFact';
import { valuesLocale } from './valuesLocale';

const NUMERIC = /^\s*(\d{1,2})([/-])(\d{1,2})\2(\d{4}|\d{2})(?!\d)/;

/** Which number is the day in a column's dates; null where none of them tells. */
const dayPlaceOf = columnFact((cells): 1 | 3 | null => {
  const places = new Set<1 | 3>();
  for (const cell of cells) {
    const found = NUMERIC.exec(cell) ?? [];
    for (const place of [1, 3] as const) if (Number(found[place]) > 12) places.add(place);
  }
  const [place = null, other] = places;
  return other ? null : place;
});

/**
 * A date of the chosen data row, with its day first and with points, which every locale reads so. Lists come from other
 * countries: 13/4/2027 tells that 3/4/2027 in the same column is no 4th of March.
 */
export const dateOfRow = (text: string | null, variable: string, state: AppStateRecord): string | null => {
  const { data, selectedRow, dataSource } = state.dataImport;
  const found = text && NUMERIC.exec(text);
  const column = found && columnOf(text, variable, data[selectedRow]);
  // "27/12/31" begins with its year where dates do.
  if (!column || (found[4]!.length === 2 && dateOrder(valuesLocale(state)).order === 'YMD')) return text;
  // The cells of a workbook are dates whatever they show, and tell it for certain.
  const place: 1 | 3 | null = dataSource?.config.dayPlaces?.[column] ?? dayPlaceOf(data, column);
  if (!place) return text;
  const year = found[4]!.length === 2 ? `20${found[4]}` : found[4];
  return [found[place], found[4 - place], year].join('.') + text.slice(found[0].length);
};

/** The column of a row that a variable's value comes from; null for one that was typed. */
export const columnOf = (
  text: string,
  variable: string,
  row: ImportRecord['data'][number] | undefined,
): string | null => {
  // Columns are named with the variable's kind, or without.
  const names = [variable, variable.slice(variable.indexOf(':') + 1)];
  const column = names.find((name) => row && Object.hasOwn(row, name));
  return column !== undefined && row![column] === text ? column : null;
};
