/*
 * Pins down how references in braces are found in a text, filled in with values and described.
 * Finding yields one name for each match, and filling in uses that list up place by place, so the
 * repeats and the order of the names decide the result.
 */
import { expect, test } from 'vitest';
import {
  oneVariableFromString,
  replaceVariablesWithMatches,
  resolveVariableString,
  variableMetaForCompoundName,
  variableNamesFromString,
} from './references';

// {TV:ROW} fits both patterns and is listed twice; the $ in {TV:$ROW} leaves it to the system
// pattern, whose matches come last.
test.each([
  ['{NAME} {DATE:EXPIRES} {A1_B:C2} {A:}', ['NAME', 'DATE:EXPIRES', 'A1_B:C2', 'A:']],
  ['{name} {1A} {A:B:C} { A } {}', []],
  ['{TV:$ROW} of {N}, {N}', ['N', 'N', 'TV:$ROW']],
  ['{TV:ROW}', ['TV:ROW', 'TV:ROW']],
  [12, []],
  [null, []],
])('the references in %j', (text, names) => {
  expect(variableNamesFromString(text)).toEqual(names);
});

test('a field with one reference is told from a number and from several references', () => {
  expect(['{QTY}', '3', '{A}{B}', '{TV:ROW}'].map(oneVariableFromString)).toEqual(['QTY', null, null, null]);
});

// In the last case the first {A} becomes {B}, which the later name B turns into b; the final {A}
// has no names behind it and keeps {B}.
test.each([
  ['{A}-{A}', { A: 'x' }, 'x-x'],
  ['{A}{MISSING}.', { A: 'one\\ntwo' }, 'one\ntwo.'],
  ['{A}', { A: '$& $1' }, '$& $1'],
  ['{A}', { A: 0 }, '0'],
  ['{toString} {A}', { A: null }, '{toString} '],
  // A value that holds a reference is filled in by a later name, and takes nothing from that name's own place.
  ['{A}{B}', { A: '{B}', B: 'b' }, 'bb'],
  ['{A} {B}, {A}', { A: '{B}', B: 'b' }, 'b b, {B}'],
])('%j with %j prints %j', (text, values, printed) => {
  expect(resolveVariableString(text, values)).toBe(printed);
});

test('line breaks written as two characters stay when asked', () => {
  expect(replaceVariablesWithMatches('{A}', { A: 'a\\nb' }, ['A'], false)).toBe('a\\nb');
});

test('a compound name tells its kind only when the prefix is one', () => {
  // An unknown prefix gives no kind, yet the display name still drops it.
  expect(variableMetaForCompoundName('foo:BAR')).toEqual({
    compoundName: 'foo:BAR',
    displayName: 'BAR',
    kind: null,
    icon: null,
    defaultConfig: {},
    sampleData: 'ABC 123',
  });
  expect(variableMetaForCompoundName('TV:$ROW')).toMatchObject({
    displayName: '$ROW',
    kind: 'TV',
    icon: 'computer',
    sampleData: 'X',
  });
  expect(variableMetaForCompoundName('')).toBeNull();
});
