/*
 * Turns a choice of objects into the canvas's active selection and decides how it may be handled.
 * `selectObjects` drops what can't be selected in company, takes the one object or a group around
 * several, and applies the locks and handles that `selectionRules` derives from the members. The
 * rules touch no canvas, so they can be tested with plain objects. Border, cursor and text editing
 * are then set by whether the object is hidden on print.
 */
import { ActiveSelection, type Canvas, type FabricObject, IText } from 'fabric';
import { DesignSelection } from './DesignSelection';
import { OBJECT_BORDER_COLOR_DEFAULT, OBJECT_BORDER_COLOR_HIDDEN } from './fabricSetup';
import { adjustCanvasPropertiesForHideOnPrint } from './hideOnPrint';
import { kindOnCanvas } from './kinds/kinds';

/** Makes the objects the canvas's selection, with the handles and locks that they allow together. */
export const selectObjects = (canvas: Canvas, objects: readonly FabricObject[]): void => {
  // An object hidden on print can only be selected alone.
  const chosen = objects.length > 1 ? objects.filter(({ hideOnPrint }) => !hideOnPrint) : objects;
  // Also reached when several objects were asked for and all of them are hidden on print.
  if (chosen.length === 0) {
    canvas.discardActiveObject();
    return;
  }
  const selection = chosen.length === 1 ? chosen[0]! : groupSelection(canvas, chosen);
  const hidden = chosen.length === 1 && Boolean(selection.hideOnPrint);
  const { locks, handles } = selectionRules(chosen, selection);
  selection.set(locks);
  // All nine handles are given, shown or not, because an object selected before still has its
  // earlier ones.
  selection.setControlsVisibility(handles);
  selection.setCoords();
  canvas.setActiveObject(selection);
  adjustCanvasPropertiesForHideOnPrint(selection, hidden);
  if (selection instanceof IText) {
    // Set in both cases, so that a text no longer hidden can be edited again when it is next
    // selected.
    selection.editable = !hidden;
    selection.editingBorderColor = hidden ? OBJECT_BORDER_COLOR_HIDDEN : OBJECT_BORDER_COLOR_DEFAULT;
  }
  const cursor = hidden ? 'not-allowed' : selection instanceof IText ? 'text' : 'move';
  selection.set({ hoverCursor: cursor, moveCursor: cursor });
  canvas.requestRenderAll();
};

/**
 * Keeps the present group if it has the same members in whatever order. Otherwise that group is
 * dissolved first, which gives its members back their places on the canvas before a new one takes
 * them in.
 */
const groupSelection = (canvas: Canvas, objects: readonly FabricObject[]): FabricObject => {
  const current = canvas.getActiveObject();
  const selected = new Set(canvas.getActiveObjects());
  const isSame = selected.size === objects.length && objects.every((object) => selected.has(object));
  if (current instanceof ActiveSelection && isSame) return current;
  canvas.discardActiveObject();
  return new DesignSelection([...objects], { canvas });
};

const HANDLES = ['mtr', 'mt', 'mb', 'ml', 'mr', 'tl', 'tr', 'bl', 'br'] as const;
type Handles = Readonly<Record<(typeof HANDLES)[number], boolean>>;

interface SelectionRules {
  readonly locks: Partial<FabricObject>;
  readonly handles: Handles;
}

const TEXT_LIKE = ['curved-text', 'i-text', 'textbox', 'line'];
/**
 * For these types `lockUniScaling` is not passed on as a lock and takes away no side handles.
 */
const KEEP_PROPORTIONS_BY_HANDLE = ['textbox', 'curved-text', 'image'];

/** Pure. `selection` is the only object, or the group around several. */
export const selectionRules = (objects: readonly FabricObject[], selection: FabricObject): SelectionRules => {
  const single = objects.length === 1 ? objects[0]! : null;
  const taken = single && kindOnCanvas(single).handles;
  // The empty `locks` leave the object's own as they are.
  if (taken === 'ends') return { locks: {}, handles: { ...NO_HANDLES, ml: true, mr: true } };

  const isCurved = single?.type === 'curved-text';
  const isTextLike = objects.some(({ type }) => TEXT_LIKE.includes(type));

  const rotation = objects.some(({ lockRotation }) => lockRotation);
  // One locked member locks the whole selection on both axes, and so does a text or line among
  // several objects. A single curved text is exempt and keeps handles on its free sides.
  const scaling =
    !isCurved &&
    ((isTextLike && objects.length > 1) ||
      objects.some((object) => object.lockScalingX || object.lockScalingY || object.minScaleLimit));
  const proportions =
    !isCurved &&
    objects.some(({ type, lockUniScaling }) => lockUniScaling && !KEEP_PROPORTIONS_BY_HANDLE.includes(type));
  const locks = {
    lockRotation: rotation,
    lockScalingFlip: objects.some(({ lockScalingFlip }) => lockScalingFlip),
    lockScalingX: scaling,
    lockScalingY: scaling,
    lockUniScaling: proportions,
  };
  // Comes after the locks are worked out, as a hidden object still gets them.
  if (single?.hideOnPrint) return { locks, handles: NO_HANDLES };

  // No handle stands on the sides where the object is anchored.
  const free = {
    left: selection.originX !== 'left',
    right: selection.originX !== 'right',
    top: selection.originY !== 'top',
    bottom: selection.originY !== 'bottom',
  };
  const byCorners = taken === 'corners';
  // `all` gives the top and bottom handles even where scaling is locked. Except on a curved text,
  // these two ignore the anchor: a group anchored left and top shows `mt` but neither `ml` nor
  // `tl`.
  const upright = taken === 'all' || !(scaling || isTextLike || byCorners);
  const sideways = !byCorners && !proportions && !scaling;
  const corners = !scaling && !isCurved;
  return {
    locks,
    handles: {
      mtr: !rotation,
      mt: upright || (isCurved && free.top),
      mb: upright || (isCurved && free.bottom),
      ml: sideways && free.left,
      mr: sideways && free.right,
      tl: corners && free.top && free.left,
      tr: corners && free.top && free.right,
      bl: corners && free.bottom && free.left,
      br: corners && free.bottom && free.right,
    },
  };
};

/**
 * One object shared by all results that use it, so it must not be changed. It may stand below the
 * function, which reads it only when called.
 */
const NO_HANDLES = Object.fromEntries(HANDLES.map((handle) => [handle, false])) as Handles;
