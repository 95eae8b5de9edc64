import type { Values } from '../lib/values';
import { parseRelaxedJson } from './relaxedJson';

export const UNREADABLE =
  "The variables can not be read. Texts stand in quotes, as in NAME:'Ann' or NAME:\"O'Brien\".";

/**
 * The values that a caller gives, for one label or a list of them; null when there are none. What can't be read
 * is a failure: the label would print with the values that the design was saved with.
 */
export const readVariables = (given: unknown): Values | readonly (Values | null)[] | null => {
  if (given === undefined || given === null || given === '') return null;
  const variables = typeof given === 'string' ? parseRelaxedJson(given.trim()) : given;
  for (const values of Array.isArray(variables) ? variables : [variables ?? false]) checkValues(values);
  return variables as Values;
};

/** Null keeps the design's own values, as it does for a single one. */
const checkValues = (values: unknown): void => {
  if (values === null) return;
  if (typeof values !== 'object' || Array.isArray(values)) throw new Error(UNREADABLE);
  for (const [name, value] of Object.entries(values))
    if (typeof value === 'object' && value !== null)
      throw new Error(`The value of ${name} is neither a text nor a number.`);
};
