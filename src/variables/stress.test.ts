import { expect, test } from 'vitest';
import { defaultConfigForKind, KIND_PREFIX_STRESS } from '../model/variableKinds';
import { valueForStress, wrapWithStressStyles } from './stress';

const partial = { stress_mode: 'partial' };
const item = { stress_mode: 'item' };

test.each([
  ['milk\nsoy milk', 'soy milk, milky tea', {}, '<b>soy milk</b>, milky tea'],
  ['milk\nsoy milk', 'soy milk, milky tea', partial, '<b>soy milk</b>, <b>milk</b>y tea'],
  ['Milk', 'flour,  whole milk, sugar', item, 'flour,  <b>whole milk</b>, sugar'],
  ['MILK', 'Milk', { stress_case_sensitive: true }, 'Milk'],
  ['creme', 'Cre\u0300me bru\u0302le\u0301e', {}, '<b>Crème</b> brûlée'],
  ['creme', 'Crème', { stress_accent_sensitive: true }, 'Crème'],
  ['a+b (c)', 'aab, a+b (c)d', partial, 'aab, <b>a+b (c)</b>d'],
  ['milk', '🥛é milk', {}, '🥛é <b>milk</b>'],
  // Both words share their first letters, not their syllables.
  ['우유', '아이, 우유', partial, '아이, <b>우유</b>'],
  ['', 'milk', {}, 'milk'],
  ['milk', null, {}, ''],
])('%j marks %j with %j as %j', (terms, text, config, marked) => {
  expect(valueForStress(text, { stress_terms: terms, ...config })).toBe(marked);
});

test('a new variable marks its sample', () => {
  const config = defaultConfigForKind(KIND_PREFIX_STRESS);
  expect(valueForStress('This is the input text for the stress variable.', config)).toBe(
    'This is the input <b>text</b> for the <b>stress</b> variable.',
  );
});

test('styles lie inside one another, the custom texts outside', () => {
  const styles = { bold: true, italic: true, underline: true, prefix: '[', suffix: ']' };
  expect(wrapWithStressStyles('x', styles)).toBe('[<b><i><u>x</u></i></b>]');
});
