import type { AppStateRecord, CanvasRecord } from '../../model/records';
import { referenceTo } from '../../model/references';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import { getCanvas, getUserCanvas } from '../../render/canvases';
import { CANVAS_ID_BACKGROUND } from '../../render/fabricSetup';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { calculateLabelDimensions } from '../../render/labelDimensions';

/** Room around the label on its small picture, for its shadow. */
const THUMBNAIL_MARGIN = 30;
/** Longest side of the small picture, in pixels. The settings file holds one for each design that Home lists. */
const THUMBNAIL_SIZE = 600;

/** The label as the user sees it, but without people's photos: Home keeps it, and shows it to everyone. */
export const labelThumbnail = ({ labelConfig, canvasRecord }: AppStateRecord): string => {
  const photos = objectsWithPhoto(canvasRecord.present);
  const { width, height } = calculateLabelDimensions(labelConfig);
  const scale = Math.min(1, THUMBNAIL_SIZE / Math.max(width, height));
  const labelView = LabelSizeShapeHandler.getInstance();
  labelView.showArrow(false);
  const layers = [getCanvas(CANVAS_ID_BACKGROUND), getUserCanvas()].map((canvas) => {
    const zoom = canvas.getZoom();
    const [, , , , originX, originY] = canvas.viewportTransform;
    const area = {
      width: Math.ceil(width + THUMBNAIL_MARGIN) * zoom,
      height: Math.ceil(height + THUMBNAIL_MARGIN) * zoom,
    };
    return canvas.toCanvasElement(scale / zoom, {
      ...area,
      left: originX - area.width / 2,
      top: originY - area.height / 2,
      filter: (object) => !photos.has(object),
    });
  });
  labelView.showArrow(true);
  const [picture, objects] = layers;
  picture.getContext('2d')?.drawImage(objects, 0, 0);
  return picture.toDataURL('image/png');
};

const objectsWithPhoto = ({ variables, objects }: CanvasRecord): ReadonlySet<unknown> => {
  const photos = variables
    .filter(({ kind, value }) => kind === KIND_PREFIX_CAMERA && String(value).startsWith('data:'))
    .map(referenceTo);
  const isPhoto = (text: unknown) => photos.some((reference) => String(text).includes(reference));
  return new Set(
    objects.filter(({ config }) => isPhoto(config.text)).map(({ id }) => getUserCanvas().getObjectByUUID(id)),
  );
};
