/*
 * Draws a single dot at the label's top left corner and checks where it turns up among the pixels
 * read back.
 */
import { Point, Rect, StaticCanvas } from 'fabric';
import { expect, test } from 'vitest';
import './fabricSetup';
import { getCanvasImageData } from './pixels';

test('a label is read to the same pixels in a view of any size', () => {
  const read = (width: number, height: number, options = {}) => {
    const canvas = new StaticCanvas(document.createElement('canvas'), { width, height });
    // Half of an odd size is no whole pixel: for 601 the pan rounds to -300, which puts the origin
    // on pixel 300.
    canvas.absolutePan(new Point(Math.round(-width / 2), Math.round(-height / 2)));
    canvas.add(new Rect({ left: -150, top: -50, width: 1, height: 1, strokeWidth: 0 }));
    canvas.renderAll();
    const { data, ...size } = getCanvasImageData(canvas, 300, 99.5, options)!;
    return {
      inked: new Uint32Array(data.buffer).findIndex((pixel) => pixel !== 0),
      length: data.length,
      ...size,
    };
  };
  const even = read(600, 400);
  expect(even).toMatchObject({ inked: 0, length: 300 * 100 * 4 });
  expect(read(601, 433)).toEqual(even);
  // Two full rows of 300 + 2 * 2 pixels and two columns come before the dot.
  expect(read(601, 433, { margin: 2 }).inked).toBe(2 * 304 + 2);
  expect(read(600, 400, { rotate180: true }).inked).toBe(300 * 100 - 1);
});
