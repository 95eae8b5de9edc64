import { FabricImage, type FabricObject, IText } from 'fabric';
import type { Values } from '../../lib/values';
import { ELEMENT_BARCODE, ELEMENT_IMAGE } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import { prepareVariables } from '../../variables/libraries';
import { BarcodeHandler } from '../barcodes/BarcodeHandler';
import { FIX_QRCODE_HALF_SIZE } from '../barcodes/barcodeOptions';
import { BARCODE_QRCODE, Barcodes } from '../barcodes/symbologies';
import { getUserCanvas } from '../canvases';
import { convertKeyToColorWithState } from '../colors';
import { canvasImageIsSVG, setCanvasImageSVGSize } from '../images/imageObjects';
import { safeScaleForMinimumPixel, safeScaleForWholeMeasure } from '../images/scaling';
import { changeTextType } from '../text/changeTextType';
import { fitText } from '../text/fit';
import { drawImage, isImage } from './drawImage';
import { ObjectEdit } from './ObjectEdit';
import { setAutoFit, setFont, setPointSize, toggleMarkup } from './textChanges';

/** Puts one changed property of an object into the state and onto the canvas. Nothing is stored. */
export const handleElementChange = async (
  state: AppStateRecord,
  id: string,
  property: string,
  value: unknown,
): Promise<AppStateRecord> => {
  const isKnown = state.canvasRecord.present.objects.some((record) => record.id === id);
  if (!isKnown || !getUserCanvas().getObjectByUUID(id)) {
    console.warn('handleElementChange: no such object', id, property, value);
    return state;
  }
  await prepareVariables(state);
  const edit = new ObjectEdit(state, id, property, value);
  const isDrawn = await (rules[property] ?? setOnCanvas)(edit);
  if (isDrawn !== true) await drawAgain(edit);
  return edit.finish();
};

/** Applies a property, and says true when the object needs no drawing after that. */
type Rule = (edit: ObjectEdit) => unknown;

const setOnCanvas: Rule = ({ object, property, value }) => {
  // The drawing of pictures and barcodes reads the record; a barcode's height is not its picture's.
  if (!(object instanceof FabricImage)) object.set(property as keyof FabricObject, value);
};
const recordOnly: Rule = () => true;
/** The drawing that follows reads the record. */
const byDrawing: Rule = () => {};

const rules: Readonly<Record<string, Rule>> = {
  strokeDash: (edit) => {
    const length = Number.parseInt(edit.value, 10);
    setOnPeers(edit, { strokeDashArray: [length, length] });
  },
  strokeWidth: (edit) => setOnPeers(edit, { strokeWidth: edit.value }),
  roundness: (edit) => {
    const { object } = edit;
    const radius = Math.max(object.getScaledWidth(), object.getScaledHeight()) * edit.value;
    setOnPeers(edit, { rx: radius, ry: radius });
  },

  scaleX: recordOnly,
  scaleY: recordOnly,
  scale: (edit) => setScale(edit),
  aspectRatioLocked: (edit) => lockProportions(edit),
  rescaleImageToFit: (edit) => edit.store(fitBox(edit.object, edit.value)),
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
  brightness: byDrawing,
  kindId: byDrawing,
  invert: byDrawing,
  hiddenColors: byDrawing,

  text: byDrawing,
  capitalize: byDrawing,
  substring: byDrawing,
  removeEmptyLines: byDrawing,
  removeEmptyLinesIgnorePunct: byDrawing,
  splitByGrapheme: byDrawing,
  calcPtSize: setPointSize,
  fontId: setFont,
  fontWeight: (edit) => toggleMarkup(edit, 'b'),
  fontStyle: (edit) => toggleMarkup(edit, 'i'),
  underline: (edit) => toggleMarkup(edit, 'u'),
  autoFit: setAutoFit,
  multiline: (edit) => changeTextType(edit.object.uuid, getUserCanvas(), edit.config),
  curved: (edit) => changeTextType(edit.object.uuid, getUserCanvas(), edit.config),
};

const drawAgain = async (edit: ObjectEdit): Promise<void> => {
  const { object, type, config } = edit;
  if (object instanceof IText && !object.isEditing) {
    edit.showText();
    fitText(object);
  }
  if (!(object instanceof FabricImage)) return;
  if (type === ELEMENT_IMAGE) {
    await drawImage(object, type, config);
    return;
  }
  object.renderedText = edit.printedText();
  edit.store(
    type === ELEMENT_BARCODE ? await drawBarcode(object, config) : await drawImage(object, type, config),
  );
};

/** Gives back the settings that the drawing changed. */
const drawBarcode = async (barcode: FabricImage, config: Values): Promise<Values> => {
  try {
    const drawn = { ...config, renderedText: barcode.renderedText };
    const changed = await BarcodeHandler.getInstance().handleBarcodeConfig(barcode, drawn, false);
    return { ...changed, renderedText: undefined, error: null };
  } catch (error) {
    return { error: (error as Error).message };
  }
};

const setOnPeers = (edit: ObjectEdit, properties: Values): void => {
  for (const object of edit.peers) {
    object.set(properties);
    edit.store({ [edit.property]: edit.value }, object.uuid);
  }
};

const setColor = (edit: ObjectEdit, paint: 'fill' | 'stroke'): void => {
  const color = convertKeyToColorWithState(edit.value, edit.state);
  edit.store({ [paint]: color });
  if (!(edit.object instanceof FabricImage)) edit.object.set(paint, color);
};

const setScale = async (edit: ObjectEdit): Promise<true | undefined> => {
  const { object, type, config, value } = edit;
  if (!(object instanceof FabricImage)) return;
  if (type === ELEMENT_BARCODE) {
    if (config.bcid === Barcodes.get(BARCODE_QRCODE)?.bcid) edit.store({ [FIX_QRCODE_HALF_SIZE]: true });
    return;
  }
  const scale = safeScaleForWholeMeasure(Number(value), object.width || 1);
  if (Number.isNaN(scale)) return true;
  edit.store({ scale });
  if (canvasImageIsSVG(object)) {
    // Loading draws it at the new scale.
    if (type !== ELEMENT_IMAGE && !config.rescaleImageToFit) return;
    await setCanvasImageSVGSize(object, config.image_width * scale, config.image_height * scale);
    if (type !== ELEMENT_IMAGE) edit.store(fitBox(object, config.rescaleImageToFit));
    return true;
  }
  object.scale(scale);
  if (type !== ELEMENT_IMAGE) edit.store(fitBox(object, config.rescaleImageToFit));
};

const lockProportions = (edit: ObjectEdit): true => {
  const { object, type, value } = edit;
  object.lockUniScaling = Boolean(value);
  if (!value || !isImage(type)) return true;
  const [width, height] = [object.width || 1, object.height || 1];
  const smallest = safeScaleForMinimumPixel(object.getScaledWidth() / width, width, height);
  const scale = safeScaleForWholeMeasure(smallest, width);
  object.scale(scale);
  edit.store({ scale, scaleX: undefined, scaleY: undefined });
  return true;
};

/** The box that later pictures of the object are fitted to. */
const fitBox = (object: FabricObject, isFitted: unknown): Values => ({
  rescaleImageToFitWidth: isFitted ? object.getScaledWidth() : 0,
  rescaleImageToFitHeight: isFitted ? object.getScaledHeight() : 0,
});

/** The object stays in place while its anchor moves. */
const moveAnchor = ({ object, property, value }: ObjectEdit): void => {
  const center = object.getCenterPoint();
  object.set({ [property]: value, offsetX: 0, offsetY: 0 });
  object.setPositionByOrigin(center, 'center', 'center');
  object.setCoords();
};
