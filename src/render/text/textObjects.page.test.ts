/*
 * These tests check how text objects are fitted, wrapped, styled, saved and changed into another
 * kind. Most put a text with the id "a" on a fresh canvas with `add`, refresh it with `show` as a
 * record would, and read the results from the object itself. The window is set to 300 dpi before
 * each test, on which the expected point sizes depend.
 */
import { type IText, StaticCanvas, Textbox, util } from 'fabric';
import { beforeEach, expect, test } from 'vitest';
import type { Values } from '../../lib/values';
import { CanvasObjectRecord, FontMapRecord } from '../../model/records';
import { setWindowDpi } from '../../model/windowDpi';
import { CurvedText } from './CurvedText';
import { changeTextType } from './changeTextType';
import { indexOfPlace } from './cursor';
import { autoShrink } from './fit';
import { endAtEdge } from './labelEdge';
import { newText } from './newText';
import { calcFontSizeWithCanvasObject, changePtSize } from './pointSize';
import { showText } from './showText';
import { setStyledText } from './styledText';
import { TextBox } from './TextBox';

const fonts = FontMapRecord({ idToBoldID: { serif: 'serif-bold' } });
let canvas: StaticCanvas;

beforeEach(() => {
  setWindowDpi(300);
  canvas = new StaticCanvas(document.createElement('canvas'), { width: 1000, height: 600 });
});

/**
 * Changing the kind of a text puts another object in its place under the same id, so it has to be
 * looked up anew afterwards.
 */
const find = (): IText => canvas.getObjectByUUID('a') as unknown as IText;

const add = (text = 'text', options: Partial<IText> = {}): IText => {
  newText({ uuid: 'a', canvas, state: null }, 'serif', text, options);
  return find();
};

/**
 * Without a substitution the text comes from the config. The fonts are the same record each time,
 * so showing the same text and settings twice does nothing the second time unless the object's
 * text was changed in between.
 */
const show = (text: string, config: Values = {}): void =>
  showText(find(), CanvasObjectRecord({ id: 'a', config: { text, ...config } }), null, fonts);

test('12 points are 50 dots high at 300 dpi', () => {
  const text = add();
  // A point is 1/72 inch, so 12 points are 12 × 300 / 72 = 50 dots. With a font size of 40 this
  // takes a scale of 1.25.
  changePtSize('a', canvas, 12, 96 / 300);
  expect(text.scaleX).toBeCloseTo(1.25);
  expect(text.fontSize * text.scaleY).toBeCloseTo(50);
  expect(calcFontSizeWithCanvasObject(text)).toBe(12);
});

test('a fitted text shrinks until its longest line fills the box, and grows back', () => {
  // The box is 100 wide at a scale of 2, which makes 200 dots. The long line has to fit into these
  // by a smaller scale, not by breaking.
  const text = add('a', { autoFit: true, staticWidth: 100, scaleMax: 2, scaleX: 2, scaleY: 2, width: 100 });
  show('A long line of words\nshort');
  expect(text.textLines).toHaveLength(2);
  expect(text.getScaledWidth()).toBeCloseTo(200, 0);
  expect(text.scaleX).toBeLessThan(1);
  // Growing back ends at `scaleMax`, for a short text as for an empty one.
  show('A b');
  expect(text.scaleX).toBe(2);
  show('');
  expect(text.scaleX).toBe(2);
});

test('a fitted text has its width again after a longer one that was not fitted, as when a design is refreshed', () => {
  const text = add('a', { autoFit: true, staticWidth: 100, scaleMax: 2, scaleX: 2, scaleY: 2, width: 100 });
  show('A line of words');
  const { width } = text;
  // This sets the text without fitting it, so the long name can widen the box. It also makes the
  // object's text differ from what was last shown; otherwise the next `show` would return early.
  setStyledText(text, '{THE_NAME_OF_A_VARIABLE}', fonts);
  show('A line of words');
  expect(text.width).toBeCloseTo(width);
});

test('a wrapped text keeps its width after a row with a long word, and breaks words after hyphens', () => {
  const text = add('a', { staticWidth: 100, width: 100 });
  // A single word can't be broken here, so the box grows beyond the 100 it was given. The next
  // text is laid out from the asked width again.
  show('Incomprehensibilities');
  expect(text.width).toBeGreaterThan(200);
  show('one two six ten');
  expect(text.width).toBe(100);
  show('ABC-<u>DEF</u>-GHI');
  expect(text.textLines).toEqual(['ABC-', 'DEF-', 'GHI']);
  // The lines counted here are the wrapped ones. The source has a single line, and its underline
  // must be found on the second wrapped line only.
  expect([0, 1, 2].map((line) => text.getValueOfPropertyAt(line, 0, 'underline'))).toEqual([
    false,
    true,
    false,
  ]);
});

