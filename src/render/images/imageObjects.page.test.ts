/*
 * Draws generated gradients on a real canvas and checks the scale and the pixels that come out,
 * both for a new picture and after its settings change. Each test gets a fresh canvas; `add` puts
 * one picture on it, `handleImageConfig` applies the record's whole config with a few values
 * replaced, and `pixels` renders and reads the result back.
 */
import { type FabricObject, StaticCanvas, util } from 'fabric';
import { beforeEach, expect, test } from 'vitest';
import { DitherKinds } from '../../model/constants';
import { AppStateRecord } from '../../model/records';
import '../fabricSetup';
import { handleImageConfig, newImage } from './imageObjects';

let canvas: StaticCanvas;

beforeEach(() => {
  canvas = new StaticCanvas(document.createElement('canvas'), { width: 400, height: 400 });
  // The origin moves to the middle, so a picture centred on it shows whole.
  canvas.viewportTransform = [1, 0, 0, 1, 200, 200];
});

/** A picture that runs from black to white. */
const gradient = (width: number, height: number): string => {
  const element = document.createElement('canvas');
  Object.assign(element, { width, height });
  const context = element.getContext('2d')!;
  const fill = context.createLinearGradient(0, 0, width, 0);
  fill.addColorStop(0, '#000');
  fill.addColorStop(1, '#fff');
  context.fillStyle = fill;
  context.fillRect(0, 0, width, height);
  return element.toDataURL();
};

const add = async (width: number, height: number, fullColor = true) =>
  (await newImage({ uuid: 'a', canvas, state: AppStateRecord() }, gradient(width, height), null, fullColor))!;

const pixels = (): Uint32Array => {
  canvas.renderAll();
  // One number per pixel, with alpha in the top byte and red in the lowest on little-endian
  // machines.
  return new Uint32Array(canvas.getContext().getImageData(0, 0, 400, 400).data.buffer);
};

// The default limit is 350: 350 / 1000 gives 0.35, and 100 x 50 would fit at 3.5 but is never
// enlarged. At 0.035 the last one would be thinner than a pixel.
test.each([
  [1000, 500, 0.35],
  [100, 50, 1],
  [10000, 1, 1],
])('a new picture of %i x %i gets the scale %f', async (width, height, scale) => {
  expect((await add(width, height)).image.scaleX).toBeCloseTo(scale);
});

test('scales keep whole pixels', async () => {
  const { image, record } = await add(101, 50);
  handleImageConfig(image, { ...record.config, scale: 0.5 });
  expect(image.getScaledWidth()).toBeCloseTo(51);
  // This parses to NaN, so the scale that the image already has stays.
  handleImageConfig(image, { ...record.config, scale: 'x' });
  expect(image.getScaledWidth()).toBeCloseTo(51);
});

test('a large photo keeps its size to the dot, and the proportions that the user gave it', async () => {
  const { image, record } = await add(4000, 3000);
  const config = { ...record.config, scale: 0.0745 };
  // As a design file holds it.
  image.scale(0.074);
  // The step of 0.0005 is under 0.001 but over 0.5 / 4000, so it is applied: 4000 * 0.0745 = 298.
  handleImageConfig(image, config);
  expect(image.getScaledWidth()).toBeCloseTo(298);
  image.set({ scaleX: 0.07 });
  // The sides differ by 0.0045, which is 18 dots of 4000, so the image counts as stretched and the
  // config's scale is ignored.
  handleImageConfig(image, config);
  expect(image.getScaledWidth()).toBeCloseTo(280);
});

test('a dithered picture consists of dots of the label, in its colour', async () => {
  const { image, record } = await add(1000, 500, false);
  for (const { id } of DitherKinds) {
    handleImageConfig(image, { ...record.config, kindId: id, fill: '#ff0000' });
    const found = new Set(pixels());
    // Only empty pixels and opaque red may occur; the id shows which kind failed.
    expect([id, found]).toEqual([id, new Set([0, 0xff0000ff])]);
  }
});

test('a picture is dithered at the size at which it prints, so greys stay grey', async () => {
  const { image, record } = await add(400, 400, false);
  handleImageConfig(image, { ...record.config, scale: 0.5, kindId: 'DITHER_KIND_ORDERED' });
  const dots = pixels().reduce((count, pixel) => count + (pixel ? 1 : 0), 0);
  expect(dots / (200 * 200)).toBeCloseTo(0.5, 1);
});

test('filters live on in the design', async () => {
  const { image, record } = await add(200, 100, false);
  // '#fff' is shorter than '#rrggbb' and gets no filter.
  handleImageConfig(image, {
    ...record.config,
    kindId: 'DITHER_KIND_ATKINSON',
    hiddenColors: '#ffffff,#fff',
  });
  const before = pixels();
  const [revived] = await util.enlivenObjects<FabricObject>([image.toObject()]);
  canvas.clear();
  canvas.add(revived!);
  expect(pixels()).toEqual(before);
});

test('white can be made transparent', async () => {
  const { image, record } = await add(300, 100);
  const opaque = () => pixels().reduce((count, pixel) => count + (pixel >>> 24 ? 1 : 0), 0);
  const all = opaque();
  handleImageConfig(image, { ...record.config, makeWhiteTransparent: true });
  expect(opaque()).toBeLessThan(all);
  // Only the nearly white columns at the right edge may vanish, fewer than 9 of 300.
  expect(opaque()).toBeGreaterThan(all * 0.97);
});
