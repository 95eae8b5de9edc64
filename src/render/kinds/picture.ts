import type { FabricImage } from 'fabric';
import { adjustCanvasPropertiesForHideOnPrint } from '../hideOnPrint';
import { canvasImageIsSVG, handleImageConfig, setCanvasImageSVGSize } from '../images/imageObjects';
import { handleImagePlaceholderConfig } from '../images/pictureLoading';
import { safeScaleForWholeMeasure } from '../images/scaling';
import type { KindOnCanvas } from './kind';
import { fitBox, measureImage, measureLoadedImage, pictureAtResolution } from './pictureSizes';

/** A picture that the design holds. */
export const picture: KindOnCanvas = {
  draw: async (object, config) => {
    handleImageConfig(object as FabricImage, config);
    return {};
  },

  drawAfterChange: ({ object, config }) => handleImageConfig(object as FabricImage, config),

  refresh: (object, { config }) => handleImageConfig(object as FabricImage, config),

  measure: (config, object) => measureImage(config, object as FabricImage),

  atResolution: pictureAtResolution,

  settings: {
    scale: async ({ object, config, value, store }) => {
      const scale = safeScaleForWholeMeasure(Number(value), object.width || 1);
      if (Number.isNaN(scale)) return true;
      store({ scale });
      if (!canvasImageIsSVG(object)) return void object.scale(scale);
      const { image_width, image_height } = config;
      await setCanvasImageSVGSize(object as FabricImage, image_width * scale, image_height * scale);
      return true;
    },
  },

  handles: 'all',
};

/** A picture that is loaded from wherever its text says for the row. */
export const loadedPicture: KindOnCanvas = {
  show: async (object, { record, substitution }) => {
    if (!substitution || object.renderedText === substitution.text) return;
    object.renderedText = substitution.text;
    adjustCanvasPropertiesForHideOnPrint(object, object.hideOnPrint ?? false, record);
    try {
      await handleImagePlaceholderConfig(object as FabricImage, {
        ...record.config,
        renderedText: substitution.text,
      });
    } catch (error) {
      console.warn('renderStateToCanvas picture', record.id, error);
    }
  },

  draw: async (object, config) => {
    const { renderedText } = object;
    try {
      const drawn = await handleImagePlaceholderConfig(object as FabricImage, { ...config, renderedText });
      const { renderedText: _, ...kept } = drawn;
      return kept;
    } catch (error) {
      console.error('could not load the picture of', object.uuid, error);
      return {};
    }
  },

  refresh: (object, { config }) =>
    handleImagePlaceholderConfig(object as FabricImage, { ...config, renderedText: object.renderedText }),

  measure: (config, object, isAsked) => (isAsked ? measureLoadedImage(config, object) : null),

  atResolution: pictureAtResolution,

  settings: {
    rescaleImageToFit: ({ object, value, store }) => store(fitBox(object, value)),
    scale: async ({ object, config, value, store }) => {
      const scale = safeScaleForWholeMeasure(Number(value), object.width || 1);
      if (Number.isNaN(scale)) return true;
      store({ scale });
      if (!canvasImageIsSVG(object)) {
        object.scale(scale);
        return void store(fitBox(object, config.rescaleImageToFit));
      }
      // Loading draws it at the new scale.
      if (!config.rescaleImageToFit) return;
      const { image_width, image_height } = config;
      await setCanvasImageSVGSize(object as FabricImage, image_width * scale, image_height * scale);
      store(fitBox(object, config.rescaleImageToFit));
      return true;
    },
  },

  handles: 'corners',
};

/** A picture that is chosen from those of its catalogue. */
export const cataloguePicture: KindOnCanvas = {
  ...loadedPicture,
  measure: (config, object, isAsked) => (isAsked ? measureImage(config, object as FabricImage) : null),
};
