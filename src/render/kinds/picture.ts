/*
 * Makes, shows, draws, measures and scales the pictures on a label, whether the design holds them
 * or they are loaded by a text. The text that a loaded picture stands for is kept on the object as
 * `renderedText`: `show` puts it there, and `draw` and `refresh` load by it. SVGs are drawn anew
 * at a new size where a bitmap just gets another scale, so the scale rules part ways there. The
 * catalogue's kind is the loaded one with its measuring and its snapping replaced.
 */
import type { FabricImage, FabricObject } from 'fabric';
import { roundUp } from '../../lib/numbers';
import type { Values } from '../../lib/values';
import { printsColors } from '../../model/labelForPrinter';
import type { CanvasObjectRecord } from '../../model/records';
import { adjustCanvasPropertiesForHideOnPrint } from '../hideOnPrint';
import {
  canvasImageIsSVG,
  handleImageConfig,
  type NewImage,
  newDynamicImage,
  newImage,
  setCanvasImageSVGSize,
} from '../images/imageObjects';
import { handleImagePlaceholderConfig, isPictureOutdated } from '../images/pictureLoading';
import { safeScaleForWholeMeasure } from '../images/scaling';
import type { KindOnCanvas } from './kind';
import { roomOnLabel } from './newObject';
import {
  dragPictureHandle,
  fitBox,
  measureImage,
  measureLoadedImage,
  pictureAtResolution,
} from './pictureSizes';

/**
 * Dragging leaves an SVG stretched by its scale; this draws it at the size it now shows at. A
 * bitmap is left alone, as its scale is enough.
 */
const drawVectorAnew = async (object: FabricObject, config: Values): Promise<void> => {
  if (!canvasImageIsSVG(object)) return;
  const [width, height] = [object.getScaledWidth(), object.getScaledHeight()].map((size) => roundUp(size));
  await setCanvasImageSVGSize(object as FabricImage, width!, height!, config);
};

/** The scale of both sides, in place of those that they had each. */
const uniformScale = (scale: number): Values => ({ scale, scaleX: undefined, scaleY: undefined });

/** A picture that the design holds. */
export const picture: KindOnCanvas = {
  // The room on the label is passed as the limit for width and height. When `newImage` gives
  // nothing, `recordOf` throws, so no record without a picture gets out.
  make: async (context, url) => {
    const { innerWidth, innerHeight } = roomOnLabel(context.state);
    const limits = { maxWidth: innerWidth, maxHeight: innerHeight };
    return recordOf(await newImage(context, String(url), limits, printsColors(context.state)));
  },

  draw: async (object, config) => {
    handleImageConfig(object as FabricImage, config);
    return {};
  },

  drawAfterChange: ({ object, config }) => handleImageConfig(object as FabricImage, config),

  refresh: (object, { config }) => handleImageConfig(object as FabricImage, config),

  measure: (config, object) => measureImage(config, object as FabricImage),

  atResolution: pictureAtResolution,

  settings: {
    // Returning true says that no drawing has to follow. That holds for a value that isn't a
    // number, where nothing is stored either, and for an SVG, which is drawn here: 200 dots wide
    // at a scale of 1.5, it is drawn 300 wide. A bitmap gives undefined, so it is still drawn
    // afterwards.
    scale: async ({ object, config, value, store }) => {
      const scale = safeScaleForWholeMeasure(Number(value), object.width || 1);
      if (Number.isNaN(scale)) return true;
      store(uniformScale(scale));
      if (!canvasImageIsSVG(object)) return void object.scale(scale);
      const { image_width, image_height } = config;
      await setCanvasImageSVGSize(object as FabricImage, image_width * scale, image_height * scale, config);
      return true;
    },
  },

  dragHandle: dragPictureHandle,
  sized: drawVectorAnew,
  // A design without this setting counts as locked; nothing but a stored false frees the sides.
  proportions: ({ aspectRatioLocked }) => (aspectRatioLocked === false ? 'rarely' : 'mostly'),

  handles: 'all',
};

