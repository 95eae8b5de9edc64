/*
 * Applies one changed property to an object on the canvas and to its record. An `ObjectEdit`
 * carries the changed records while one rule runs: the kind's own, else a shared one, else a plain
 * `set`. A rule that returns true has done all the work; after any other, the drawing step
 * follows. Rules and drawing may store further settings, so the records are collected only at the
 * end.
 */
import { FabricImage, type FabricObject } from 'fabric';
import type { Values } from '../../lib/values';
import { isPicture } from '../../model/objectKinds';
import type { AppStateRecord } from '../../model/records';
import { prepareVariables } from '../../variables/libraries';
import { CanvasManager } from '../CanvasManager';
import { convertKeyToColorWithState } from '../colors';
import { canvasImageIsSVG, setCanvasImageSVGSize } from '../images/imageObjects';
import { safeScaleForMinimumPixel, safeScaleForWholeMeasure } from '../images/scaling';
import type { SettingRule } from '../kinds/kind';
import { kindOf } from '../kinds/kinds';
import { ObjectEdit } from './ObjectEdit';

/** Puts one changed property of an object into the state and onto the canvas. Nothing is stored. */
export const handleElementChange = async (
  state: AppStateRecord,
  id: string,
  property: string,
  value: unknown,
): Promise<AppStateRecord> => {
  const { present } = state.canvasRecord;
  const manager = CanvasManager.getUserInstance();
  const record = present.objects.find((object) => object.id === id);
  // The edit works on record and canvas object together, so both must exist; otherwise the state
  // comes back as it was.
  if (!record || !manager.canvas.getObjectByUUID(id)) {
    console.warn('handleElementChange: no such object', id, property, value);
    return state;
  }
  // `ObjectEdit` substitutes variables synchronously and could not wait, so this has to be
  // finished before.
  await prepareVariables(state);
  // The constructor stores the value at once, so rules and drawings already find it in
  // `edit.config`.
  const edit = new ObjectEdit(state, id, property, value);
  const { settings, drawAfterChange = drawPicture } = kindOf(record.type);
  const isDrawn = await (settings?.[property] ?? sharedSettings[property] ?? setOnCanvas)(edit);
  if (isDrawn !== true) await drawAfterChange(edit);
  manager.canvas.requestRenderAll();
  const changed = manager.bumpCanvasRecordUuid({ ...present, objects: edit.objects });
  return { ...state, canvasRecord: { ...state.canvasRecord, present: changed } };
};

/** Shapes are drawn by the canvas; what shows a picture or a barcode is made anew. */
const drawPicture = async (edit: ObjectEdit): Promise<void> => {
  const { draw } = kindOf(edit.type);
  if (!draw || !(edit.object instanceof FabricImage)) return;
  // Must be current before drawing: `drawImage`, for one, falls back on this text when it is given
  // none.
  edit.object.renderedText = edit.printedText();
  // What `draw` returns is laid over the record. A setting it leaves out keeps its old value; only
  // one given as undefined goes away.
  edit.store(await draw(edit.object, edit.config));
};

const setOnCanvas: SettingRule = ({ object, property, value }) => {
  // The drawing of pictures and barcodes reads the record; a barcode's height is not its picture's.
  if (!(object instanceof FabricImage)) object.set(property as keyof FabricObject, value);
};
/**
 * The edit has stored the value already; returning true skips the drawing as well.
 */
const recordOnly: SettingRule = () => true;

/** The settings that mean the same for all kinds of objects. */
const sharedSettings: Readonly<Record<string, SettingRule>> = {
  strokeDash: (edit) => {
    // "5" gives [5, 5]: dashes and gaps of the same length.
    const length = Number.parseInt(edit.value, 10);
    setOnPeers(edit, { strokeDashArray: [length, length] });
  },
  strokeWidth: (edit) => setOnPeers(edit, { strokeWidth: edit.value }),
  roundness: (edit) => {
    const { object } = edit;
    // A share of the longer side as shown: 0.1 on an object of 200 by 80 gives a radius of 20.
    // Peers get this same radius, whatever their own size.
    const radius = Math.max(object.getScaledWidth(), object.getScaledHeight()) * edit.value;
    setOnPeers(edit, { rx: radius, ry: radius });
  },

  scale: recordOnly,
  scaleX: recordOnly,
  scaleY: recordOnly,
  aspectRatioLocked: (edit) => lockProportions(edit),
  hiddenUnlessSelected: ({ object, value }) => {
    object.hiddenUnlessSelected = Boolean(value);
    return true;
  },
  mirror: ({ object, value }) => {
    object.flipX = Boolean(value);
    return true;
  },
  originX: (edit) => moveAnchor(edit),
  originY: (edit) => moveAnchor(edit),

  fillKey: (edit) => setColor(edit, 'fill'),
  strokeKey: (edit) => setColor(edit, 'stroke'),
};

/**
 * The objects get Fabric's properties, while each record gets the setting under its own name:
 * `strokeDash` "5" beside `strokeDashArray` [5, 5].
 */
const setOnPeers = (edit: ObjectEdit, properties: Values): void => {
  for (const object of edit.peers) {
    object.set(properties);
    edit.store({ [edit.property]: edit.value }, object.uuid);
  }
};

const setColor = (edit: ObjectEdit, paint: 'fill' | 'stroke'): void => {
  // The edit has stored the key; the colour it gives now goes beside it. An image object only has
  // it stored, as its paint is left to the drawing step.
  const color = convertKeyToColorWithState(edit.value, edit.state);
  edit.store({ [paint]: color });
  if (!(edit.object instanceof FabricImage)) edit.object.set(paint, color);
};

const lockProportions = async (edit: ObjectEdit): Promise<true> => {
  const { object, type, value, config } = edit;
  object.lockUniScaling = Boolean(value);
  // Unlocking changes no size, and objects other than pictures keep theirs when locked.
  if (!value || !isPicture(type)) return true;
  const { image_width, image_height } = config;
  // An SVG is drawn at the size it shows at: its scale is that of its own size.
  if (canvasImageIsSVG(object) && image_width > 0 && image_height > 0) {
    // The shown width decides, and the height follows: an original of 100 by 40 shown 250 wide has
    // the scale 2.5 and becomes 100 high.
    const scale = object.getScaledWidth() / image_width;
    await setCanvasImageSVGSize(object as FabricImage, object.getScaledWidth(), image_height * scale, config);
    edit.store({ scale, scaleX: undefined, scaleY: undefined });
    return true;
  }
  // A size of zero counts as 1, which keeps the division below finite.
  const [width, height] = [object.width || 1, object.height || 1];
  const smallest = safeScaleForMinimumPixel(object.getScaledWidth() / width, width, height);
  const scale = safeScaleForWholeMeasure(smallest, width);
  object.scale(scale);
  // One common scale replaces the separate ones, which undefined removes from the record.
  edit.store({ scale, scaleX: undefined, scaleY: undefined });
  return true;
};

/** The object stays in place while its anchor moves. */
const moveAnchor = ({ object, property, value }: ObjectEdit): void => {
  // Read before the origin changes, because `left` and `top` then stand for another point. Putting
  // the centre back works them out anew.
  const center = object.getRelativeCenterPoint();
  object.set({ [property]: value, offsetX: 0, offsetY: 0 });
  object.setPositionByOrigin(center, 'center', 'center');
  // Fabric finds objects under the pointer by stored corners, which do not follow a new position
  // by themselves.
  object.setCoords();
};
