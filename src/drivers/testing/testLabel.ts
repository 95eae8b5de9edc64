import { PrintJobRecord } from '../../model/records';
import type { Paper } from './readers/printedLabel';

// A picture that shows every mistake a printer's language allows: it has a dot in each corner, looks different from
// each side, and holds two pixels that are ink for some printers only.

type Size = readonly [width: number, height: number];

/** How the picture lies on the paper. */
export interface Place {
  readonly paper: Size;
  /** Its upper left corner. */
  readonly at: readonly [x: number, y: number];
}

/** What a printer makes of the picture. */
export interface Print {
  /** Whether it prints all that isn't transparent, not all that has no red. */
  readonly opaque?: boolean;
  /** 2 for the second colour. */
  readonly ink?: number;
}

const BLACK = 0xff000000;
const PAPER = 0x00ffffff;
const TRANSPARENT_BLACK = 0x00000000;
const OPAQUE_RED = 0xff0000ff;

const pixelAt = (x: number, y: number, [width, height]: Size): number => {
  if (y === 70 && x === 20) return TRANSPARENT_BLACK;
  if (y === 70 && x === 22) return OPAQUE_RED;
  const isCorner = (x === 0 || x === width - 1) && (y === 0 || y === height - 1);
  return isCorner || (x * x + 3 * x * y + 5 * y) % 29 === 1 ? BLACK : PAPER;
};

export const testLabel = (size: Size, values: Partial<PrintJobRecord> = {}): PrintJobRecord => {
  const [imageWidth, imageHeight] = size;
  const pixels = Uint32Array.from({ length: imageWidth * imageHeight }, (_, at) =>
    pixelAt(at % imageWidth, Math.floor(at / imageWidth), size),
  );
  return PrintJobRecord({ image: new Uint8Array(pixels.buffer), imageWidth, imageHeight, ...values });
};

/** The dots that a printer got wrong, the first few of them. Dots beside the paper are no mistake. */
export const misprints = (
  printed: Paper,
  size: Size,
  { paper: [width, height], at: [left, top] }: Place,
  { opaque = false, ink = 1 }: Print = {},
): readonly string[] => {
  if (printed.width !== width || printed.height !== height)
    return [`${printed.width} x ${printed.height} dots of paper in place of ${width} x ${height}`];
  const inkAt = (x: number, y: number): number => {
    if (x < 0 || x >= size[0] || y < 0 || y >= size[1]) return 0;
    const pixel = pixelAt(x, y, size);
    return (opaque ? pixel >>> 24 !== 0 : (pixel & 0xff) === 0) ? ink : 0;
  };
  const mistakes: string[] = [];
  printed.dots.forEach((dot, at) => {
    const [x, y] = [(at % width) - left, Math.floor(at / width) - top];
    if (dot !== inkAt(x, y) && mistakes.length < 5) mistakes.push(`${dot} at ${x}, ${y} of the picture`);
  });
  return mistakes;
};
