/*
 * Runs the naming functions on a table of inputs and compares each result exactly. A row holds the
 * function itself, the text and the expected name, and one shared body calls them all, so a new
 * case needs only a new row.
 */
import { expect, test } from 'vitest';
import {
  sanitizeVariableInput,
  strictVariableFromString,
  variablize,
  variablizeConstrainedKnownKinds,
} from './variableNames';

// Digits are refused twice: "1st Name" falls at its first character, while " 12" passes that check
// with its blank and becomes empty only at the end, as "12" holds nothing but digits.
test.each([
  [variablize, 'First Name', 'First_Name'],
  [variablize, 'Price (€)', 'Price'],
  [variablize, 'a=b?c', 'abc'],
  [variablize, 'line\nbreak', 'linebreak'],
  [variablize, ':NAME:', 'NAME'],
  [variablize, '1st Name', ''],
  [variablize, ' 12', ''],
  [variablize, 'ÄÖÜ', ''],
  [variablize, '--!--', ''],
  [sanitizeVariableInput, 'my name', 'MY_NAME'],
  [sanitizeVariableInput, 'my ', 'MY_'],
  [sanitizeVariableInput, 'date:x', 'DATEX'],
  [sanitizeVariableInput, 'x:LIST:q', 'XLISTQ'],
  [sanitizeVariableInput, '', ''],
  [variablizeConstrainedKnownKinds, 'DATE:Due', 'DATE:Due'],
  [variablizeConstrainedKnownKinds, 'Date:Due', 'Date_Due'],
  [variablizeConstrainedKnownKinds, 'foo:bar:baz', 'foo_bar_baz'],
  [strictVariableFromString, 'First Name', 'FIRST_NAME'],
  [strictVariableFromString, 'DATE:Due', 'DATE:DUE'],
  [strictVariableFromString, 'TV:$ROW', 'TV:$ROW'],
  [strictVariableFromString, '3D', null],
  [strictVariableFromString, '', null],
  [strictVariableFromString, 'TV:ROW', null],
])('%o of %j is %j', (name, text, expected) => {
  expect(name(text)).toBe(expected);
});
