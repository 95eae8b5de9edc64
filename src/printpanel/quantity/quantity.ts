import { westernDigits } from '../../lib/digits';
import { readCount } from '../../lib/readNumber';
import type { VariableRecord } from '../../model/records';
import { oneVariableFromString, referenceTo } from '../../model/references';

// How many labels to print: a whole number, or a reference to a variable that says so.

/**
 * The value that a typed text gives the field: a reference stays, a number is whole, anything else is empty. A number that
 * is no clear one stays, too: the print refuses it.
 */
export const normalizeQuantity = (text: string, locale: string): string | number => {
  if (oneVariableFromString(text) !== null) return text;
  const { value, refused } = readCount(text, locale);
  return refused === undefined ? value || '' : text;
};

/** More than one label is asked for, or it depends on the data. */
export const isQuantityActive = (value: unknown): boolean =>
  oneVariableFromString(value) !== null || westernDigits(String(value)).search(/[2-9]|1.*\d/) === 0;

/** What the field holds after it was told to take a number of its own. */
export const constantInPlaceOf = (value: unknown, variables: readonly VariableRecord[]): unknown => {
  if (variables.some((variable) => referenceTo(variable) === value)) return '';
  return value === '' || value === null || value === undefined ? 1 : value;
};

/** Copies that fill this many pages, the first of which has used places already. */
export const copiesForPages = (pages: number, perPage: number, skipped: number): number =>
  pages * perPage - skipped;
