import {
  Color,
  FabricImage,
  type FabricObject,
  type FabricText,
  IText,
  Point,
  Rect,
  type TMat2D,
  util,
} from 'fabric';
import { ELEMENT_BARCODE } from '../model/constants';
import { CurvedText } from './text/CurvedText';
import { leftOfLine } from './text/rightToLeft';
import { TextBox } from './text/TextBox';

// Whether a text lies on what another object prints. Boxes tell little of that: texts have room around their letters, and
// frames and pictures are often empty where a text stands.

/** The corners of a part of the label, one after the other. */
type Corners = readonly Point[];

/** Of a line's height: the part that all letters fill. Ends of letters above and below it may touch something else. */
const LETTERS = { top: 0.25, bottom: 0.85 };
/** Of a letter's size: the room beside the first and the last one. */
const BESIDE = 0.1;

/** Where objects of a label stand: the lines of a text, the box of anything else. */
export type Places = ReadonlyMap<string, readonly Corners[]>;

export const placesOf = (objects: readonly FabricObject[]): Places =>
  new Map(objects.map((object) => [object.uuid, partsOf(object, true)]));

/** A text or barcode that lies on another object or under it, and what that is. */
export interface Covering {
  readonly object: FabricObject;
  readonly other: FabricObject;
}

/** `varies` tells the objects that differ from label to label: the others stand as somebody has placed them. */
export const coverings = (
  objects: readonly FabricObject[],
  designed: Places,
  varies: (object: FabricObject) => boolean,
): Covering[] => {
  // Worked out once: a label of a hundred texts has thousands of pairs.
  const all = objects.map((object) => ({ isVarying: varies(object), box: boxOf(object) }));
  return objects.flatMap((object, index) => {
    const rank = rankOf(object);
    if (rank === 0) return [];
    const parts = partsOf(object);
    const others = objects.filter((other, at) => {
      // Each pair once, asked of what tells more about its letters.
      const isAsked = rankOf(other) < rank || (rankOf(other) === rank && at > index);
      if (!isAsked || !(all[index]!.isVarying || all[at]!.isVarying)) return false;
      if (overlapping(parts, [all[at]!.box]).length === 0) return false;
      return !isPutOn(designed.get(object.uuid) ?? parts, other) && liesOn(parts, other, at > index);
    });
    return others.map((other) => ({ object, other }));
  });
};

const rankOf = (object: FabricObject): number => (isStraightText(object) ? 2 : isBarcode(object) ? 1 : 0);

/** Whether the two lay on each other already where they stood by `designed`. */
export const isDesigned = ({ object, other }: Covering, designed: Places): boolean => {
  const parts = designed.get(object.uuid) ?? partsOf(object);
  const places = designed.get(other.uuid);
  return places ? overlapping(parts, places).length > 0 : liesOn(parts, other, false);
};

/** Whether a white text, which stood on something dark by `designed`, has grown out of it to where nobody sees it. */
export const isLost = (text: FabricObject, objects: readonly FabricObject[], designed: Places): boolean => {
  const before = designed.get(text.uuid);
  if (!isStraightText(text) || !before || !isWhite(text.fill)) return false;
  const below = objects.slice(0, objects.indexOf(text));
  const isSeen = (end: Corners) => below.some((object) => hasInk(object, [end], false));
  return before.flatMap(endsOf).every(isSeen) && !linesOf(text).flatMap(endsOf).every(isSeen);
};

const isWhite = (fill: unknown): boolean =>
  typeof fill === 'string' &&
  new Color(fill).getSource().every((part) => part >= 1 && (part === 1 || part > 240));

/** The first and the last letter of a line. */
const endsOf = ([first, second, third, fourth]: Corners): readonly Corners[] => {
  const part = Math.min(1, first!.distanceFrom(fourth!) / first!.distanceFrom(second!));
  return [
    [first!, first!.lerp(second!, part), fourth!.lerp(third!, part), fourth!],
    [second!.lerp(first!, part), second!, third!, third!.lerp(fourth!, part)],
  ];
};

export const isBarcode = ({ imageKind }: FabricObject): boolean => imageKind === ELEMENT_BARCODE;

const partsOf = (object: FabricObject, withBlanks = false): readonly Corners[] =>
  isStraightText(object) ? linesOf(object, withBlanks) : [boxOf(object)];

/** Whether something was put on the object: on a picture or a filled shape, also where that shows nothing. */
const isPutOn = (lines: readonly Corners[], object: FabricObject): boolean => {
  const isGround =
    object instanceof FabricImage ? !isBarcode(object) : !(object instanceof IText) && Boolean(object.fill);
  return isGround && overlapping(lines, [boxOf(object)]).length > 0;
};

/** Where the lines of a text have their letters. `withBlanks`: those without any are where their letters may be. */
const linesOf = (text: FabricText, withBlanks = false): readonly Corners[] => {
  const matrix = text.calcTransformMatrix();
  // A box is as wide as its text may be. Without one, the text may begin or end there.
  const room = text instanceof TextBox ? text.width : text.fontSize * 2;
  let top = text._getTopOffset();
  return text._textLines.flatMap((letters, line) => {
    const above = top;
    top += text.getHeightOfLine(line);
    const width = text.getLineWidth(line);
    if (letters.join('').trim() && width > 0)
      return [lineAt(text, matrix, above, leftOfLine(text, line), width, line)];
    return withBlanks ? [lineAt(text, matrix, above, -room / 2, room, line)] : [];
  });
};

