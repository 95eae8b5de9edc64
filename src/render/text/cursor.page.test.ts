/*
 * Sets the same texts with TextBox and with the browser and expects both to agree, for scripts of
 * either direction and mixtures of them. Two tests draw both and compare the ink in each column of
 * pixels, on one line and on wrapped lines. The last one clicks at the same points in a textarea
 * and in a canvas and compares the offsets in the text.
 */
import { Canvas, StaticCanvas } from 'fabric';
import { expect, test } from 'vitest';
import './cursor';
import { TextBox } from './TextBox';

// What a browser does with the same text in a field that finds its direction itself.

const texts = [
  'Made in Norway, 12.5 kg (net).',
  'שלום עולם.',
  'מחיר: 12.50 ש"ח (כולל מע"מ).',
  'السعر: 12.50 (شامل) الآن.',
  'Made in ישראל, 12.5 kg.',
  'שלום Tavrel 4 (חדש) abc.',
  'العربية English عربي 123.',
  '(12) שָׁלוֹם!',
  'In שלום 123 עולם',
];
/**
 * Fabric counts the stroke's width into an object's box, so 0 keeps the letters at the left edge,
 * where the browser's begin.
 */
const font = { fontFamily: 'DejaVu Sans, sans-serif', fontSize: 20, strokeWidth: 0 };
const css = `font: 20px ${font.fontFamily}; white-space: pre; margin: 0; padding: 0; border: 0; text-align: left`;
const [width, height] = [400, 40];

/** How much ink stands in each column. */
const inkOf = (context: CanvasRenderingContext2D, high = height): number[] => {
  // Each pixel has four bytes, the last one its alpha. Byte 1603 belongs to pixel 400, which is
  // column 0 of the second row. Heights are lost in the sums, so only shifts to the side count.
  const { data } = context.getImageData(0, 0, width, high);
  const columns = new Array<number>(width).fill(0);
  for (let at = 3; at < data.length; at += 4) columns[((at - 3) / 4) % width]! += data[at]! / 255;
  return columns;
};

const inkOfSvg = async (svg: string, high = height): Promise<number[]> => {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  // Drawn before it is decoded, the picture could leave the canvas empty.
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width, height: high });
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0);
  return inkOf(context, high);
};

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);
/** Which part of the ink stands elsewhere. */
const differing = (a: readonly number[], b: readonly number[]): number =>
  sum(a.map((ink, at) => Math.abs(ink - b[at]!))) / sum(b);

test.each(texts)('%s is set as by a browser, on the canvas and as vectors', async (text) => {
  // The text goes into XML: a bare & or < in a new sample would make the picture fail to load.
  const escaped = text.replaceAll('"', '&quot;');
  const expected = await inkOfSvg(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><foreignObject width="${width}" height="${height}"><div xmlns="http://www.w3.org/1999/xhtml" dir="auto" style="${css}">${escaped}</div></foreignObject></svg>`,
  );
  expect(sum(expected)).toBeGreaterThan(200);
  const canvas = new StaticCanvas(document.createElement('canvas'), { width, height });
  const object = new TextBox(text, { ...font, width, left: 0, top: 0, fill: '#000' });
  canvas.add(object);
  canvas.renderAll();
  // Shifted ink counts twice, where it is missing and where it stands instead, so 0.1 lets about a
  // twentieth of it be elsewhere.
  expect(differing(inkOf(canvas.getContext()), expected)).toBeLessThan(0.1);
  expect(differing(await inkOfSvg(canvas.toSVG()), expected)).toBeLessThan(0.1);
  // The same with a marked word, which is drawn by itself.
  object.set({ styles: { 0: { 1: { fill: '#010101' }, 2: { fill: '#010101' } } } });
  // Ink is read from alpha alone, so the slightly lighter black leaves the expected columns valid.
  canvas.renderAll();
  expect(differing(inkOf(canvas.getContext()), expected)).toBeLessThan(0.1);
});

test.each([
  ['שלום עולם (12) abc של Tavrel 4 לחם, 12.50 ש"ח. Made in ישראל.', 'left'],
  ['السعر: 12.50 (شامل) الآن. Made in Norway (12) لنا.', 'right'],
])('%s is set as by a browser over several lines', async (text, textAlign) => {
  const escaped = text.replaceAll('"', '&quot;');
  // The later text-align wins over the one in css, and pre-wrap lets lines break at 130 pixels.
  const box = `${css.replace('pre;', 'pre-wrap;')}; text-align: ${textAlign}; width: 130px; line-height: 20px`;
  const expected = await inkOfSvg(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="200"><foreignObject width="${width}" height="200"><div xmlns="http://www.w3.org/1999/xhtml" dir="auto" style="${box}">${escaped}</div></foreignObject></svg>`,
    200,
  );
  const element = document.createElement('canvas');
  const canvas = new StaticCanvas(element, { width, height: 200 });
  const object = new TextBox(text, {
    ...font,
    width: 130,
    left: 0,
    top: 0,
    fill: '#000',
    textAlign: textAlign as 'left',
  });
  expect(object.textLines.length).toBeGreaterThan(2);
  canvas.add(object);
  canvas.renderAll();
  expect(differing(inkOf(canvas.getContext(), 200), expected)).toBeLessThan(0.1);
});

test('clicks land where a browser’s own text field puts them', () => {
  // The canvas, unlike the fixed field, would be moved by a margin, and the same clientX would
  // mean another place.
  document.body.style.margin = '0';
  const field = document.createElement('textarea');
  field.dir = 'auto';
  field.style.cssText = `${css}; position: fixed; left: 0; top: 0; width: ${width}px; height: ${height}px`;
  const element = document.createElement('canvas');
  let seed = 7;
  const random = () => {
    // A fixed seed repeats the same clicks in each run; it must not be 0, which would stay 0.
    seed = (seed * 16807) % 2147483647;
    return seed / 2147483647;
  };
  const wrong: unknown[] = [];
  for (let click = 0; click < 160; click++) {
    const text = texts[click % texts.length]!;
    const x = Math.floor(random() * 390);
    document.body.replaceChildren(field);
    field.value = text;
    const expected = document.caretPositionFromPoint(x, 12)!;
    expect(expected.offsetNode).toBe(field);
    // The browser's answer has to be read before this, as the canvas takes the field's place.
    document.body.replaceChildren(element);
    const canvas = new Canvas(element, { width, height });
    const object = new TextBox(text, { ...font, width, left: 0, top: 0 });
    canvas.add(object);
    const index = object.getSelectionStartFromPointer(
      new MouseEvent('mousedown', { clientX: x, clientY: 12 }),
    );
    // The index counts letters but the browser counts UTF-16 units, and a letter with vowel marks
    // has several.
    const offset = object._text.slice(0, index).join('').length;
    if (offset !== expected.offset) wrong.push([text, Math.round(x), offset, expected.offset]);
    void canvas.dispose();
  }
  // Mismatches are collected, so that a failure shows them all with text, x and both offsets.
  expect(wrong).toEqual([]);
});
