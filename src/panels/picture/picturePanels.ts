/*
 * Describes to the list of objects how three kinds of picture are titled, summed up and edited.
 * Width and height can be typed for all of them, and each has a form of its own. What depends on
 * the object is worked out by functions that get its present settings.
 */
import type { Values } from '../../lib/values';
import { ELEMENT_IMAGE_CATALOG } from '../../model/constants';
import { objectKinds } from '../../model/objectKinds';
import type { CanvasObjectRecord, LabelConfigRecord } from '../../model/records';
import { pixelsToMeasurementString } from '../../render/label/units';
import { anySize, type ObjectPanel } from '../objectPanel';
import { DynamicImageForm } from './DynamicImageForm';
import { ImageCatalogForm } from './ImageCatalogForm';
import { ImageForm } from './ImageForm';

export const picturePanel: ObjectPanel = {
  // Wrapped in a function because `printedSize` is declared further down: naming it directly would
  // read it before it is set, and loading the module would fail.
  summary: (object, label) => printedSize(object, label),
  sizes: anySize,
  forms: [ImageForm],
};

export const loadedPicturePanel: ObjectPanel = { sizes: anySize, forms: [DynamicImageForm] };

export const cataloguePanel: ObjectPanel = {
  title: ({ catalog }) => {
    const { title } = objectKinds[ELEMENT_IMAGE_CATALOG]!;
    // Without a catalogue the comparison is with undefined and so false, which leaves the bare
    // title; three pictures add "(3)".
    return catalog?.size > 0 ? `${title} (${catalog.size})` : title;
  },
  sizes: anySize,
  forms: [ImageCatalogForm],
};

/** As in "0.5 x 0.25 inches". */
const printedSize = ({ config }: CanvasObjectRecord, label: LabelConfigRecord): string => {
  // A side without a scale of its own takes the common one.
  const { image_width, image_height, scale, scaleX = scale, scaleY = scale }: Values = config;
  // Until both sides are known there is no size to show.
  if (!image_width || !image_height) return '';
  // Scaled first, then rounded to whole pixels, then measured: 301 pixels at scale 0.5 are
  // measured as 151.
  const [width, height] = [image_width * scaleX, image_height * scaleY].map((pixels) =>
    pixelsToMeasurementString(label, Math.round(pixels), label.metric ? 1 : 2),
  );
  return `${width} x ${height} ${label.metric ? 'mm' : 'inches'}`;
};
