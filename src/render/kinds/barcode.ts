import type { FabricImage } from 'fabric';
import type { Values } from '../../lib/values';
import { BarcodeHandler } from '../barcodes/BarcodeHandler';
import { FREE_ROTATION } from '../barcodes/barcodeOptions';
import { barcodeAtResolution } from '../barcodes/barcodeResolution';
import { FIX_QRCODE_HALF_SIZE } from '../barcodes/halfSize';
import { BARCODE_QRCODE, Barcodes } from '../barcodes/symbologies';
import { convertKeyToColorWithState } from '../colors';
import { pixelAlignImageObject } from '../images/pixelAlignment';
import type { Substitution } from '../substitution';
import type { KindOnCanvas, ShownRow } from './kind';
import { dragPictureHandle, measureImage } from './pictureSizes';

/** What a new barcode is: a row of the symbologies, and the text in place of that row's. */
export interface BarcodeContent {
  readonly barcodeKey: string;
  readonly barcodeText?: string;
}

export const barcode: KindOnCanvas = {
  make: async (context, content) => {
    const { barcodeKey, barcodeText } = content as BarcodeContent;
    const { barcodeRecord, image } = await BarcodeHandler.getInstance().newBarcode(context, barcodeKey);
    if (barcodeText === undefined) return barcodeRecord;
    // Drawn with its own text first: one with variables has its values only when the record is shown.
    const config = { ...barcodeRecord.config, text: barcodeText };
    image.renderedText = barcodeText;
    return { ...barcodeRecord, config: { ...config, ...(await barcode.draw!(image, config)) } };
  },

  show: async (object, row) => {
    // It may have been moved since it was drawn. In a selection, it lies in the coordinates of that.
    if (!object.group) pixelAlignImageObject(object);
    if (!row.substitution) return;
    const image = object as FabricImage;
    const config = barcodeConfig(row, row.substitution);
    if (image.renderedText === config.renderedText && image.fillKey === config.fill) return;
    image.renderedText = config.renderedText;
    image.fillKey = config.fill;
    const { updateErrorState } = row;
    try {
      image.drawFailure = undefined;
      await BarcodeHandler.getInstance().handleBarcodeConfig(image, config, updateErrorState);
    } catch (error) {
      image.drawFailure = (error as Error).message;
      console.error('renderStateToCanvas barcode', { updateErrorState }, error);
    }
  },

  draw: async (object, config) => {
    const { renderedText } = object;
    object.drawFailure = undefined;
    try {
      const changed = await BarcodeHandler.getInstance().handleBarcodeConfig(
        object as FabricImage,
        { ...config, renderedText },
        false,
      );
      return { ...changed, renderedText: undefined, error: null };
    } catch (error) {
      object.drawFailure = (error as Error).message;
      return { error: object.drawFailure };
    }
  },

  measure: (config, object) =>
    config.rotate === FREE_ROTATION ? measureImage(config, object as FabricImage) : null,

  atResolution: barcodeAtResolution,

  settings: {
    scale: ({ config, store }) => {
      if (config.bcid === Barcodes.get(BARCODE_QRCODE)?.bcid) store({ [FIX_QRCODE_HALF_SIZE]: true });
    },
  },

  // The gaps between the bars belong to it.
  isAt: () => true,
  dragHandle: dragPictureHandle,
  proportions: () => 'always',
  snapAnchor: ({ originX, originY }) => [
    originX === 'center' ? 'left' : originX,
    originY === 'center' ? 'top' : originY,
  ],

  handles: 'corners',
};

/** A barcode's settings with what the row makes of its text and colour. */
export const barcodeConfig = (
  { record: { config }, state }: Pick<ShownRow, 'record' | 'state'>,
  { text, fillKey }: Substitution,
): Values => ({
  ...config,
  renderedText: text,
  fill: config.fillKey ? convertKeyToColorWithState(fillKey, state) : null,
});
