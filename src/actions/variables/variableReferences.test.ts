/*
 * Checks that a new name or kind of a variable reaches what refers to it: object texts, settings
 * of other variables, printer settings, form fields and scripts. The tests hand a from and to pair
 * to one function for each of these places, and also cover look-alikes that must stay untouched.
 */
import { expect, test } from 'vitest';
import { PRINTER_COPIES } from '../../model/constants';
import { CanvasObjectRecord, LabelConfigRecord, UIStateRecord, VariableRecord } from '../../model/records';
import {
  inLabelConfig,
  inObject,
  inScript,
  inUI,
  inVariable,
  referringSettings,
  settingsForRename,
} from './variableReferences';

const renaming = { from: { name: 'N', kind: 'DATE' }, to: { name: 'M', kind: 'DATE' } };

// Any chain of kinds before the name survives a mere change of name. Longer names, lower case and
// text outside braces don't match.
test.each([
  ['{N} {DATE:N} {A:B:N}', '{M} {DATE:M} {A:B:M}'],
  ['{NX} {XN} {n} N', '{NX} {XN} {n} N'],
])('the references in %j become %j', (text, expected) => {
  const object = CanvasObjectRecord({ type: 'ELEMENT_TEXT', config: { text } });
  expect(inObject(object, settingsForRename(object), renaming).config.text).toBe(expected);
});

test('a new kind also reaches conditions and outlines, where nothing else may name the variable', () => {
  const circle = CanvasObjectRecord({
    type: 'ELEMENT_SHAPE_CIRCLE',
    config: { hideOnPrintKey: '{N}', strokeKey: '{N}' },
  });
  // When the kind changes, the whole reference is written anew, so even a bare {N} gains its kind.
  const toWeight = { from: { name: 'N', kind: null }, to: { name: 'N', kind: 'WEIGHT' } };
  expect(inObject(circle, referringSettings, toWeight).config).toEqual({
    hideOnPrintKey: '{WEIGHT:N}',
    strokeKey: '{WEIGHT:N}',
  });
});

test('a renamed variable keeps feeding others, the print quantities and the form', () => {
  // The prefix is literal text that happens to read N, not a setting that names a variable, so it
  // stays.
  const tare = VariableRecord({
    config: { WEIGHT_TARE: 'DATE:N', alias_input_1: 'DATE:X', format_text_prefix: 'N' },
  });
  expect(inVariable(tare, renaming).config).toEqual({
    WEIGHT_TARE: 'DATE:M',
    alias_input_1: 'DATE:X',
    format_text_prefix: 'N',
  });
  const label = LabelConfigRecord({ printerConfig: { [PRINTER_COPIES]: '{N}' } });
  expect(inLabelConfig(label, renaming).printerConfig[PRINTER_COPIES]).toBe('{M}');
  expect(inUI(UIStateRecord({ formPrintCopyVariable: 'N' }), renaming)).toMatchObject({
    formPrintCopyVariable: 'M',
  });
});

// A compound name such as DATE:M has a colon, which dot access can't take, so it moves into
// brackets, and an optional read keeps its ?. before them. Without a kind the dot form remains. A
// bare N or row.N isn't read from variables and is left alone.
test.each([
  ['variables.N + context.variables.NX', 'DATE', "variables['DATE:M'] + context.variables.NX"],
  ['variables?.N.length', 'DATE', "variables?.['DATE:M'].length"],
  ['variables?.N', null, 'variables?.M'],
  ['variables["N"] + variables[ `N` ] + N + row.N', null, 'variables["M"] + variables[ `M` ] + N + row.N'],
])('the script %j reads the variable under its new name', (source, kind, expected) =>
  expect(inScript(source, { from: { name: 'N', kind: null }, to: { name: 'M', kind } })).toBe(expected),
);
