import type { FabricImage, FabricObject, IText, StaticCanvas } from 'fabric';
import type { Values } from '../lib/values';
import {
  ELEMENT_BARCODE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_TEXT,
} from '../model/constants';
import type { AppStateRecord, CanvasObjectRecord } from '../model/records';
import { prepareVariables } from '../variables/libraries';
import { multipassVariableValueMap } from '../variables/valueMap';
import { BarcodeHandler } from './barcodes/BarcodeHandler';
import { rendererOptions } from './barcodes/barcodeOptions';
import { drawAhead } from './barcodes/barcodeRenderer';
import { convertKeyToColorWithState } from './colors';
import { adjustCanvasPropertiesForHideOnPrint, calculateHidden } from './hideOnPrint';
import { handleImagePlaceholderConfig } from './images/pictureLoading';
import { pixelAlignImageObject } from './images/pixelAlignment';
import { isStandIn } from './images/StandIn';
import { isDesignTab, type Substitution, substituteVariables } from './substitution';
import { showText } from './text/showText';

/**
 * Puts the state's variable values, colours and hide-on-print conditions onto the objects of the canvas and
 * draws it. For a label to print, `updateErrorState` is off: barcode errors are not stored, and an empty value
 * never shows its reference.
 */
export const renderStateToCanvas = async (
  state: AppStateRecord,
  canvas: StaticCanvas,
  updateErrorState = true,
): Promise<void> => {
  await prepareVariables(state);
  const values = multipassVariableValueMap(state);
  const showsEmptyReferences = updateErrorState && isDesignTab(state);
  const objects = new Map(canvas.getObjects().map((object) => [object.uuid, object]));
  const drawings: Promise<unknown>[] = [];
  for (const record of state.canvasRecord.present.objects) {
    const object = objects.get(record.id);
    if (!object || isStandIn(object)) continue;
    const substitution = substituteVariables(record, values, showsEmptyReferences);
    if (substitution) applyColors(object, record, substitution, state);
    if (record.config.hideOnPrintKey) {
      const hidden = calculateHidden(record.config, substitution?.hideText);
      adjustCanvasPropertiesForHideOnPrint(object, hidden, record);
    }
    // It may have been moved since it was drawn. In a selection, it lies in the coordinates of that.
    if (record.type === ELEMENT_BARCODE && !object.group) pixelAlignImageObject(object);
    if (record.type === ELEMENT_TEXT) {
      showText(object as IText, record, substitution, state.fonts);
    } else if (substitution && record.type === ELEMENT_BARCODE) {
      drawings.push(drawBarcode(object as FabricImage, record, substitution, state, updateErrorState));
    } else if (substitution && LOADED_IMAGES.includes(record.type)) {
      drawings.push(loadPicture(object as FabricImage, record, substitution));
    }
  }
  await Promise.all(drawings);
  canvas.renderAll();
};

/** Has the barcodes of a label to print drawn beside the page, which can do something else meanwhile. */
export const drawBarcodesAhead = (state: AppStateRecord, values: Values): Promise<void> =>
  drawAhead(
    state.canvasRecord.present.objects.flatMap((record) => {
      const substitution = record.type === ELEMENT_BARCODE && substituteVariables(record, values, false);
      return substitution ? [rendererOptions(barcodeConfig(record, substitution, state))] : [];
    }),
  );

const barcodeConfig = (
  { config }: CanvasObjectRecord,
  { text, fillKey }: Substitution,
  state: AppStateRecord,
): Values => ({
  ...config,
  renderedText: text,
  fill: config.fillKey ? convertKeyToColorWithState(fillKey, state) : null,
});

const LOADED_IMAGES = [ELEMENT_IMAGE_DYNAMIC, ELEMENT_IMAGE_CATALOG];

const applyColors = (
  object: FabricObject,
  { config }: CanvasObjectRecord,
  { fillKey, strokeKey }: Substitution,
  state: AppStateRecord,
): void => {
  const colors: { fill?: string | null; stroke?: string | null } = {};
  if (config.fillKey) colors.fill = convertKeyToColorWithState(fillKey, state);
  if (config.strokeKey && config.strokeKey !== 'none')
    colors.stroke = convertKeyToColorWithState(strokeKey, state);
  object.set(colors);
};

const drawBarcode = async (
  barcode: FabricImage,
  record: CanvasObjectRecord,
  substitution: Substitution,
  state: AppStateRecord,
  updateErrorState: boolean,
): Promise<void> => {
  const config = barcodeConfig(record, substitution, state);
  if (barcode.renderedText === config.renderedText && barcode.fillKey === config.fill) return;
  barcode.renderedText = config.renderedText;
  barcode.fillKey = config.fill;
  try {
    await BarcodeHandler.getInstance().handleBarcodeConfig(barcode, config, updateErrorState);
  } catch (error) {
    console.error('renderStateToCanvas barcode', { updateErrorState }, error);
  }
};

const loadPicture = async (
  image: FabricImage,
  record: CanvasObjectRecord,
  { text }: Substitution,
): Promise<void> => {
  if (image.renderedText === text) return;
  image.renderedText = text;
  adjustCanvasPropertiesForHideOnPrint(image, image.hideOnPrint ?? false, record);
  try {
    await handleImagePlaceholderConfig(image, { ...record.config, renderedText: text });
  } catch (error) {
    console.warn('renderStateToCanvas picture', record.id, error);
  }
};
