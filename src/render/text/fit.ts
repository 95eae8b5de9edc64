import type { FabricObject, IText } from 'fabric';
import type { Values } from '../../lib/values';
import { variableNamesFromString } from '../../model/references';
import { CurvedText } from './CurvedText';
import { convertToNonBreaking } from './modifiers';
import { TextBox } from './TextBox';

/** Wraps a text to the width it was given, or scales it until its longest line fills that width. */
export const autoFit = (textObject: IText): void => {
  if (textObject instanceof CurvedText) {
    console.warn('autoFit called on curved-text');
    return;
  }
  const width = textObject.staticWidth;
  if (!width || !(width > 0)) return;
  if (textObject.autoFit) scaleToWidth(textObject, width);
  else wrapToWidth(textObject, width);
};

/** Fits a text to its width or its arc again. */
export const fitText = (textObject: IText): void => {
  if (textObject instanceof CurvedText) textObject.rescale();
  else autoFit(textObject);
};

/** The width of a box in which the text keeps its lines. Boxes measure word by word, which takes a little more. */
export const widthToKeep = (textObject: IText): number => {
  if (textObject instanceof TextBox) return textObject.width;
  const lines = textObject._textLines.map((_, line) => {
    textObject.getLineWidth(line);
    return textObject.__charBounds[line]!.reduce((sum, { width }) => sum + width, 0);
  });
  return Math.ceil(Math.max(textObject.width, ...lines));
};

/** The width that somebody gave to a text. The name of its variable may have made the box wider. */
export const givenWidth = (textObject: FabricObject, { text }: Values): number =>
  textObject instanceof TextBox && variableNamesFromString(text).length > 0
    ? (textObject.askedWidth ?? textObject.width)
    : textObject.width;

/** Lays a text out anew, as letters have other sizes than before. */
export const measureAgain = (textObject: IText): void => {
  if (textObject instanceof TextBox) textObject.set('width', textObject.askedWidth ?? textObject.width);
  else textObject.initDimensions();
  textObject.dirty = true;
  textObject.setCoords();
  fitText(textObject);
};

/** Scales a text until its longest line fills the width that the user dragged. */
export const autoShrink = (textObject: IText): void => {
  const wanted = textObject instanceof TextBox ? (textObject.askedWidth ?? 0) * textObject.scaleX : 0;
  if (!(wanted > 0)) return;
  textObject.set('text', convertToNonBreaking(textObject.text));
  const scale = fittingScale(textObject, wanted);
  const width = wanted / scale;
  textObject.set({ scaleX: scale, scaleY: scale, width, staticWidth: width });
};

const scaleToWidth = (textObject: IText, width: number): void => {
  const text = convertToNonBreaking(textObject.text);
  if (text !== textObject.text) textObject.set('text', text);
  const box = width * (textObject.scaleMax || -1);
  const longest = textObject.calcTextWidth() * textObject.scaleX;
  const isTooLong = box > 0 && longest - box >= 1;
  const scale = !isTooLong && longest >= box ? textObject.scaleX : fittingScale(textObject, box);
  textObject.set({ scaleX: scale, scaleY: scale, ...(textObject instanceof TextBox && { width }) });
};

const fittingScale = (textObject: IText, width: number): number =>
  Math.min(width / textObject.calcTextWidth(), textObject.scaleMax || Number.POSITIVE_INFINITY);

/** How far a box may be too wide before long words are broken. */
const TOLERANCE = 0.1;

const wrapToWidth = (textObject: IText, width: number): void => {
  if (!(textObject instanceof TextBox)) return;
  textObject.set('width', width);
  if (textObject.width <= width + TOLERANCE) return;
  // A word too long for the box may break after its hyphens.
  for (let i = textObject._text.length - 1; i >= 0; i--) {
    if (textObject._text[i] === '-' && textObject._text[i + 1] !== ' ')
      textObject.insertChars(' ', undefined, i + 1);
  }
  textObject.set('width', width);
};
