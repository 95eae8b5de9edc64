/*
 * Pins down which parts of a text are marked as stressed, for terms given one to a line, and how
 * the chosen styles are wrapped around a marked part. Most cases sit in one table that runs
 * through modes, case, accents and writing systems.
 */
import { expect, test } from 'vitest';
import { defaultConfigForKind, KIND_PREFIX_STRESS } from '../model/variableKinds';
import { valueForStress, wrapWithStressStyles } from './stress';

/**
 * For the term `milk`, `partial` also marks the start of `milky`, while `item` marks all of `whole
 * milk` between its commas.
 */
const partial = { stress_mode: 'partial' };
const item = { stress_mode: 'item' };

// Columns are terms, text, extra settings and expected output. With no mode set, `milk` leaves
// `milky` alone, yet `牛奶` is marked inside `全脂牛奶粉`, which has no spaces to part its words. Where
// two terms fit, the longer `soy milk` is marked as a whole. No terms leave the text unchanged,
// and a null text gives an empty one.
test.each([
  ['milk\nsoy milk', 'soy milk, milky tea', {}, '<b>soy milk</b>, milky tea'],
  ['milk\nsoy milk', 'soy milk, milky tea', partial, '<b>soy milk</b>, <b>milk</b>y tea'],
  ['Milk', 'flour,  whole milk, sugar', item, 'flour,  <b>whole milk</b>, sugar'],
  ['小麦', 'ご飯、ちくわ（小麦を含む）、海苔', item, 'ご飯、<b>ちくわ（小麦を含む）</b>、海苔'],
  ['MILK', 'Milk', { stress_case_sensitive: true }, 'Milk'],
  ['creme', 'Cre\u0300me bru\u0302le\u0301e', {}, '<b>Crème</b> brûlée'],
  ['creme', 'Crème', { stress_accent_sensitive: true }, 'Crème'],
  ['sữa', 'su\u031b\u0303a', { stress_accent_sensitive: true }, '<b>sữa</b>'],
  ['a+b (c)', 'aab, a+b (c)d', partial, 'aab, <b>a+b (c)</b>d'],
  ['milk', '🥛é milk', {}, '🥛é <b>milk</b>'],
  // Both words share their first letters, not their syllables.
  ['우유', '아이, 우유', partial, '아이, <b>우유</b>'],
  ['œufs', 'Œufs, lait', {}, '<b>Œufs</b>, lait'],
  ['łosoś', 'łosoś, łosośowy', {}, '<b>łosoś</b>, łosośowy'],
  ['wheat (gluten)', 'flour: wheat (gluten), milk', {}, 'flour: <b>wheat (gluten)</b>, milk'],
  ['γάλα', 'ΓΑΛΑ, γαλακτος', {}, '<b>ΓΑΛΑ</b>, γαλακτος'],
  ['молоко\nорехи', 'Молоко, орехи2, орехи', {}, '<b>Молоко</b>, орехи2, <b>орехи</b>'],
  ['حليب', 'حليب، سكر', {}, '<b>حليب</b>، سكر'],
  ['우유', '우유, 두우유', {}, '<b>우유</b>, 두우유'],
  ['牛奶', '全脂牛奶粉', {}, '全脂<b>牛奶</b>粉'],
  // Komatsuna begins almost like sesame.
  ['小麦\nごま', '小麦粉、こまつな、黒ごま', {}, '<b>小麦</b>粉、こまつな、黒<b>ごま</b>'],
  ['นม', 'มีนมผง', {}, 'มี<b>นม</b>ผง'],
  ['soja\nсоя', 'soja大豆, соя大豆', {}, '<b>soja</b>大豆, <b>соя</b>大豆'],
  ['fındık\nincir', 'ŞEKER, FINDIK, İNCİR', {}, 'ŞEKER, <b>FINDIK</b>, <b>İNCİR</b>'],
  ['Süßlupine', 'MEHL, SÜSSLUPINE', {}, 'MEHL, <b>SÜSSLUPINE</b>'],
  ['weizen', 'Weißweizen', {}, 'Weiß<b>weizen</b>'],
  ['', 'milk', {}, 'milk'],
  ['milk', null, {}, ''],
])('%j marks %j with %j as %j', (terms, text, config, marked) => {
  expect(valueForStress(text, { stress_terms: terms, ...config })).toBe(marked);
});

test('a new variable marks its sample', () => {
  const config = defaultConfigForKind(KIND_PREFIX_STRESS);
  // The sentence is typed out here, so the default terms must go on matching `text` and `stress`
  // in it.
  expect(valueForStress('This is the input text for the stress variable.', config)).toBe(
    'This is the input <b>text</b> for the <b>stress</b> variable.',
  );
});

test('styles lie inside one another, the custom texts outside', () => {
  const styles = { bold: true, italic: true, underline: true, prefix: '[', suffix: ']' };
  expect(wrapWithStressStyles('x', styles)).toBe('[<b><i><u>x</u></i></b>]');
});
