import type { FabricImage, FabricObject, IText } from 'fabric';
import type { Values } from '../../lib/values';
import {
  ELEMENT_BARCODE,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_TEXT,
} from '../../model/constants';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { isStandIn } from '../../render/images/StandIn';
import { getUnrotatedDimensions } from '../../render/images/scaling';
import { CurvedText } from '../../render/text/CurvedText';
import { calcFontSizeWithCanvasObject } from '../../render/text/pointSize';
import { withoutCounting } from '../record/baseline';
import { updateCanvasRecordMinor } from '../record/canvasRecord';

/**
 * Copies sizes that the canvas has worked out into the object records. Dynamic and catalogue images only when named:
 * what they show now may be another picture than the one that their settings were made with.
 */
export const resolveDynamicSizes =
  (forcedIds: readonly string[] = []): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const manager = CanvasManager.getUserInstance();
    let isChanged = false;
    const objects = present.objects.map((record) => {
      const object = manager.canvas.getObjectByUUID(record.id);
      const measured = object && !isStandIn(object) && measure(record, object, forcedIds.includes(record.id));
      if (!measured) return record;
      isChanged ||= measured.isChanged;
      return { ...record, config: { ...record.config, ...measured.sizes } };
    });
    if (isChanged)
      await dispatch(
        withoutCounting(updateCanvasRecordMinor(manager.bumpCanvasRecordUuid({ ...present, objects }))),
      );
  };

interface Measured {
  readonly sizes: Values;
  /** Sizes that only fill gaps are stored when something else is. */
  readonly isChanged: boolean;
}

const measure = (record: CanvasObjectRecord, object: FabricObject, isForced: boolean): Measured | null => {
  const { type, config } = record;
  if (type === ELEMENT_TEXT)
    return object instanceof CurvedText ? null : measureText(config, object as IText);
  if (type === ELEMENT_IMAGE_DYNAMIC) return isForced ? measureLoadedImage(config, object) : null;
  if (type === ELEMENT_IMAGE_CATALOG && !isForced) return null;
  const isTurnable = type === ELEMENT_BARCODE && config.rotate === '*';
  if (type === ELEMENT_IMAGE || type === ELEMENT_IMAGE_CATALOG || isTurnable)
    return measureImage(config, object as FabricImage);
  return null;
};

const measureText = (config: Values, textObject: IText): Measured | null => {
  const calcPtSize = calcFontSizeWithCanvasObject(textObject);
  return calcPtSize === config.calcPtSize ? null : { sizes: { calcPtSize }, isChanged: true };
};

const measureImage = (config: Values, image: FabricImage): Measured => {
  const natural = {
    image_width: config.image_width || image.width,
    image_height: config.image_height || image.height,
  };
  const shown = getUnrotatedDimensions(image);
  // An SVG is drawn anew at the size it shows at, so its own scale says nothing.
  const isSvg = image.getSrc().startsWith('data:image/svg+xml;base64,');
  const scaleX = isSvg ? shown.width / natural.image_width : image.scaleX;
  const scaleY = isSvg ? shown.height / natural.image_height : image.scaleY;
  const scale = Math.max(scaleX, scaleY);
  const isChanged =
    scale !== config.scale ||
    scaleX !== (config.scaleX || config.scale) ||
    scaleY !== (config.scaleY || config.scale);
  if (!isChanged) return { sizes: natural, isChanged };
  return {
    sizes: { ...natural, ...(config.rescaleImageToFit && boxSize(shown)), scale, scaleX, scaleY },
    isChanged,
  };
};

const measureLoadedImage = (config: Values, image: FabricObject): Measured => {
  const { scaleX = 0, scaleY = 0 } = image;
  const box = boxSize(config.rescaleImageToFit ? getUnrotatedDimensions(image) : { width: 0, height: 0 });
  return { sizes: { ...box, scale: Math.max(scaleX, scaleY), scaleX, scaleY }, isChanged: true };
};

const boxSize = ({ width, height }: { width: number; height: number }): Values => ({
  rescaleImageToFitWidth: width,
  rescaleImageToFitHeight: height,
});
