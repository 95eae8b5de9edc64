/*
 * Checks the rules by which an object stays off the label, the sentences that explain them, and
 * the look of a hidden object in the editor. Each row of the first test runs its texts through
 * calculateHidden under "Show when..." and again under "Hide when...", so one table covers both
 * directions. The last test passes one rectangle through successive calls of
 * adjustCanvasPropertiesForHideOnPrint; its steps build on each other and depend on their order.
 */
import { Canvas, Rect } from 'fabric';
import { expect, test, vi } from 'vitest';
import { CanvasObjectRecord } from '../model/records';
import { OBJECT_BORDER_COLOR_CONDITIONAL, OBJECT_BORDER_COLOR_HIDDEN } from './fabricSetup';
import {
  adjustCanvasPropertiesForHideOnPrint,
  HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC as BETWEEN,
  calculateHidden,
  HideOnPrintConditionKeyToHideShowDescriptions as descriptions,
  HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD as EXISTS,
  HIDE_ON_PRINT_CONDITION_IS_KEYWORD as IS_KEYWORD,
  HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN as LONGER,
  HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN as SHORTER,
} from './hideOnPrint';

/** The texts that show an object under "Show when...", and those that hide it. */
test.each<[string, string | undefined, string | undefined, readonly string[], readonly string[]]>([
  [
    EXISTS,
    undefined,
    undefined,
    ['yes', '0', ' x ', 'SHOW', 'Nie', 'なし'],
    ['', 'no', 'OFF', ' False ', 'hide', ' Hide '],
  ],
  [EXISTS, 'ab', undefined, ['cabd', 'show'], ['AB', 'true', 'hide']],
  [IS_KEYWORD, 'ab', undefined, ['ab'], ['abc', 'AB', 'show', '']],
  [IS_KEYWORD, undefined, undefined, [''], ['a']],
  [SHORTER, undefined, '3', ['', 'ab'], ['abc', 'show']],
  [SHORTER, undefined, undefined, [], ['', 'a']],
  [LONGER, undefined, undefined, ['a'], ['']],
  [LONGER, undefined, '', ['a'], ['']],
  [BETWEEN, undefined, '2-4', ['ab', 'abcd'], ['a', 'abcde']],
  [BETWEEN, undefined, '4-2', [], ['ab', 'abc', 'abcd']],
  [BETWEEN, undefined, '5', [], ['abcde']],
  [BETWEEN, undefined, '2-', [], ['ab']],
  ['UNKNOWN', undefined, undefined, [], ['ab']],
])('%s with keyword %s and length %s', (condition, keyword, length, shown, hidden) => {
  // An unknown condition and a range that isn't two numbers, such as "5" or "2-", are warned
  // about. "4-2" passes as a range but no length fits it.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The key must be set, or calculateHidden returns false before it looks at the condition. A
  // missing or empty length counts as 0: nothing is shorter than that, and "a" is longer.
  const config = {
    hideOnPrintKey: '{A}',
    hideOnPrintCondition: condition,
    HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM: keyword,
    HIDE_ON_PRINT_CONDITION_LENGTH_PARAM: length,
  };
  for (const text of shown) expect(calculateHidden(config, text), `"${text}"`).toBe(false);
  for (const text of hidden) expect(calculateHidden(config, text), `"${text}"`).toBe(true);
  // "Hide when..." turns all round but the two words that say what they mean.
  for (const text of [...shown, ...hidden]) {
    // Only the "exists" condition gives these two words a meaning of their own, even beside a
    // keyword. Elsewhere they are plain text: "show" has four characters, so it fails "shorter
    // than 3".
    const word = condition === EXISTS && /^\s*(show|hide)\s*$/i.test(text);
    const whenShown = calculateHidden(config, text);
    // "no" is hidden by the first row and shows here. An unknown condition is never met, so its
    // text hides under "Show when..." and shows under "Hide when...".
    expect(calculateHidden({ ...config, hideOnPrintWhen: true }, text), `"${text}"`).toBe(
      word ? whenShown : !whenShown,
    );
  }
});

test('without a condition nothing hides; without another text its own is tested', () => {
  expect(calculateHidden({ text: 'hide' })).toBe(false);
  // With a key but no condition, "exists" applies, and there the word "hide" decides by itself.
  expect(calculateHidden({ text: 'hide', hideOnPrintKey: '{A}' })).toBe(true);
});

test('conditions are told in words', () => {
  expect(descriptions(EXISTS, false)).toEqual([
    'is set to any value or a keyword: true, on, yes, show.',
    'is empty or set to a keyword: false, off, no, hide',
  ]);
  // The pair stays in the order show, hide. The sentences swap places, and the word at their end
  // follows the place, not the sentence.
  expect(descriptions(EXISTS, true)).toEqual([
    'is empty or set to a keyword: false, off, no, show',
    'is set to any value or a keyword: true, on, yes, hide.',
  ]);
  expect(descriptions(BETWEEN, true, undefined, '2-4')).toEqual([
    'has a length outside the range of 2-4 characters.',
    'has a length inside or matching the range of 2-4 characters.',
  ]);
});

test('hidden objects fade, or vanish until they are selected', () => {
  const canvas = new Canvas(document.createElement('canvas'));
  const box = new Rect({ width: 10, height: 10 });
  canvas.add(box);
  const record = CanvasObjectRecord({ type: 'ELEMENT_TEXT' });
  adjustCanvasPropertiesForHideOnPrint(box, true, record);
  expect([box.opacity, box.hasControls, box.lockMovementX, box.borderColor]).toEqual([
    0.5,
    false,
    true,
    OBJECT_BORDER_COLOR_HIDDEN,
  ]);
  // Setting this changes nothing yet: the opacity is worked out anew by the next adjusting call,
  // as it is after the selection below.
  box.hiddenUnlessSelected = true;
  adjustCanvasPropertiesForHideOnPrint(box, true, record);
  expect(box.opacity).toBe(0);
  canvas.setActiveObject(box);
  adjustCanvasPropertiesForHideOnPrint(box, true, record);
  expect(box.opacity).toBe(0.5);
  // The object is still marked as hidden unless selected, but that counts only while it is hidden.
  // A key in the settings gives the border its conditional colour, whether the object shows or
  // not.
  adjustCanvasPropertiesForHideOnPrint(box, false, { ...record, config: { hideOnPrintKey: '{A}' } });
  expect([box.opacity, box.lockMovementX, box.borderColor]).toEqual([
    1,
    false,
    OBJECT_BORDER_COLOR_CONDITIONAL,
  ]);
});
