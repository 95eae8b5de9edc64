/*
 * Works out the sizes that pictures store, and converts them for another resolution. Both
 * measuring functions report a scale for each side and the greater of the two as `scale`. When a
 * picture is to be fitted, its shown size becomes the box for later ones; a box of zeros stands
 * for no fitting. Dragging goes through the canvas library first, and its result is then corrected
 * around the held point.
 */
import type { FabricImage, FabricObject } from 'fabric';
import type { Values } from '../../lib/values';
import { canvasImageIsSVG } from '../images/imageObjects';
import { naturalSizeOfInlineSVG } from '../images/inlineSvg';
import { sourceOf } from '../images/placeholder';
import { getUnrotatedDimensions, safeScaleForMinimumPixel } from '../images/scaling';
import { holdAnchor } from './anchor';
import type { HandleDrag, Measured } from './kind';

export const measureImage = (config: Values, image: FabricImage): Measured => {
  const natural = {
    image_width: config.image_width || image.width,
    image_height: config.image_height || image.height,
  };
  const shown = getUnrotatedDimensions(image);
  // An SVG is drawn anew at the size it shows at, so its own scale says nothing.
  const isSvg = image.getSrc().startsWith('data:image/svg+xml;base64,');
  // With a natural width of 100, an SVG that shows 250 wide has a scale of 2.5, whatever its own
  // `scaleX` is.
  const scaleX = isSvg ? shown.width / natural.image_width : image.scaleX;
  const scaleY = isSvg ? shown.height / natural.image_height : image.scaleY;
  const scale = Math.max(scaleX, scaleY);
  // A record with one scale for both sides has no `scaleX` or `scaleY`; `scale` stands in for
  // them, so that an even picture doesn't count as changed.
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

/**
 * Nothing is compared with the record here: the result always counts as changed, and the box is
 * written even when it is empty.
 */
export const measureLoadedImage = (config: Values, image: FabricObject): Measured => {
  // An SVG is drawn at the size it shows at, and is loaded at its own size for the next row.
  const natural = canvasImageIsSVG(image) ? naturalSizeOfInlineSVG(sourceOf(image)) : null;
  const shown = getUnrotatedDimensions(image);
  const scaleX = natural ? shown.width / natural.width : image.scaleX;
  const scaleY = natural ? shown.height / natural.height : image.scaleY;
  const box = boxSize(config.rescaleImageToFit ? shown : { width: 0, height: 0 });
  return { sizes: { ...box, scale: Math.max(scaleX, scaleY), scaleX, scaleY }, isChanged: true };
};

const SCALED_SIZES = ['scaleX', 'scaleY', 'rescaleImageToFitWidth', 'rescaleImageToFitHeight'];

/**
 * At a ratio of 2, a `scaleX` of 0.5 becomes 1 and a box width of 300 becomes 600. Missing sizes
 * and zeros are left as they are, so an empty box stays empty. A missing `scale` counts as 1.
 */
export const pictureAtResolution = (config: Values, ratio: number): Values => {
  const sizes = SCALED_SIZES.filter((name) => Number(config[name]) > 0);
  return {
    ...config,
    ...Object.fromEntries(sizes.map((name) => [name, Number(config[name]) * ratio])),
    scale: (Number(config.scale) || 1) * ratio,
  };
};

/** The box that later pictures of the object are fitted to. */
export const fitBox = (object: FabricObject, isFitted: unknown): Values =>
  boxSize(
    isFitted ? { width: object.getScaledWidth(), height: object.getScaledHeight() } : { width: 0, height: 0 },
  );

const boxSize = ({ width, height }: { width: number; height: number }): Values => ({
  rescaleImageToFitWidth: width,
  rescaleImageToFitHeight: height,
});

/** A picture that is made smaller keeps a dot each way. */
export const dragPictureHandle = ({ transform, scale }: HandleDrag): boolean => {
  if (!scale()) return false;
  const { target } = transform;
  const { width, height, scaleX, scaleY } = target;
  // Raising the scale to its minimum could shift the picture, so the point opposite the handle is
  // held. With uneven sides, one 200 dots wide gets a `scaleX` of at least 1/200, which is one
  // dot.
  holdAnchor(transform, () =>
    scaleX === scaleY
      ? target.scale(safeScaleForMinimumPixel(scaleX, width, height))
      : target.set({
          scaleX: Math.max(scaleX, 1 / (width || 1)),
          scaleY: Math.max(scaleY, 1 / (height || 1)),
        }),
  );
  return true;
};