test('dragging the side of a fitted text scales it to the width of the drag', () => {
  const text = add('One line of text', { autoFit: true, scaleMax: 1 });
  text.set('width', 120);
  autoShrink(text);
  expect(text.getScaledWidth()).toBeCloseTo(120);
  expect(text.calcTextWidth() * text.scaleX).toBeCloseTo(120);
  // Divided by the scale, the width comes to 400 dots on the canvas. The text may grow only to
  // `scaleMax`, so the box stays wider than its line.
  text.set('width', 400 / text.scaleX);
  autoShrink(text);
  expect(text.scaleX).toBe(1);
  expect(text.getScaledWidth()).toBeCloseTo(400);
});

test('markup styles the characters it stands around, on every line', () => {
  const text = add();
  // The emoji with its skin tone counts as one character, so the b has index 2. Indexes start from
  // 0 again after the line break.
  show('a👍🏽<b>b</b>\n<2x>c</2x><sup>2</sup>');
  expect(text.text).toBe('a👍🏽b\nc2');
  expect(text.styles).toEqual({
    0: { 2: { fontWeight: 900, fontFamily: 'serif-bold' } },
    1: { 0: { fontSize: 80 }, 1: { fontSize: 20, deltaY: 40 * -0.35 * 0.9 } },
  });
  show('plain');
  expect(text.styles).toEqual({});
});

test('the quick measuring of plain texts gives what the canvas library gives', () => {
  const look = { width: 180, fontFamily: 'serif', charSpacing: 25, textAlign: 'justify' as const };
  const boundsOf = (text: Textbox) => {
    // Asking for a line's width is what measures its letters, so this has to come before the
    // bounds are read.
    text.textLines.forEach((_, line) => {
      text.getLineWidth(line);
    });
    return [text.textLines, text.width, text.height, text.__charBounds];
  };
  const words = 'AV To fi\nWörter 👍🏽 and 12 more';
  // The second one finds all widths measured.
  const [, quick] = [new TextBox(words, look), new TextBox(words, look)];
  expect(boundsOf(quick!)).toEqual(boundsOf(new Textbox(words, look)));
});

test('another kind of text takes over place, order, id and look', () => {
  const text = add('Some <b>text</b>', { fill: '#123456', left: 200, top: 100 });
  // With a second text above, index 0 shows that the new object took the old one's place in the
  // order instead of going on top.
  canvas.add(new TextBox('above'));
  show('Some <b>text</b>');
  const center = text.getCenterPoint();
  changeTextType('a', canvas, { multiline: false, curved: true });
  expect(find()).toBeInstanceOf(CurvedText);
  // From a curved text, these flags lead to a `TextBox`, although `curved` is still true.
  changeTextType('a', canvas, { multiline: true, curved: true });
  const back = find();
  expect(back).toBeInstanceOf(TextBox);
  expect(canvas.getObjects().indexOf(back)).toBe(0);
  expect(back.fill).toBe('#123456');
  expect(back.styles).toEqual(text.styles);
  expect(back.getCenterPoint().distanceFrom(center)).toBeLessThan(0.01);
});

test('a text has its size, lines and place again after it was of another kind', () => {
  const text = add('A text too long for its arc', { originX: 'left', originY: 'top', scaleX: 2, scaleY: 2 });
  const center = text.getCenterPoint();
  // Each change starts from the result of the one before, so a small shift or a lost size would
  // add up. A font size of 40 at scale 2 is 80 dots, or 80 × 72 / 300 = 19.2 points. The curved
  // text is left out of that check, as it may shrink to fit its arc.
  const kinds = [{ multiline: false }, { curved: true }, { curved: false }, { multiline: true }];
  for (const kind of kinds) {
    changeTextType('a', canvas, kind);
    if (!kind.curved) expect(calcFontSizeWithCanvasObject(find())).toBe(19.2);
    expect(find().textLines).toHaveLength(1);
    expect(find().getCenterPoint().distanceFrom(center)).toBeLessThan(0.01);
  }
});

