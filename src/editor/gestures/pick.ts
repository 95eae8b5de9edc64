import { ActiveSelection, type Canvas, type FabricObject, type Point, util } from 'fabric';
import { kindOnCanvas } from '../../render/kinds/kinds';

/** How far the pointer may be off something thin or small, in pixels of the screen. */
const REACH = 4;

/**
 * Has the canvas take what the user points at: the highest object that has something there. Only where none has, the
 * box around an object counts: a frame around the label doesn't keep the pointer from what stands in it.
 */
export const pickByLook = (canvas: Canvas): void => {
  canvas.setTargetFindTolerance(REACH);
  canvas.searchPossibleTargets = (objects, pointer) => {
    // Whatever lies under the pointer, the dragged object is meant.
    if (canvas._currentTransform?.actionPerformed) return { subTargets: [] };
    const near = objects.filter((object) => isNear(canvas, object, pointer));
    if (near.length < 2) return { target: near[0], container: near[0], subTargets: [] };
    const selected = canvas.getActiveObject();
    const target =
      near.findLast((object) => isDrawnAt(canvas, object, pointer)) ??
      near.find((object) => object === selected) ??
      near.at(-1);
    return { target, container: target, subTargets: [] };
  };
};

/**
 * A drag that begins on what is selected moves that, where it lies above what is seen there: a new frame lies on the
 * picture in the label's middle. A click still means what is seen, as does a drag beside the words of a text.
 */
export const dragSelected = (canvas: Canvas): void => {
  let seen: FabricObject | undefined;
  let pressed: unknown;
  const { findTarget } = canvas;
  canvas.findTarget = (event) => {
    const found = findTarget.call(canvas, event);
    if (event.type !== 'mousedown' || event === pressed) return found;
    pressed = event;
    const selected = canvas.getActiveObject();
    const isBelow = selected && found.target && selected.isInFrontOf(found.target);
    seen = undefined;
    if (!isBelow || event.shiftKey || ('button' in event && event.button > 0)) return found;
    if (!isDraggable(selected) || !isNear(canvas, selected, canvas.getScenePoint(event))) return found;
    seen = found.target;
    return { ...found, target: selected, container: selected };
  };
  canvas.on('mouse:up', ({ e, transform }) => {
    if (seen?.canvas === canvas && !transform?.actionPerformed) {
      canvas.setActiveObject(seen, e);
      canvas.requestRenderAll();
    }
    seen = undefined;
  });
};

const isDraggable = (object: FabricObject): boolean =>
  !(object instanceof ActiveSelection) &&
  object.selectable &&
  !object.lockMovementX &&
  !kindOnCanvas(object).isAt;

const isNear = (canvas: Canvas, object: FabricObject, pointer: Point): boolean => {
  if (!object.visible || !object.evented || object.opacity === 0) return false;
  const { x, y } = placeIn(object, pointer);
  const scale = object.getObjectScaling();
  const reach = REACH / canvas.getZoom() + object.strokeWidth / 2;
  return (
    (Math.abs(x) - object.width / 2) * Math.abs(scale.x) <= reach &&
    (Math.abs(y) - object.height / 2) * Math.abs(scale.y) <= reach
  );
};

const isDrawnAt = (canvas: Canvas, object: FabricObject, pointer: Point): boolean => {
  const { isAt } = kindOnCanvas(object);
  if (isAt) return isAt(object, placeIn(object, pointer), REACH / canvas.getZoom() / object.scaleX);
  const { x, y } = pointer.transform(canvas.viewportTransform);
  return !canvas.isTargetTransparent(object, x, y);
};

/** Around the object's middle, in its own units. */
const placeIn = (object: FabricObject, pointer: Point): Point =>
  pointer.transform(util.invertTransform(object.calcTransformMatrix()));
