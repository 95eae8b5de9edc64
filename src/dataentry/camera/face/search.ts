import type { Point, Rectangle, Size } from './geometry';
import { findFace } from './models';
import { cropPicture } from './pictures';

// The model sees a face that fills a sixth of what it is shown or more, and its points are exact from a quarter on. So
// it is shown ever smaller parts of the picture, and then the face by itself.

/** The points of the face in the picture, as fractions of its size; null without a face. */
export const searchFace = async (picture: HTMLCanvasElement): Promise<readonly Point[] | null> => {
  for (const part of partsOf(picture)) {
    const seen = await faceWithin(picture, part);
    const closer = seen && (await faceWithin(picture, aroundFace(seen, picture)));
    if (closer) return closer;
  }
  return null;
};

/** In pixels, enough for the model. */
const VIEW: Size = { width: 480, height: 480 };

const faceWithin = async (picture: HTMLCanvasElement, part: Rectangle): Promise<readonly Point[] | null> => {
  const points = await findFace(cropPicture(picture, part, VIEW));
  return (
    points?.map(({ x, y }) => ({
      x: (part.x + x * part.width) / picture.width,
      y: (part.y + y * part.height) / picture.height,
    })) ?? null
  );
};

const aroundFace = (points: readonly Point[], { width, height }: Size): Rectangle => {
  const xs = points.map(({ x }) => x * width);
  const ys = points.map(({ y }) => y * height);
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  return squareAround((left + right) / 2, (top + bottom) / 2, 2.4 * Math.max(right - left, bottom - top));
};

const squareAround = (x: number, y: number, side: number): Rectangle => ({
  x: x - side / 2,
  y: y - side / 2,
  width: side,
  height: side,
});

/** Squares: one around all of the picture, then smaller ones that cover it, from the middle outwards. */
const partsOf = ({ width, height }: Size): Rectangle[] => {
  const [long, short] = [Math.max(width, height), Math.min(width, height)];
  const fromMiddle = ([x, y]: readonly [number, number]) => Math.hypot(x - width / 2, y - height / 2);
  return [long, short, short / 1.5].flatMap((side) =>
    middles(width, side)
      .flatMap((x) => middles(height, side).map((y) => [x, y] as const))
      .sort((a, b) => fromMiddle(a) - fromMiddle(b))
      .map(([x, y]) => squareAround(x, y, side)),
  );
};

/** They overlap by more than a face that was too small until now. */
const middles = (length: number, side: number): number[] => {
  const steps = Math.max(0, Math.ceil((length - side) / (0.75 * side)));
  if (steps === 0) return [length / 2];
  return Array.from({ length: steps + 1 }, (_, step) => side / 2 + (step * (length - side)) / steps);
};