test('a curved text too long for its arc shrinks, and the arc stays where it is', () => {
  const curved = new CurvedText('abc', { uuid: 'a', left: 500, top: 300 });
  canvas.add(curved);
  const place = () =>
    [curved.getScaledWidth(), curved.getScaledHeight(), curved.left, curved.top].map(Math.round);
  const before = place();
  // This is half a circle of radius 100, about 314 dots long. The shrunk text takes 98 percent of
  // it, about 308 dots.
  const arc = Math.PI * 100;
  show('a text that is far too long for such an arc');
  expect((curved.measureLine(0).width * curved.scaleX) / arc).toBeCloseTo(0.98);
  expect(place()).toEqual(before);
  // While the text is shrunk, this holds the scale to which it returns; once the text fits again,
  // it is null.
  expect(curved.scaleXTarget).toBe(1);

  show('abc');
  expect(curved.scaleX).toBe(1);
  expect(curved.scaleXTarget).toBeNull();
});

test('a curved text comes back from its saved form as it was', async () => {
  const curved = new CurvedText('a text that is far too long for such an arc', {
    arcWidth: 100,
    arcHeight: 50,
  });
  const revived = (await CurvedText.fromObject(curved.toObject())) as CurvedText;
  expect(revived.toObject()).toEqual(curved.toObject());
  // Working out the scale anew from the revived arc and text must lead to the saved one, not
  // shrink the text a second time.
  revived.rescale();
  expect(revived.scaleX).toBeCloseTo(curved.scaleX, 3);
});

test('A value of very many lines takes no time to speak of', { timeout: 5000 }, () => {
  // The last break is followed by an empty line, hence one line more than there are breaks. In
  // `_text` the breaks are entries of their own.
  const box = new TextBox('a\n'.repeat(200_000), { width: 100 });
  expect(box.textLines).toHaveLength(200_001);
  expect(box._text.slice(0, 3)).toEqual(['a', '\n', 'a']);
});

test("a value takes the width that its text was given, whatever its variable's name needs", async () => {
  const text = add('{A_VERY_LONG_NAME}', { width: 200 });
  expect(text.width).toBeGreaterThan(300);
  const [saved] = await util.enlivenObjects<TextBox>([text.toObject()]);
  // A saved form without `askedWidth` tells only how wide the box had become for the long name.
  // That width is then the one the value gets, while the other two go back to 200.
  const { askedWidth: _, ...earlier } = text.toObject() as Values;
  const [old] = await util.enlivenObjects<TextBox>([earlier]);
  const widths = [text, saved!, old!].map((one) => {
    showText(one, CanvasObjectRecord({ config: { text: 'Wheat flour, sugar, butter' } }), null, fonts);
    return one.width;
  });
  expect(widths).toEqual([200, 200, expect.closeTo(earlier.width)]);
});

test('Japanese, Chinese and Thai lines end at the edge of a new text, and old texts stay as wide as they were', () => {
  for (const words of ['原材料名：小麦粉、砂糖、卵、牛乳を含む。保存方法', 'เก็บในที่เย็นและแห้งห่างจากแสงแดด']) {
    canvas.clear();
    const text = add(words, { width: 200, staticWidth: 200 });
    show(words);
    expect(text.width).toBe(200);
    expect(text.textLines.length).toBeGreaterThan(2);
    expect(text.textLines.join('')).toBe(words);
    for (const line of text.textLines) expect(line).not.toMatch(/^[、。：]/);
    // Each place in the text is one on the label, and back.
    const starts = text._textLines.map((_, line) => indexOfPlace(text, { line, letter: 0 }));
    // The last line's start and length must add up to the whole text. Lines broken without a blank
    // between them have no letter to skip, so counting one for each break would go wrong here.
    expect(starts.at(-1)! + text._textLines.at(-1)!.length).toBe(text._text.length);

    // Made directly, without the options that `add` brings, the box keeps the words on one line
    // and grows with them.
    const old = new TextBox(words, { width: 200 });
    expect(old.textLines).toEqual([words]);
    expect(old.width).toBeGreaterThan(300);
  }
});

test('an old Japanese text keeps its one line as long as the label shows it', () => {
  const long = '原材料名：小麦粉、砂糖、卵、牛乳を含む。保存方法';
  const text = add(long, {
    left: -100,
    width: 200,
    cutsWords: false,
  } as Partial<IText>) as unknown as TextBox;
  show(long);
  const { width } = text;
  // The text begins at -100, so its right end lies 100 before this edge and nothing has to break.
  // An edge at 250 does cut into it, and the lines must then end there.
  endAtEdge(text, width);
  expect(text).toMatchObject({ width, textLines: [long] });
  endAtEdge(text, 250);
  expect(text.textLines.length).toBeGreaterThan(2);
  expect(text.left + text.width).toBeLessThanOrEqual(250);
  // The next row's value has nothing of that.
  const shorter = long.slice(0, -6);
  // Showing another text forgets the edge, so this one, still long, is on a single line again.
  show(shorter);
  expect(text.textLines).toEqual([shorter]);
});
