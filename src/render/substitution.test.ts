import { expect, test } from 'vitest';
import { ELEMENT_BARCODE, ELEMENT_TEXT } from '../model/constants';
import { CanvasObjectRecord } from '../model/records';
import { substituteVariables } from './substitution';

test.each([
  [ELEMENT_TEXT, '<b>Milk</b>, 4.<^>50</^>, <b>'],
  // What somebody has typed himself may be part of an article number.
  [ELEMENT_BARCODE, 'Milk, 4.50, <b>'],
])('in a %s, allergens and prices read %j', (type, expected) => {
  const config = { text: '{STRESS:CONTAINS}, {FORMAT:PRICE}, {ARTICLE}' };
  const values = { 'STRESS:CONTAINS': '<b>Milk</b>', 'FORMAT:PRICE': '4.<^>50</^>', ARTICLE: '<b>' };
  expect(substituteVariables(CanvasObjectRecord({ type, config }), values, false)?.text).toBe(expected);
});

test.each([
  ['{NAME}', '{NAME}'],
  ['{A}{B}', '{B}'],
  ['{A} {B}', ' '],
  // Whoever makes a text bold, or writes an address, sees it before it has values.
  ['<b>{NAME}</b>', '<b>{NAME}</b>'],
  ['{NAME}\n{ZIP} {CITY}', '{NAME}\n{ZIP} {CITY}'],
  ['To {NAME}', 'To '],
])('without values, the text %j shows %j while it is designed', (text, expected) => {
  const record = CanvasObjectRecord({ type: ELEMENT_TEXT, config: { text } });
  expect(substituteVariables(record, {}, true)?.text).toBe(expected);
  expect(substituteVariables(record, {}, false)?.text).not.toContain('{');
});
