import type { FabricObject } from 'fabric';

/** A part of the label in its dots, or of a canvas in pixels. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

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

/** The whole pixels that the area of the label covers on a canvas. `view` maps one onto the other. */
export const inPixels = (area: Area, view: DOMMatrix, { width, height }: HTMLCanvasElement): Area => ({
  left: Math.max(0, Math.floor(area.left * view.a + view.e)),
  top: Math.max(0, Math.floor(area.top * view.d + view.f)),
  right: Math.min(width, Math.ceil(area.right * view.a + view.e)),
  bottom: Math.min(height, Math.ceil(area.bottom * view.d + view.f)),
});

/** Those that may show in a part of a canvas, which is in pixels. */
export const objectsIn = (part: Area, objects: readonly FabricObject[], view: DOMMatrix): FabricObject[] => {
  const [left, right] = [part.left, part.right].map((x) => (x - view.e) / view.a) as [number, number];
  const [top, bottom] = [part.top, part.bottom].map((y) => (y - view.f) / view.d) as [number, number];
  return objects.filter((object) => {
    const reach = reachOf(object);
    return reach.left < right && reach.right > left && reach.top < bottom && reach.bottom > top;
  });
};