const lineAt = (
  text: FabricText,
  matrix: TMat2D,
  above: number,
  left: number,
  width: number,
  line: number,
): Corners => {
  const height = text.getHeightOfLine(line) / text.lineHeight / text._fontSizeMult;
  const beside = Math.min(height * BESIDE, width / 4);
  const [first, last] = [left + beside, left + width - beside];
  const [upper, lower] = [above + height * LETTERS.top, above + height * LETTERS.bottom];
  return [
    new Point(first, upper),
    new Point(last, upper),
    new Point(last, lower),
    new Point(first, lower),
  ].map((corner) => corner.transform(matrix));
};

/** Whether parts of the label lie on what an object prints. `isAbove`: its label-coloured parts hide them as well. */
const liesOn = (lines: readonly Corners[], object: FabricObject, isAbove: boolean): boolean => {
  const near = overlapping(lines, [boxOf(object)]).filter((line) => !isFramed(line, object));
  if (near.length === 0) return false;
  return isStraightText(object)
    ? overlapping(near, linesOf(object)).length > 0
    : hasInk(object, near, isAbove);
};

/** Those that lie on one of the others. */
const overlapping = (some: readonly Corners[], others: readonly Corners[]): readonly Corners[] =>
  some.filter((one) => others.some((other) => !isApart(one, other) && !isApart(other, one)));

const isStraightText = (object: FabricObject): object is IText =>
  object instanceof IText && !(object instanceof CurvedText);

const boxOf = (object: FabricObject): Corners => {
  const { tl, tr, br, bl } = object.calcACoords();
  return [tl, tr, br, bl];
};

/** Whether a line stands in an empty frame, as most texts on forms do. */
const isFramed = (line: Corners, frame: FabricObject): boolean => {
  if (!(frame instanceof Rect) || frame.fill) return false;
  const toFrame = util.invertTransform(frame.calcTransformMatrix());
  const { x: scaleX, y: scaleY } = frame.getObjectScaling();
  return line.every((corner) => {
    const { x, y } = corner.transform(toFrame);
    return (
      (frame.width / 2 - Math.abs(x)) * scaleX > frame.strokeWidth + (frame.rx ?? 0) * scaleX &&
      (frame.height / 2 - Math.abs(y)) * scaleY > frame.strokeWidth + (frame.ry ?? 0) * scaleY
    );
  });
};

/** Whether a side of the first lies between the two. */
const isApart = (one: Corners, other: Corners): boolean =>
  one.some((corner, index) => {
    const next = one[(index + 1) % one.length]!;
    const [x, y] = [next.y - corner.y, corner.x - next.x];
    const along = (points: Corners) => points.map((point) => point.x * x + point.y * y);
    const [own, others] = [along(one), along(other)];
    return Math.max(...own) <= Math.min(...others) || Math.max(...others) <= Math.min(...own);
  });

/** Fewer dots than this are the frayed edge of something. */
const SOME_DOTS = 4;
/** From here on, of 255, something is a tint that a text can be read on. */
const BRIGHT = 160;

/** In dots: so far beyond its box an object may be drawn. */
const FRAYED = 2;

const boundsOf = (corners: Corners) => {
  const [across, down] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  return {
    left: Math.min(...across),
    top: Math.min(...down),
    right: Math.max(...across),
    bottom: Math.max(...down),
  };
};

const hasInk = (object: FabricObject, parts: readonly Corners[], isAbove: boolean): boolean => {
  // No more than the object may fill: a large barcode has millions of dots, and a line below it a few.
  const [ofParts, ofObject] = [boundsOf(parts.flat()), boundsOf(boxOf(object))];
  const left = Math.max(ofParts.left, Math.floor(ofObject.left) - FRAYED);
  const top = Math.max(ofParts.top, Math.floor(ofObject.top) - FRAYED);
  const width = Math.ceil(Math.min(ofParts.right, ofObject.right + FRAYED) - left);
  const height = Math.ceil(Math.min(ofParts.bottom, ofObject.bottom + FRAYED) - top);
  if (width < 1 || height < 1) return false;
  // An element, as texts set its direction.
  const element = Object.assign(document.createElement('canvas'), { width, height });
  const context = element.getContext('2d', { willReadFrequently: true })!;
  context.translate(-left, -top);
  context.beginPath();
  for (const [first, ...others] of parts) {
    context.moveTo(first!.x, first!.y);
    for (const { x, y } of others) context.lineTo(x, y);
    context.closePath();
  }
  context.clip();
  object.render(context);
  const { data } = context.getImageData(0, 0, width, height);
  let dots = 0;
  for (let at = 0; at < data.length; at += 4) {
    const brightness = 0.3 * data[at]! + 0.59 * data[at + 1]! + 0.11 * data[at + 2]!;
    if (data[at + 3]! > 127 && (isAbove || brightness < BRIGHT)) dots++;
  }
  return dots >= SOME_DOTS;
};
