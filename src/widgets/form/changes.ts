import { isEqual, type Values } from '../../lib/values';

/**
 * The keys whose values differ, with their new values; null when none does. Keys that are gone are left out.
 * Of a nested map only the entries that differ are given; a list is given whole.
 */
export const changes = (before: Values, now: Values): Values | null => {
  const differing = Object.keys(now).filter((key) => !isEqual(before[key], now[key]));
  if (differing.length === 0) return null;
  return Object.fromEntries(differing.map((key) => [key, changedPart(before[key], now[key])]));
};

const changedPart = (before: unknown, now: unknown): unknown =>
  isMap(before) && isMap(now) ? (changes(before, now) ?? now) : now;

const isMap = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
