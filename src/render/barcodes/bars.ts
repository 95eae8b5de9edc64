import type { FabricImage } from 'fabric';
import type { Values } from '../../lib/values';
import { boxOf, type Place, partOf } from '../places';

/** So many modules may be missing at each side of a square code. Some have nothing there that a scanner looks for. */
const spareModules = (bcid: string): number => (/aztec|pdf417/.test(bcid) ? 2 : 0.5);

interface Bars {
  readonly all: Place;
  /** The first and the last bar of a linear code, which is read along any line through both. Others are read whole. */
  readonly ends?: readonly Place[];
}

export const barsOf = (image: FabricImage, { bcid, maintainRatio, rotate, scale }: Values): Bars => {
  const box = boxOf(image);
  const isUpright = rotate === 'R' || rotate === 'L';
  if (!maintainRatio) {
    const { first, last, dot } = barsIn(image, isUpright, rotate === 'R' || rotate === 'I');
    const part = (from: number, to: number) =>
      isUpright ? partOf(box, [0, 1], [from, to]) : partOf(box, [from, to], [0, 1]);
    return { all: part(first, last), ends: [part(first, first + dot), part(last - dot, last)] };
  }
  const [across, down] = [box[1], box[3]].map((corner) => {
    const spare = (spareModules(bcid) * (Number(scale) || 1)) / Math.max(1, box[0].distanceFrom(corner));
    return [Math.min(0.5, spare), Math.max(0.5, 1 - spare)] as const;
  });
  return { all: partOf(box, across!, down!) };
};

/** The digits of a code stand below its bars, and wider apart than these. */
const ABOVE_DIGITS = 1 / 3;

/** Where the first bar begins and the last one ends, as fractions of the picture. */
const barsIn = (
  image: FabricImage,
  isUpright: boolean,
  isTurned: boolean,
): Readonly<Record<'first' | 'last' | 'dot', number>> => {
  const element = image.getElement() as HTMLCanvasElement;
  const { width, height } = element;
  const row = isTurned ? 1 - ABOVE_DIGITS : ABOVE_DIGITS;
  const [x, y] = isUpright ? [Math.floor(width * row), 0] : [0, Math.floor(height * row)];
  const length = isUpright ? height : width;
  const context = new OffscreenCanvas(isUpright ? 1 : width, isUpright ? height : 1).getContext('2d')!;
  context.drawImage(element, -x, -y);
  const { data } = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  const isBar = Array.from({ length }, (_, at) => data[at * 4 + 3]! > 127);
  const first = isBar.indexOf(true);
  const last = first < 0 ? length : isBar.lastIndexOf(true) + 1;
  return { first: Math.max(0, first) / length, last: last / length, dot: 1 / length };
};
