/*
 * Checks the rules behind the settings panels as plain functions, without drawing a form: settings
 * or typed text go in, and a next value, a sentence or a set of changes comes out. Null stands for
 * input that yields no new value. The tests share no state; the labels that supply resolution and
 * unit are built inside the test that needs them.
 */
import { expect, test } from 'vitest';
import { LabelConfigRecord } from '../model/records';
import { HIDE_ON_PRINT_CONDITION_KEY, HIDE_ON_PRINT_CONDITION_LENGTH_PARAM } from '../render/hideOnPrint';
import { outlineSettings } from './colors/outlineSettings';
import { fields, type GeometryField, geometryText, typedGeometry } from './geometry/geometryTexts';
import { isPointSizeText, steppedPointSize } from './text/pointSizes';
import { conditionOf, isLengthText, sentencesOf } from './visibility/condition';

// Steps stop at the ends of the range, where the result is null, as it is for a text without a
// number. A size already below the range goes to 1.0 even when it is stepped down.
test.each([
  ['12.5', 1, '13.5'],
  ['1.0', -1, null],
  ['0.5', -1, '1.0'],
  ['999.5', 1, null],
  ['.', 1, null],
] as const)('The size "%s" stepped by %i is %s', (text, direction, stepped) =>
  expect(steppedPointSize(text, direction)).toBe(stepped),
);

// Unfinished texts have to pass, or a number couldn't be typed sign by sign: "12." comes before
// 12.5, and "12-" before a range.
test('Sizes, lengths and ranges are refused while they are typed', () => {
  expect(['', '12.', '.5', '1000', '12.25', '-1'].filter(isPointSizeText)).toEqual(['', '12.', '.5']);
  expect(['', '123', '2-8', '12-', '1234', '-1', 'a'].filter(isLengthText)).toEqual([
    '',
    '123',
    '2-8',
    '12-',
  ]);
});

test.each([
  [{}, 'Shown when {A} is set to any value or a keyword: true, on, yes, show.'],
  [{ hideOnPrintWhen: true }, 'Shown when {A} is empty or set to a keyword: false, off, no, show'],
  [
    { [HIDE_ON_PRINT_CONDITION_KEY]: 'HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN' },
    'Shown when {A} has a length less than 0 characters.',
  ],
  [
    {
      [HIDE_ON_PRINT_CONDITION_KEY]: 'HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC',
      [HIDE_ON_PRINT_CONDITION_LENGTH_PARAM]: '2-8',
    },
    'Shown when {A} has a length inside or matching the range of 2-8 characters.',
  ],
])('The condition %j in words', (settings, words) =>
  expect(sentencesOf(conditionOf({ hideOnPrintKey: '{A}', ...settings })).shown).toBe(words),
);

// The result holds just the settings to change. An outline in the fill's own INK_COLOR turns the
// fill to LABEL_COLOR, while the fill #FF0000 can stay and so is absent.
test.each([
  ['INK_COLOR', 'INK_COLOR', { fillKey: 'LABEL_COLOR', strokeKey: 'INK_COLOR', strokeWidth: 4 }],
  ['none', '{A}', { fillKey: 'INK_COLOR', strokeKey: 'none', strokeWidth: 0 }],
  ['LABEL_COLOR', '#FF0000', { strokeKey: 'LABEL_COLOR', strokeWidth: 4 }],
  ['#000000', 'INK_COLOR', { strokeKey: '#000000' }],
])('The outline %s around the fill %s', (strokeKey, fillKey, settings) =>
  expect(outlineSettings(strokeKey, { fillKey }, false)).toEqual(settings),
);

test('Places are shown and typed in the unit of the design', () => {
  // At 300 dots per inch, 150 dots are 0.5 inches, or 12.7 mm.
  const inches = LabelConfigRecord({ dpi: 300 });
  const millimetres = { ...inches, metric: true };
  expect([inches, millimetres].map((label) => geometryText(fields.x, 150, label))).toEqual([
    '0.500',
    '12.70',
  ]);
  // Plain rounding to one decimal would leave a sign here: "-0.0".
  expect(geometryText(fields.angle, -0.01, inches)).toBe('0.0');
  // Typed inches become dots, so 1.5 gives 450. A width of 0 is refused, but a place may be
  // negative.
  const typed = (text: string, field: GeometryField = fields.width) => typedGeometry(field, text, inches);
  expect([typed('1.5 in'), typed('0'), typed('abc'), typed('-1', fields.x)]).toEqual([450, null, null, -300]);
});
