/*
 * Draws image objects from their settings and returns the settings that belong in the record. A
 * plain `ELEMENT_IMAGE` is adjusted directly, while other types load their picture first and may
 * come back with changed settings.
 */
import { FabricImage, type FabricObject, type StaticCanvas } from 'fabric';
import type { Values } from '../../lib/values';
import { ELEMENT_IMAGE, ELEMENT_IMAGE_CATALOG, ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import type { CanvasObjectRecord } from '../../model/records';
import { handleImageConfig } from '../images/imageObjects';
import { handleImagePlaceholderConfig } from '../images/pictureLoading';

const IMAGES = [ELEMENT_IMAGE, ELEMENT_IMAGE_DYNAMIC, ELEMENT_IMAGE_CATALOG];

export const isImage = (type: string): boolean => IMAGES.includes(type);

/** Draws an image with changed settings and gives back the settings to keep. */
export const drawImage = async (
  image: FabricObject | undefined,
  type: string,
  config: Values,
  renderedText = image?.renderedText,
): Promise<Values> => {
  // This also catches an undefined image, as when the canvas has no object of that id: the
  // settings are kept without drawing.
  if (!(image instanceof FabricImage)) return config;
  if (type === ELEMENT_IMAGE) {
    handleImageConfig(image, config);
    return config;
  }
  try {
    const drawn = await handleImagePlaceholderConfig(image, { ...config, renderedText });
    // The text is an input for the drawing alone and is taken out again, so that it does not end
    // up in the record.
    const { renderedText: _, ...kept } = drawn;
    return kept;
  } catch (error) {
    // A failed load does not reject, so one picture cannot spoil the `Promise.all` below for the
    // others.
    console.error('could not load the picture of', image.uuid, error);
    return config;
  }
};

/** Draws the images in full colour or as dots, where they are not drawn so already. */
export const withColoredImages = (
  canvas: StaticCanvas,
  objects: readonly CanvasObjectRecord[],
  fullColor: boolean,
): Promise<CanvasObjectRecord[]> =>
  Promise.all(
    objects.map(async (record) => {
      // A record left alone comes back as the same object. One without `fullColor` differs from
      // both true and false, so it is drawn.
      if (!isImage(record.type) || record.config.fullColor === fullColor) return record;
      const config = { ...record.config, fullColor };
      return { ...record, config: await drawImage(canvas.getObjectByUUID(record.id), record.type, config) };
    }),
  );
