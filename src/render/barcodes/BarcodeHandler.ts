/*
 * Turns barcode settings into a picture on a fabric canvas. newBarcode and handleBarcodeConfig
 * both hand renderer options to barcodePromise, which finds or adds the object by its id, gives it
 * the drawing and only then throws if drawing failed, so a placeholder is on the canvas before the
 * caller sees the error. Error texts reach the canvas record through two callbacks that have to be
 * set first. For stored settings applyRotation comes last and settles locks and scale.
 */
import type { FabricImage, StaticCanvas } from 'fabric';
import type { Values } from '../../lib/values';
import { ELEMENT_BARCODE } from '../../model/constants';
import { CanvasObjectRecord, type CanvasRecord } from '../../model/records';
import { convertKeyToColorWithState, INK_COLOR } from '../colors';
import type { CreationContext } from '../fabricSetup';
import { Picture } from '../images/Picture';
import { pixelAlignImageObject } from '../images/pixelAlignment';
import { explainedFailure, formatError } from './barcodeErrors';
import {
  DefaultBarColor,
  FREE_ROTATION,
  newBarcodeConfig,
  type RendererOptions,
  rendererOptions,
} from './barcodeOptions';
import { type BarcodeRenderer, loadBarcodeRenderer } from './barcodeRenderer';
import { twoReadings } from './checkDigit';
import { enlargementOf, isHalfSize } from './halfSize';
import { Barcodes } from './symbologies';

/**
 * The image's uuid equals the record's id, and later updates find both by it.
 */
export interface NewBarcode {
  readonly barcodeRecord: CanvasObjectRecord;
  readonly image: FabricImage;
}

/**
 * Made at first use and then shared, so callbacks set on it serve each caller of getInstance.
 */
let instance: BarcodeHandler | undefined;

/** Draws the barcodes of a window's design and keeps their error texts. */
export class BarcodeHandler {
  /** Set by the design canvas. Until then no error text is stored. */
  getCanvasRecord: (() => CanvasRecord) | null = null;
  updateCanvasRecord: ((record: CanvasRecord) => unknown) | null = null;

  static getInstance(): BarcodeHandler {
    instance ??= new BarcodeHandler();
    return instance;
  }

  private constructor() {}

  /** Puts a new barcode onto the canvas. The caller adds its record to the canvas record. */
  async newBarcode(
    { uuid, canvas, state }: CreationContext,
    key: string,
    text?: string,
  ): Promise<NewBarcode> {
    if (!uuid) throw new Error('newBarcode: no object id');
    if (!canvas) throw new Error('newBarcode: no canvas');
    if (!state) throw new Error('newBarcode: no window state');
    const symbology = Barcodes.get(key);
    if (!symbology) throw new Error(`barcode bcKey ${key} not supported`);
    const ink = convertKeyToColorWithState(INK_COLOR, state) ?? DefaultBarColor;
    const config = { fillKey: INK_COLOR, ...newBarcodeConfig(symbology, ink, text) };
    try {
      const image = await this.barcodePromise(rendererOptions(config), uuid, canvas);
      return { barcodeRecord: CanvasObjectRecord({ id: uuid, type: ELEMENT_BARCODE, config }), image };
    } catch (error) {
      // Without a record nobody could select or remove the picture of the failure.
      const leftover = canvas.getObjectByUUID(uuid);
      if (leftover) canvas.remove(leftover);
      throw new Error(formatError(error as Error) ?? 'Error');
    }
  }

  /**
   * Draws a barcode from its settings. Resolves with new settings for the caller to store, or with null;
   * rejects with the text that the user reads.
   */
  async handleBarcodeConfig(
    image: FabricImage,
    config: Values,
    updateErrorState: boolean,
  ): Promise<Values | null> {
    image.imageKind = ELEMENT_BARCODE;
    if (config.rotate !== FREE_ROTATION) image.set({ angle: 0 });
    const options = rendererOptions(config);
    try {
      await this.barcodePromise(options, image.uuid, image.canvas);
      if (updateErrorState && config.error) this.handleUpdateErrorState(image.uuid, null);
      // Settings that have the key are complete. Others take it from what the renderer was asked
      // for: with code93, where includecheck is forced, both become true.
      if ('allowIncludeCheck' in config) return null;
      const includecheck = options.includecheck ?? false;
      return { ...config, allowIncludeCheck: includecheck, includecheck };
    } catch (error) {
      const text = formatError(error as Error);
      if (updateErrorState && text !== config.error) this.handleUpdateErrorState(image.uuid, error as Error);
      console.error('handleBarcodeConfig throwing error:', text);
      throw new Error(text ?? 'Error');
    } finally {
      // Runs after a failure too, so the placeholder gets its locks and scale. It must follow
      // barcodePromise, which sets the defaultScale read there.
      applyRotation(image, config);
    }
  }

