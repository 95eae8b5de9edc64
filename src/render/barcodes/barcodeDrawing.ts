import { drawingCanvas, type RenderOptions, render } from 'bwip-js/browser';
import type { RendererOptions } from './barcodeOptions';
import { enlargementOf, isHalfSize } from './halfSize';

/** From a corner up to the opposite one, which lies outside. */
type Box = readonly [left: number, top: number, right: number, bottom: number];

/** The library wants one, and nothing is drawn on it. */
let unused: OffscreenCanvas | undefined;

/**
 * Draws a barcode into plain memory, one of half size with half the dots or fewer. The renderer by itself sets one dot
 * after another; here bars and modules are filled in runs. `newPicture` gives transparent pixels.
 */
export const drawBarcode = (
  options: RendererOptions,
  newPicture = (width: number, height: number) => new ImageData(width, height),
): ImageData => {
  unused ??= new OffscreenCanvas(1, 1);
  const library = drawingCanvas(unused);
  let picture = new ImageData(1, 1);
  let fill: ReturnType<typeof filler>;
  let background: string | undefined;
  let outlines: [number, number][][] = [];
  const drawing = {
    ...library,
    setopts(given: RenderOptions) {
      library.setopts?.(given);
      background = given.backgroundcolor;
    },
    scale: isHalfSize(options) ? halvedFirst() : library.scale,
    image(width: number, height: number) {
      picture = newPicture(width, height);
      fill = filler(picture, options.rotate);
      if (background) new Uint32Array(picture.data.buffer).fill(dotOf(background));
      return { buffer: picture.data, ispng: false };
    },
    line: (x0: number, y0: number, x1: number, y1: number, width: number, color: string) =>
      fill([boxOfLine(x0, y0, x1, y1, Math.round(width) || 1)], color),
    polygon: (outline: [number, number][]) => void outlines.push(outline),
    fill(color: string) {
      fill(boxesInside(outlines), color);
      outlines = [];
    },
    end: () => picture,
  };
  const scale = options.scale / enlargementOf(options);
  return render({ ...options, scale, monochrome: false }, drawing) || picture;
};

/** The renderer scales once for all, and then by the two dots that it has for a square module. */
const halvedFirst = (): ((x: number, y: number) => [number, number]) => {
  let factor = 0.5;
  return (x, y) => {
    const scale: [number, number] = [x * factor, y * factor];
    factor = 1;
    return scale;
  };
};

/** Lines run along an axis; an odd width has its larger part on the left or below. */
const boxOfLine = (x0: number, y0: number, x1: number, y1: number, width: number): Box => {
  const [left, right] = [x0, x1].map(Math.trunc).sort((a, b) => a - b) as [number, number];
  const [top, bottom] = [y0, y1].map(Math.trunc).sort((a, b) => a - b) as [number, number];
  const half = Math.trunc(width / 2);
  return left === right
    ? [left - width + half, top, right + half, bottom + 1]
    : [left, top - half, right + 1, bottom + width - half];
};

/** What lies inside an odd number of outlines, whose sides all run along an axis. */
const boxesInside = (outlines: readonly (readonly [number, number][])[]): Box[] => {
  const sides = outlines.flatMap((outline) =>
    outline.flatMap(([x, y], index) => {
      const [previousX, previousY] = outline.at(index - 1)!;
      return x === previousX && y !== previousY
        ? [[x, Math.min(y, previousY), Math.max(y, previousY)] as const]
        : [];
    }),
  );
  const levels = [...new Set(sides.flatMap(([, top, bottom]) => [top, bottom]))].sort((a, b) => a - b);
  const rows = new Map(levels.map((level) => [level, [] as number[]]));
  const indexes = new Map(levels.map((level, index) => [level, index]));
  for (const [x, top, bottom] of sides)
    for (let index = indexes.get(top)!; levels[index]! < bottom; index++) rows.get(levels[index]!)!.push(x);
  return levels.flatMap((top, index) => {
    const crossings = rows.get(top)!.sort((a, b) => a - b);
    const boxes: Box[] = [];
    for (let at = 0; at < crossings.length; at += 2)
      boxes.push([crossings[at]!, top, crossings[at + 1]!, levels[index + 1]!]);
    return boxes;
  });
};

const turned = ([left, top, right, bottom]: Box, rotation: unknown, { width, height }: ImageData): Box => {
  if (rotation === 'R') return [width - bottom, left, width - top, right];
  if (rotation === 'I') return [width - right, height - bottom, width - left, height - top];
  if (rotation === 'L') return [top, height - right, bottom, height - left];
  return [left, top, right, bottom];
};

const filler = (picture: ImageData, rotation: unknown) => {
  const dots = new Uint32Array(picture.data.buffer);
  return (boxes: readonly Box[], color: string): void => {
    const dot = dotOf(color);
    for (const box of boxes) {
      const [left, top, right, bottom] = turned(box, rotation, picture);
      for (let row = top * picture.width; row < bottom * picture.width; row += picture.width)
        dots.fill(dot, row + left, row + right);
    }
  };
};

/** "RRGGBB" as it lies in memory. */
const dotOf = (color: string): number => {
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  return ((255 << 24) | (blue << 16) | (green << 8) | red) >>> 0;
};
