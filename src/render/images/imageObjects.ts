import { type FabricImage, type FabricObject, filters } from 'fabric';
import type { Values } from '../../lib/values';
import { DITHER_KIND_THRESHOLD, ELEMENT_IMAGE, ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import { type AppStateRecord, CanvasObjectRecord } from '../../model/records';
import { convertKeyToColorWithState, INK_COLOR } from '../colors';
import type { CreationContext } from '../fabricSetup';
import { Dither, ReplaceColor } from './filters';
import { loadPicture } from './harmlessPictures';
import { fixInlineSVGDimensions, isInlineSVG, setInlineSVGDimensions } from './inlineSvg';
import { Picture } from './Picture';
import { urlToPaletteHexColors } from './palette';
import { pixelAlignImageObject } from './pixelAlignment';
import { placeholderElement, sourceOf } from './placeholder';
import { isStandIn } from './StandIn';
import { safeScaleForMinimumPixel, safeScaleForWholeMeasure } from './scaling';

/** The settings of every new image. */
export const defaultImageConfig: Values = {
  fullColor: true,
  brightness: 0,
  kindId: DITHER_KIND_THRESHOLD,
  fill: '#000000',
  fillKey: INK_COLOR,
  invert: false,
  rotate: false,
  colors: '',
  hiddenColors: '',
  scale: 1,
  originX: 'center',
  originY: 'center',
  makeWhiteTransparent: false,
  aspectRatioLocked: true,
};

// Places in an image's chain of filters. Each hidden colour has one from FILTER_COLOR_HIDE_START on.
const FILTER_BOOTSTRAP_INDEX = 0;
const FILTER_COLOR_HIDE_START = 1;
const FILTER_INVERT_INDEX = 20;
const FILTER_DITHER_INDEX = 21;

/** How far a colour may be off a hidden one, as a fraction of the channels' range. */
const REMOVE_COLOR_THRESHOLD = 0.4;
/** Full-colour pictures that show larger than this are drawn without filters. */
const MAX_FILTERED_SIDE = 4096;
const DEFAULT_LIMIT = 350;

export interface NewImage {
  readonly record: CanvasObjectRecord;
  readonly image: FabricImage;
}

export interface SizeLimits {
  readonly maxWidth: number;
  readonly maxHeight: number;
}

/** Puts a picture onto the canvas, small enough for the limits. Nothing when the canvas holds that id already. */
export const newImage = async (
  context: CreationContext,
  url: string,
  limits: SizeLimits | null,
  fullColor: boolean,
): Promise<NewImage | undefined> => {
  const source = fixInlineSVGDimensions(url);
  const [element, colors] = await Promise.all([loadPicture(source), urlToPaletteHexColors(source)]);
  const config = { ...newConfig(context.state, fullColor), colors: colors.join(',') };
  const { maxWidth, maxHeight } = limits ?? { maxWidth: DEFAULT_LIMIT, maxHeight: DEFAULT_LIMIT };
  const scale = Math.min(maxWidth / element.naturalWidth, maxHeight / element.naturalHeight);
  return addPicture(context, ELEMENT_IMAGE, element, scale, config);
};

/**
 * Puts a placeholder onto the canvas, which the value of its source then replaces. An SVG of 20 mm is as large as a
 * static one; objects of earlier designs lack `countsUnits`, and their owners have sized them with 20 mm as 20 dots.
 */
export const newDynamicImage = async (
  context: CreationContext,
  limit: number | null,
  fullColor: boolean,
): Promise<NewImage | undefined> => {
  const element = await placeholderElement();
  const scale = (limit ?? DEFAULT_LIMIT) / Math.max(element.naturalWidth, element.naturalHeight);
  const kind = context.imageKind ?? ELEMENT_IMAGE_DYNAMIC;
  const config = { ...newConfig(context.state, fullColor), countsUnits: true };
  return addPicture(context, kind, element, scale, config);
};

/** Brings an image's scale, filters and position into line with its settings. */
export const handleImageConfig = (image: FabricImage | null | undefined, config: Values): void => {
  if (!image) {
    console.warn('handleImageConfig is null');
    return;
  }
  if (isStandIn(image)) return;
  applyScale(image, config);
  image.filters = [];
  setupDitherFilter(image, config);
  if (config.fullColor) {
    if (Math.max(image.getScaledWidth(), image.getScaledHeight()) > MAX_FILTERED_SIDE) image.filters = [];
  } else {
    const hidden = String(config.hiddenColors ?? '').split(',');
    hidden
      .filter((color) => color.length === '#rrggbb'.length)
      .forEach((color, place) => {
        const removal = new filters.RemoveColor({ color, distance: REMOVE_COLOR_THRESHOLD });
        image.filters[FILTER_COLOR_HIDE_START + place] = removal;
      });
    if (config.invert) image.filters[FILTER_INVERT_INDEX] = new filters.Invert();
  }
  image.lockUniScaling = config.aspectRatioLocked ?? true;
  image.applyFilters();
  pixelAlignImageObject(image);
};

/** Sets the filters that decide whether the picture prints as dots or in its colours. */
export const setupDitherFilter = (image: FabricImage, config: Values): void => {
  image.imageSmoothing = !!config.fullColor;
  if (config.fullColor || image.hideOnPrint) {
    delete image.filters[FILTER_DITHER_INDEX];
    if (config.makeWhiteTransparent) {
      image.filters[FILTER_BOOTSTRAP_INDEX] = new ReplaceColor({
        color: 'rgba(255, 255, 255, 255)',
        newColor: 'rgba(255, 255, 255, 0)',
        distance: 0.01,
      });
    }
    return;
  }
  image.filters[FILTER_DITHER_INDEX] = new Dither({
    brightness: config.brightness ?? 0,
    kindId: config.kindId || DITHER_KIND_THRESHOLD,
    color: config.fill || '#000000',
    rotate: config.rotate ?? false,
  });
};

export const canvasImageIsSVG = (image: FabricObject | null | undefined): boolean =>
  isInlineSVG(sourceOf(image));

/** Draws an SVG picture anew at another size. False for any other picture. `config` tells its own size. */
export const setCanvasImageSVGSize = async (
  image: FabricImage,
  width: number,
  height: number,
  { image_width, image_height }: Values = {},
): Promise<boolean> => {
  if (!canvasImageIsSVG(image)) {
    console.warn('setCanvasImageSVGSize: the object is not an SVG');
    return false;
  }
  const natural =
    image_width > 0 && image_height > 0 ? { width: image_width, height: image_height } : undefined;
  await image.setSrc(
    setInlineSVGDimensions(sourceOf(image), Math.max(1, width), Math.max(1, height), natural),
  );
  image.set({ scaleX: 1, scaleY: 1 });
  return true;
};

const newConfig = (state: AppStateRecord | null, fullColor: boolean): Values => ({
  ...defaultImageConfig,
  fullColor,
  ...(state && {
    fill: convertKeyToColorWithState(INK_COLOR, state) ?? INK_COLOR,
    rotate: state.labelConfig.rotate,
  }),
});

const addPicture = (
  { uuid, canvas }: CreationContext,
  type: string,
  element: HTMLImageElement,
  fittingScale: number,
  config: Values,
): NewImage | undefined => {
  if (canvas.getObjectByUUID(uuid)) {
    console.warn(`skipping creation of image with id ${uuid}`);
    return;
  }
  const { naturalWidth: width, naturalHeight: height } = element;
  const scale = safeScaleForMinimumPixel(Math.min(1, fittingScale), width, height);
  const image = new Picture(element);
  image.set({
    uuid,
    originX: 'center',
    originY: 'center',
    scaleX: scale,
    scaleY: scale,
    lockUniScaling: true,
    objectCaching: false,
  });
  if (type !== ELEMENT_IMAGE) image.imageKind = ELEMENT_IMAGE_DYNAMIC;
  setupDitherFilter(image, config);
  image.applyFilters();
  pixelAlignImageObject(image);
  canvas.add(image);
  const record = CanvasObjectRecord({
    id: uuid,
    type,
    config: { ...config, scale, image_width: width, image_height: height },
  });
  return { record, image };
};

/** Whether the picture's scale is that of the box that it fills, and not the one of its settings. */
const isFitted = ({ rescaleImageToFit }: Values): boolean =>
  /width|height/.test(String(rescaleImageToFit || ''));

const applyScale = (image: FabricImage, config: Values): void => {
  const { width, height } = image.getOriginalSize();
  // Of a large photo, a small part of its scale is many dots.
  const difference = Math.abs(image.scaleX - image.scaleY);
  const isStretched = difference >= 0.01 || difference * Math.max(width, height) >= 1;
  if (isStretched || canvasImageIsSVG(image)) return;
  const asked = (!isFitted(config) && Number.parseFloat(config.scale || '1.0')) || image.scaleX || 1;
  const scale = safeScaleForWholeMeasure(safeScaleForMinimumPixel(asked, width, height), width);
  if (Math.abs(scale - image.scaleX) > Math.min(0.001, 0.5 / width)) image.scale(scale);
};