  /** Draws onto the canvas's object of that id, or onto a new one. */
  async barcodePromise(
    options: RendererOptions,
    id: string,
    canvas: StaticCanvas | undefined,
  ): Promise<FabricImage> {
    // Nothing below awaits, so the object is found or added in one go, and overlapping calls with
    // the same new id don't add two.
    const renderer = await loadBarcodeRenderer();
    const { element, failure } = drawOrExplain(renderer, options);
    if (!canvas) {
      const message = failure
        ? 'barcodePromise error, but no canvas to report to'
        : 'barcodePromise no canvas for new image';
      console.warn(message);
      throw failure ?? new Error(message);
    }
    const scale = isHalfSize(options) && !failure ? 0.5 : 1;
    const image = (canvas.getObjectByUUID(id) as Picture | undefined) ?? addImage(canvas, id, element);
    // With an enlargement of 4, a half-size barcode gets 0.5 / 4 = 0.125 here. The placeholder is
    // neither halved nor enlarged and gets 1.
    image.setDrawing(element, failure ? 1 : scale / enlargementOf(options));
    image.defaultScale = scale;
    if (!failure) {
      // The limit stands before the scales because fabric sets the values in order and holds a
      // scale to the limit: with the 1 from addImage still in place, 0.5 would become 1.
      image.set({
        minScaleLimit: scale,
        scaleX: scale,
        scaleY: scale,
        imageKind: ELEMENT_BARCODE,
      });
      pixelAlignImageObject(image);
    }
    canvas.requestRenderAll();
    if (failure) throw failure;
    return image;
  }

  handleUpdateErrorState(id: string, error: Error | null): void {
    const canvasRecord = this.getCanvasRecord?.();
    const record = canvasRecord?.objects.find((object) => object.id === id);
    if (!canvasRecord || !record || !this.updateCanvasRecord) return;
    const text = formatError(error);
    // A missing error counts as null, so clearing one that isn't there causes no update.
    if (text === (record.config.error ?? null)) return;
    if (text) console.info('BarcodeHandler canvasRecord error:', text);
    const changed = { ...record, config: { ...record.config, error: text } };
    this.updateCanvasRecord({
      ...canvasRecord,
      objects: canvasRecord.objects.map((object) => (object === record ? changed : object)),
    });
  }
}

const drawOrExplain = (
  renderer: BarcodeRenderer,
  options: RendererOptions,
): { element: HTMLCanvasElement | HTMLImageElement; failure?: Error } => {
  // A refused text never reaches the renderer, and the refusal is already worded for the user.
  const refusal = twoReadings(options);
  if (refusal) return { element: renderer.placeholder, failure: new Error(refusal) };
  try {
    return { element: renderer.draw(options) };
  } catch (error) {
    const failure = error as Error;
    // What the code says stays out of the log.
    const { text: _, ...logged } = options;
    console.error(`barcode ${JSON.stringify(logged)}`, failure);
    // Gets the options with their text, since the right check digit is worked out from it.
    return { element: renderer.placeholder, failure: explainedFailure(failure, options) };
  }
};

const addImage = (
  canvas: StaticCanvas,
  id: string,
  element: HTMLCanvasElement | HTMLImageElement,
): Picture => {
  const image = new Picture(element);
  // Starts locked because newBarcode doesn't call applyRotation, which is what unlocks a freely
  // rotated barcode.
  image.set({
    uuid: id,
    imageKind: ELEMENT_BARCODE,
    originX: 'center',
    originY: 'center',
    lockScalingFlip: true,
    lockRotation: true,
    lockUniScaling: true,
    minScaleLimit: 1,
  });
  canvas.add(image);
  image.setControlsVisibility({ mtr: false });
  return image;
};

/** Only a freely rotated barcode is turned and sized on the canvas; any other is drawn as it shall print. */
const applyRotation = (image: FabricImage, config: Values): void => {
  const isFree = config.rotate === FREE_ROTATION;
  const defaultScale = image.defaultScale ?? 1;
  // rendererOptions asks for scale 1 under free rotation, so the size comes from here: "2.5" gives
  // 2.5, while 0 or a missing value gives 1.
  const scale = isFree ? Number(config.scale) || 1 : defaultScale;
  image.setControlsVisibility({ mtr: isFree });
  image.set({
    lockRotation: !isFree,
    lockScalingX: !isFree,
    lockScalingY: !isFree,
    minScaleLimit: isFree ? 0 : defaultScale,
    // Its modules are single pixels, which smoothing would wash out.
    imageSmoothing: !isFree,
  });
  // Has to come after the new limit: under a limit of 1 a free scale of 0.4 would be held at 1.
  if (image.scaleX !== scale) image.scale(scale);
  pixelAlignImageObject(image);
};
