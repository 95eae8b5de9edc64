import type { FabricObject } from 'fabric';

/** A part of the label in its dots, or of a canvas in pixels. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const EVERYWHERE: Area = {
  left: Number.NEGATIVE_INFINITY,
  top: Number.NEGATIVE_INFINITY,
  right: Number.POSITIVE_INFINITY,
  bottom: Number.POSITIVE_INFINITY,
};

/** Whether both map the label onto the same pixels. The browser keeps some digits fewer of a view than it was given. */
export const isSameView = (one: DOMMatrix, other: DOMMatrix): boolean =>
  (['a', 'd', 'e', 'f'] as const).every((part) => Math.abs(one[part] - other[part]) < 1e-4);

/** Where the object may show on the label. Letters and shadows are larger than the box that they belong to. */
export const reachOf = (object: FabricObject): Area => {
  const { width, height, strokeWidth, shadow } = object;
  const [a, b, c, d, x, y] = object.calcTransformMatrix();
  const lineHeight = height * Math.hypot(c, d);
  const { blur = 0, offsetX = 0, offsetY = 0 } = shadow ?? {};
  const ownScale = Math.max(1, Math.hypot(a, b), Math.hypot(c, d));
  const margin = strokeWidth + blur + Math.max(Math.abs(offsetX), Math.abs(offsetY));
  const beyond = lineHeight / 2 + margin * ownScale;
  const aside = (Math.abs(a) * width + Math.abs(c) * height) / 2 + beyond;
  const upright = (Math.abs(b) * width + Math.abs(d) * height) / 2 + beyond;
  return { left: x - aside, top: y - upright, right: x + aside, bottom: y + upright };
};

export const areaAround = (areas: readonly Area[]): Area => ({
  left: Math.min(...areas.map(({ left }) => left)),
  top: Math.min(...areas.map(({ top }) => top)),
  right: Math.max(...areas.map(({ right }) => right)),
  bottom: Math.max(...areas.map(({ bottom }) => bottom)),
});

/** A view that shows the area in the middle of a canvas, as large as it can. */
export const viewOf = ({ left, top, right, bottom }: Area, { width, height }: HTMLCanvasElement): DOMMatrix =>
  new DOMMatrix()
    .translate(width / 2, height / 2)
    .scale(Math.min(width / (right - left), height / (bottom - top)))
    .translate(-(left + right) / 2, -(top + bottom) / 2);

/** The whole pixels that the area of the label covers on a canvas. `view` maps one onto the other. */
export const pixelsOf = (area: Area, view: DOMMatrix, { width, height }: HTMLCanvasElement): Area => ({
  left: Math.max(0, Math.floor(area.left * view.a + view.e)),
  top: Math.max(0, Math.floor(area.top * view.d + view.f)),
  right: Math.min(width, Math.ceil(area.right * view.a + view.e)),
  bottom: Math.min(height, Math.ceil(area.bottom * view.d + view.f)),
});

/** Those that may show in a part of a canvas, which is in pixels. */
export const objectsIn = (
  part: Area,
  objects: readonly FabricObject[],
  view: DOMMatrix,
  reachFor = reachOf,
): FabricObject[] => {
  const [left, right] = [part.left, part.right].map((x) => (x - view.e) / view.a) as [number, number];
  const [top, bottom] = [part.top, part.bottom].map((y) => (y - view.f) / view.d) as [number, number];
  return objects.filter((object) => {
    const reach = reachFor(object);
    return reach.left < right && reach.right > left && reach.top < bottom && reach.bottom > top;
  });
};

/** Those that may show on the canvas. */
export const objectsInSight = (
  { width, height }: HTMLCanvasElement,
  objects: readonly FabricObject[],
  view: DOMMatrix,
): FabricObject[] => objectsIn({ left: 0, top: 0, right: width, bottom: height }, objects, view);