/** A picture that is loaded from wherever its text says for the row. */
export const loadedPicture: KindOnCanvas = {
  // The shorter side of the room limits the picture. `text` is stored as the source and isn't
  // loaded here; `show` does that once a row is there.
  make: async (context, text) => {
    const { innerWidth, innerHeight } = roomOnLabel(context.state);
    const limit = Math.min(innerWidth, innerHeight);
    const record = recordOf(await newDynamicImage(context, limit, printsColors(context.state)));
    return { ...record, config: { ...record.config, text: text ?? '' } };
  },

  show: async (object, { record, substitution }) => {
    const { config } = record;
    const source = substitution?.text ?? config.text;
    // A new one has no source yet.
    if (object.renderedText === source || (!substitution && !source)) return;
    // Set before the loading is awaited, so that another call with the same source returns early.
    // It also stays after a failure, so showing the same source again doesn't retry it.
    object.renderedText = source;
    object.drawFailure = undefined;
    adjustCanvasPropertiesForHideOnPrint(object, object.hideOnPrint ?? false, record);
    try {
      await handleImagePlaceholderConfig(object as FabricImage, { ...config, renderedText: source });
    } catch (error) {
      // The fault stays on the object instead of being thrown, so whoever awaits `show` goes on.
      object.drawFailure = (error as Error).message;
      console.warn('renderStateToCanvas picture', record.id, error);
    }
  },

  draw: async (object, config) => {
    const { renderedText } = object;
    try {
      const drawn = await handleImagePlaceholderConfig(object as FabricImage, { ...config, renderedText });
      // The row's text is taken out of what is kept, or the value of one row would end up in the
      // record.
      const { renderedText: _, ...kept } = drawn;
      return kept;
    } catch (error) {
      console.error('could not load the picture of', object.uuid, error);
      // After a failed loading no setting changes.
      return {};
    }
  },

  refresh: (object, { config }) =>
    handleImagePlaceholderConfig(object as FabricImage, { ...config, renderedText: object.renderedText }),

  isOutdated: isPictureOutdated,

  // Sizes differ from row to row, so they are measured when asked for this object and not along
  // with all others.
  measure: (config, object, isAsked) => (isAsked ? measureLoadedImage(config, object) : null),

  atResolution: pictureAtResolution,

  settings: {
    rescaleImageToFit: ({ object, value, store }) => store(fitBox(object, value)),
    scale: async ({ object, config, value, store }) => {
      const scale = safeScaleForWholeMeasure(Number(value), object.width || 1);
      if (Number.isNaN(scale)) return true;
      store(uniformScale(scale));
      if (!canvasImageIsSVG(object)) {
        object.scale(scale);
        // The box is read from the object, so the scale has to be set first. `void` gives
        // undefined, and the drawing still follows.
        return void store(fitBox(object, config.rescaleImageToFit));
      }
      // Loading draws it at the new scale.
      if (!config.rescaleImageToFit) return;
      const { image_width, image_height } = config;
      await setCanvasImageSVGSize(object as FabricImage, image_width * scale, image_height * scale, config);
      // As above, the box is taken after the SVG has its new size. True then spares a second
      // drawing.
      store(fitBox(object, config.rescaleImageToFit));
      return true;
    },
  },

  dragHandle: dragPictureHandle,
  sized: drawVectorAnew,
  proportions: () => 'always',
  snapAnchor: ({ originX, originY }) => [originX, originY],

  handles: 'corners',
};

/** A picture that is chosen from those of its catalogue. */
export const cataloguePicture: KindOnCanvas = {
  ...loadedPicture,
  snapAnchor: undefined,
  // Measures against the natural size in the record, and unlike `loadedPicture` reports no change
  // when the scales are the same as stored.
  measure: (config, object, isAsked) => (isAsked ? measureImage(config, object as FabricImage) : null),
};

const recordOf = (made: NewImage | undefined): CanvasObjectRecord => {
  if (!made) throw new Error('the label has an object of that id');
  return made.record;
};
