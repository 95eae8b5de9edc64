/*
 * Checks what is said under a typed weight. Each case builds a state with a single variable,
 * computes its values as for printing, and expects the refusal, else the note, or null when there
 * is nothing to say.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, CanvasRecord, VariableRecord } from '../model/records';
import { defaultConfigForKind } from '../model/variableKinds';
import { noteOf, refusalOf } from './refusals';
import { multipassVariableValueMap } from './valueMap';

test.each([
  ['1.25 lbs', {}, '"1.25 lbs" is no clear weight. Please write 1.25 lb.'],
  ['12 OZ', {}, '"12 OZ" is no clear weight. Please write 12 oz.'],
  ['5 stone', {}, '"5 stone" is no clear weight.'],
  ['1.52 g', {}, '1.52 g is 0.00 lb'],
  ['1.52', { fromUnit: 'g', showUnit: false }, '1.52 g is 0.00'],
  ['1.52 g', { precision: 3 }, null],
  ['0 g', {}, null],
])('under the weight %j with %j stands %j', (value, changes, text) => {
  const config = { ...defaultConfigForKind('WEIGHT'), ...changes };
  const variable = VariableRecord({ name: 'NET', kind: 'WEIGHT', value, config });
  const present = CanvasRecord({ variables: [variable] });
  const state = AppStateRecord({ canvasRecord: { past: [], present, future: [], marker: present } });
  const values = multipassVariableValueMap(state);
  expect(refusalOf('WEIGHT:NET', state, values) ?? noteOf(variable, values)).toBe(text);
});
