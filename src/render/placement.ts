import { type FabricObject, Point } from 'fabric';

// Where objects lie. The canvas origin is the label's centre.

export const ALIGN_LEFT = 'ALIGN_LEFT';
export const ALIGN_CENTER = 'ALIGN_CENTER';
export const ALIGN_RIGHT = 'ALIGN_RIGHT';
export const ALIGN_TOP = 'ALIGN_TOP';
export const ALIGN_MIDDLE = 'ALIGN_MIDDLE';
export const ALIGN_BOTTOM = 'ALIGN_BOTTOM';

export interface Box {
  readonly width: number;
  readonly height: number;
}

/** The side that each alignment moves, and the part of the free room left before the object. */
const alignments: Readonly<Record<string, { side: 'left' | 'top'; share: number }>> = {
  [ALIGN_LEFT]: { side: 'left', share: 0 },
  [ALIGN_CENTER]: { side: 'left', share: 0.5 },
  [ALIGN_RIGHT]: { side: 'left', share: 1 },
  [ALIGN_TOP]: { side: 'top', share: 0 },
  [ALIGN_MIDDLE]: { side: 'top', share: 0.5 },
  [ALIGN_BOTTOM]: { side: 'top', share: 1 },
};

/** Aligns an object within a box around the origin of its coordinates. A turned one by what it covers. */
export const alignInBox = (object: FabricObject, alignment: string, box: Box): void => {
  const rule = alignments[alignment];
  if (!rule) {
    console.warn('unknown alignment', alignment);
    return;
  }
  const [axis, room] = rule.side === 'left' ? (['x', box.width] as const) : (['y', box.height] as const);
  const corners = Object.values(object.calcACoords()).map((corner) => corner[axis]);
  const begin = Math.min(...corners);
  const size = Math.max(...corners) - begin;
  const place = object[rule.side] - begin - room / 2 + (room - size) * rule.share;
  // What had put the old place on whole dots says nothing of the new one.
  object.set(rule.side === 'left' ? { left: place, offsetX: 0 } : { top: place, offsetY: 0 });
  object.setCoords();
};

/** The label's dot that is nearest to a point. Several selected objects lie in the coordinates of their frame. */
export const nearestDot = ({ group }: FabricObject, point: Point): Point => {
  const [, , , , x, y] = group?.calcTransformMatrix() ?? [1, 0, 0, 1, 0, 0];
  return new Point(Math.round(point.x + x) - x, Math.round(point.y + y) - y);
};

/** Sizes that are off a whole dot by less than this stay. */
const TOLERANCE = 0.001;

/** Puts an object on whole dots, in place and size. Lines keep both. */
export const normalizePlacement = (object: FabricObject): void => {
  if (object.type === 'line') return;
  const [width, height] = [object.width * object.scaleX, object.height * object.scaleY];
  const [wholeWidth, wholeHeight] = [Math.round(width), Math.round(height)];
  if (object.type === 'rect') {
    object.set({ width: wholeWidth, height: wholeHeight, scaleX: 1, scaleY: 1 });
  } else if (object.type === 'curved-text') {
    // Its letters keep their size, whatever its arc does.
  } else if (wholeWidth - width > TOLERANCE || wholeHeight - height > TOLERANCE) {
    object.set({ scaleX: wholeWidth / object.width, scaleY: wholeHeight / object.height });
  }
  const { x, y } = nearestDot(object, new Point(object.left, object.top));
  object.set({ left: x, top: y });
  object.setCoords();
};
