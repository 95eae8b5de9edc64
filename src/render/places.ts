import { type FabricObject, type FabricText, IText, Point } from 'fabric';
import { CurvedText } from './text/CurvedText';
import { directionOfLine, leftOfLine } from './text/rightToLeft';
import { TextBox } from './text/TextBox';

// Where objects stand on the label. Boxes tell little of texts, which have room around their letters.

/** The corners of a part of the label, one after the other, from the top left one on. */
export type Place = readonly [Point, Point, Point, Point];

/** Of a letter's size: what is cut off or covered beyond these still leaves the letter to be read. */
const CORE = { top: 0.3, bottom: 0.75, beside: 0.25 };

export const isStraightText = (object: FabricObject): object is IText =>
  object instanceof IText && !(object instanceof CurvedText);

/** Each line of a text, as far as its letters need it to be read. Anything else is a box. */
export const placesOf = (object: FabricObject): readonly Place[] =>
  isStraightText(object) ? linesOf(object) : [boxOf(object)];

export const boxOf = (object: FabricObject): Place => {
  const { tl, tr, br, bl } = object.calcACoords();
  return [tl, tr, br, bl];
};

const linesOf = (text: FabricText): readonly Place[] => {
  let top = text._getTopOffset();
  return text._textLines.flatMap((letters, line) => {
    const above = top;
    top += text.getHeightOfLine(line);
    const width = text.getLineWidth(line);
    if (!letters.join('').trim() || width === 0) return [];
    const size = text.getHeightOfLine(line) / text.lineHeight / text._fontSizeMult;
    const placed = letters.map((letter, at) => ({ letter, width: text.__charBounds[line]![at]!.width }));
    const spare = [placed, placed.toReversed()].map((inwards) => spareWidth(inwards, size));
    const [before = 0, behind = 0] = directionOfLine(text, line) === 'rtl' ? spare.toReversed() : spare;
    const left = leftOfLine(text, line);
    return [
      placeIn(
        text,
        left + before,
        above + size * CORE.top,
        left + width - behind,
        above + size * CORE.bottom,
      ),
    ];
  });
};

/** How much of a line's end may be missing. Of an "l", a quarter of the letters' size would be all. */
const spareWidth = (
  inwards: readonly { readonly letter: string; readonly width: number }[],
  size: number,
): number => {
  const outer = inwards.findIndex(({ letter }) => letter.trim());
  const blank = inwards.slice(0, outer).reduce((sum, { width }) => sum + width, 0);
  return blank + Math.min(size * CORE.beside, inwards[outer]!.width / 2);
};

const placeIn = (object: FabricObject, left: number, top: number, right: number, bottom: number): Place => {
  const matrix = object.calcTransformMatrix();
  const corner = (x: number, y: number) => new Point(x, y).transform(matrix);
  return [corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom)];
};

const PART_BEFORE: Readonly<Record<string, number>> = { center: 0.5, right: 1, bottom: 1 };
const partBefore = (side: unknown): number => PART_BEFORE[String(side)] ?? 0;

/** Where the object stands whatever its value is: the letter, or the corner, from which it grows. */
export const anchorOf = (object: FabricObject): Place => {
  const { width, height, originX, originY } = object;
  const isText = isStraightText(object);
  const size = isText ? object.fontSize : Math.min(width, height) / 4;
  const across = partBefore(isText && object instanceof TextBox ? object.textAlign : originX);
  const left = (width - size) * across - width / 2;
  const top = (height - size) * partBefore(originY) - height / 2;
  return placeIn(object, left, top + size * CORE.top, left + size, top + size * CORE.bottom);
};

/** As much of the object as its stored form was large. */
export const placeInDesign = (
  object: FabricObject,
  stored: Readonly<Record<'width' | 'height', number>>,
): Place => {
  const { width, height, originX, originY } = object;
  const left = (width - stored.width) * partBefore(originX) - width / 2;
  const top = (height - stored.height) * partBefore(originY) - height / 2;
  return placeIn(object, left, top, left + stored.width, top + stored.height);
};

type Span = readonly [from: number, to: number];

/** A part of a place, told in fractions of its sides. */
export const partOf = (
  [first, second, third, fourth]: Place,
  [left, right]: Span,
  [top, bottom]: Span,
): Place => {
  const at = (x: number, y: number) => first.lerp(second, x).lerp(fourth.lerp(third, x), y);
  return [at(left, top), at(right, top), at(right, bottom), at(left, bottom)];
};

/** The first and the last letter of a line. */
export const endsOf = (line: Place): readonly Place[] => {
  const letter = Math.min(1, line[0].distanceFrom(line[3]) / line[0].distanceFrom(line[1]));
  return [partOf(line, [0, letter], [0, 1]), partOf(line, [1 - letter, 1], [0, 1])];
};

export const areTouching = (some: readonly Place[], others: readonly Place[]): boolean =>
  some.some((one) => others.some((other) => !isApart(one, other) && !isApart(other, one)));

/** Whether a side of the first lies between the two. */
const isApart = (one: Place, other: Place): boolean =>
  one.some((corner, index) => {
    const next = one[(index + 1) % one.length]!;
    const [x, y] = [next.y - corner.y, corner.x - next.x];
    const along = (points: Place) => points.map((point) => point.x * x + point.y * y);
    const [own, others] = [along(one), along(other)];
    return Math.max(...own) <= Math.min(...others) || Math.max(...others) <= Math.min(...own);
  });

/** What objects print at a place, as if that lay straight and nothing else stood on the label. */
export const drawnAt = ([first, second, , fourth]: Place, objects: readonly FabricObject[]): ImageData => {
  const [width, height] = [second, fourth].map((corner) =>
    Math.max(1, Math.round(first.distanceFrom(corner))),
  );
  const [across, down] = [
    second.subtract(first).scalarDivide(width!),
    fourth.subtract(first).scalarDivide(height!),
  ];
  // An element, as texts set its direction.
  const element = Object.assign(document.createElement('canvas'), { width, height });
  const context = element.getContext('2d', { willReadFrequently: true })!;
  context.transform(across.x, down.x, across.y, down.y, -dot(across, first), -dot(down, first));
  for (const object of objects) object.render(context);
  return context.getImageData(0, 0, width!, height!);
};

const dot = (one: Point, other: Point): number => one.x * other.x + one.y * other.y;
