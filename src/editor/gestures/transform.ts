import {
  ActiveSelection,
  type Canvas,
  FabricImage,
  type FabricObject,
  Point,
  type TPointerEvent,
  type Transform,
  type TransformActionHandler,
} from 'fabric';
import { commitObjectModified } from '../../actions/objects/modified';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import type { Store } from '../../model/store';
import { holdAnchor } from '../../render/kinds/anchor';
import { kindOnCanvas } from '../../render/kinds/kinds';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import type { Guides } from '../guides/Guides';
import { moveObject } from './move';

/** A hand that clicks moves the pointer this far, in pixels of the screen; further, and it drags. */
const STEADY = 3;
/** Rotation goes in such steps, in degrees, unless Shift, Ctrl or Cmd is held. */
const ANGLE_STEP = 15;

/** Moves, sizes and turns objects, and stores the outcome when the button is released: one step for each. */
export const followTransforms = (canvas: Canvas, { dispatch, getState }: Store, guides: Guides): void => {
  canvas.on('before:transform', ({ transform }) => {
    const { target, action, actionHandler } = transform;
    if (action === 'drag') {
      transform.actionHandler = steady(canvas, moveObject(target, getState().labelConfig, guides));
    } else if (action === 'rotate') {
      transform.actionHandler = steady(canvas, actionHandler!);
    } else {
      const record = getState().canvasRecord.present.objects.find(({ id }) => id === target.uuid);
      const proportions = kindOnCanvas(target).proportions?.(record?.config ?? {}) ?? 'rarely';
      const isKept = proportions !== 'rarely' || target instanceof ActiveSelection;
      canvas.set({ uniformScaling: isKept, uniScaleKey: proportions === 'always' ? null : 'shiftKey' });
      transform.actionHandler = steady(canvas, dragHandle(transform, actionHandler!));
    }
  });

  canvas.on('mouse:move:before', ({ e }) => {
    const target = canvas.getActiveObject();
    target?.set({ snapAngle: e.shiftKey || isFree(e) ? 0 : ANGLE_STEP, snapThreshold: ANGLE_STEP / 2 });
  });

  const hold = (object: FabricObject, isHeld: boolean) => {
    const kind = kindOnCanvas(object);
    if (!kind.hold) return;
    kind.hold(object, isHeld);
    canvas.requestRenderAll();
  };
  canvas.on('mouse:down', ({ transform }) => transform && hold(transform.target, true));

  canvas.on('mouse:up', ({ transform }) => {
    guides.clear();
    if (transform) hold(transform.target, false);
    if (!transform?.actionPerformed) return;
    // From here on the canvas shows what is to be stored.
    canvas._currentTransform = null;
    const { target, action } = transform;
    target.isMoving = false;
    target.setCoords();
    // Several selected objects have no record together.
    const object = target.uuid ? target : null;
    const isSized = action !== 'drag' && action !== 'rotate';
    // A print that follows at once waits for it.
    registerPendingOperation(dispatch(commitObjectModified(object, { isSized }))).catch((error: Error) =>
      console.error(`${action} ${object?.uuid}:`, error),
    );
  });
};

const isFree = (event: TPointerEvent): boolean => event.ctrlKey || event.metaKey;

/** Nothing happens until the pointer has clearly moved. */
const steady = (canvas: Canvas, handle: TransformActionHandler): TransformActionHandler => {
  let hasBegun = false;
  return (event, transform, x, y) => {
    hasBegun ||= Math.hypot(x - transform.ex, y - transform.ey) * canvas.getZoom() >= STEADY;
    return hasBegun && handle(event, transform, x, y);
  };
};

/** Sizes an object by one of its handles, which stays under the pointer as it was taken. */
const dragHandle = (transform: Transform, scale: TransformActionHandler): TransformActionHandler => {
  const { target, corner, ex, ey } = transform;
  const { x: originX, y: originY } = target.controls[corner]!;
  const place = target.getPositionByOrigin(originX + 0.5, originY + 0.5);
  const grip = new Point(ex, ey).subtract(place);
  const kind = kindOnCanvas(target);
  return (event, _transform, x, y) => {
    const point = new Point(x, y).subtract(grip);
    const scaleTo = () => scale(event, transform, point.x, point.y);
    const isChanged = kind.dragHandle
      ? kind.dragHandle({ transform, point, isFree: isFree(event), scale: scaleTo })
      : scaleTo();
    if (target instanceof FabricImage)
      holdAnchor(transform, () => LabelSizeShapeHandler.getInstance().limitImageSize(target));
    return isChanged;
  };
};
