import { splitTypedCsv, writeCsv } from '../../../import/readers/csv';

/** A key and its value. */
export type Pair = readonly [key: string, value: string];

export const rowsToCsvString = (pairs: readonly Pair[]): string => writeCsv(pairs);

/** Reads a pair from each line. */
export const csvStringToRows = (text: string): Pair[] =>
  splitTypedCsv(text).map(([key = '', value = '']) => [key, value]);
