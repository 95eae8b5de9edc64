import type { FabricObject } from 'fabric';

/** In pixels of a canvas. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Those that may show in the area. `view` maps them onto the canvas. */
export const objectsIn = (area: Area, objects: readonly FabricObject[], view: DOMMatrix): FabricObject[] => {
  const [left, right] = [area.left, area.right].map((x) => (x - view.e) / view.a) as [number, number];
  const [top, bottom] = [area.top, area.bottom].map((y) => (y - view.f) / view.d) as [number, number];
  return objects.filter((object) => {
    const box = object.getBoundingRect();
    const beyond = reachBeyondBox(object);
    return (
      box.left - beyond < right &&
      box.left + box.width + beyond > left &&
      box.top - beyond < bottom &&
      box.top + box.height + beyond > top
    );
  });
};

/** Those that may show on the canvas. */
export const objectsInSight = (
  { width, height }: HTMLCanvasElement,
  objects: readonly FabricObject[],
  view: DOMMatrix,
): FabricObject[] => objectsIn({ left: 0, top: 0, right: width, bottom: height }, objects, view);

/** Letters and shadows are larger than the boxes that they belong to. */
const reachBeyondBox = (object: FabricObject): number => {
  const { blur = 0, offsetX = 0, offsetY = 0 } = object.shadow ?? {};
  return object.getScaledHeight() / 2 + blur + Math.max(Math.abs(offsetX), Math.abs(offsetY));
};
