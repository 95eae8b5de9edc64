import type { FabricObject, IText, StaticCanvas } from 'fabric';
import { getWindowDpiScale } from '../../model/windowDpi';
import { CurvedText } from './CurvedText';

// Every text object keeps the font size 40 in its own units; its scale says its size in points.

/** `dpiScale`: the canvas library's 96 dots an inch for each dot of the label. */
export const changePtSize = (
  uuid: string,
  canvas: StaticCanvas,
  points: number | string,
  dpiScale: number,
): void => {
  const textObject = canvas.getObjectByUUID(uuid) as IText | undefined;
  if (!textObject) {
    console.warn('text-handler changePtSize current text is null');
    return;
  }
  const scale = ((Number(points) / dpiScale) * PIXELS_PER_POINT) / textObject.fontSize;
  if (textObject instanceof CurvedText) textObject.rescale(scale);
  else textObject.set({ scaleX: scale, scaleY: scale });
};

/** With one decimal. */
export const calcFontSizeWithCanvasObject = (textObject: IText): number | null => {
  const dpiScale = getWindowDpiScale();
  if (!textObject.fontSize) return null;
  if (!dpiScale) {
    console.warn('calcFontSize dpiScale null');
    return null;
  }
  return Math.round(((textObject.fontSize * fullScale(textObject)) / PIXELS_PER_POINT) * dpiScale * 10) / 10;
};

/** The scale of a text before a long value shrank it into its box; the box is as wide as its width at this scale. */
export const fullScale = ({ autoFit, scaleMax, scaleX }: FabricObject): number =>
  autoFit && scaleMax ? scaleMax : scaleX;

/** Design files hold scales that were made with just these digits. */
const PIXELS_PER_POINT = 1.33333333333;
