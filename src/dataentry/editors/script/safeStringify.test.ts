/*
 * Pins what safeStringify gives for an object met again, inside itself or merely beside itself,
 * and for values without JSON.
 */
import { expect, test } from 'vitest';
import { safeStringify } from './safeStringify';

const twice = { a: 1 };
const cyclic: Record<string, unknown> = {};
cyclic.self = cyclic;

test.each([
  [[twice, twice], '[{"a":1},"[Circular]"]'],
  [cyclic, '{"self":"[Circular]"}'],
  [{ n: 1n }, '[Unserializable]'],
  [undefined, undefined],
])('%o is written as %s', (value, text) => expect(safeStringify(value)).toBe(text));
