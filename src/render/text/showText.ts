import type { IText } from 'fabric';
import type { Values } from '../../lib/values';
import type { CanvasObjectRecord, FontMapRecord } from '../../model/records';
import type { Substitution } from '../substitution';
import { fitText } from './fit';
import { forgetEdge } from './labelEdge';
import { printedDocument } from './modifiers';
import { applyInlineTextDocumentToCanvas } from './styledText';
import { TextBox } from './TextBox';

/** Puts a record's text on its object as it prints, unless the object shows it already or is being typed in. */
export const showText = (
  textObject: IText,
  { config }: CanvasObjectRecord,
  substitution: Substitution | null,
  fonts: FontMapRecord,
): void => {
  if (textObject.isEditing) return;
  const text: string = substitution?.text ?? config.text ?? textObject.text;
  if (substitution) textObject.renderedText = text;
  const marked = substitution?.markedText ?? text;
  const { fontFamily, lineHeight, autoFit } = textObject;
  const { capitalize, substring, removeEmptyLines, removeEmptyLinesIgnorePunct, splitByGrapheme } = config;
  const source = JSON.stringify([
    marked,
    ...[capitalize, substring, removeEmptyLines, removeEmptyLinesIgnorePunct, splitByGrapheme],
    ...[fontFamily, lineHeight, autoFit],
  ]);
  const last = shown.get(textObject);
  if (last?.source === source && last.fonts === fonts && last.text === textObject.text) return;

  showEditedText(textObject, marked, config, fonts);
  shown.set(textObject, { source, fonts, text: textObject.text });
};

/** Shows a text by the object's settings, whatever its record says. */
export const showEditedText = (
  textObject: IText,
  text: string,
  config: Values,
  fonts: FontMapRecord,
): void => {
  if (textObject instanceof TextBox) {
    textObject.splitByGrapheme = Boolean(config.splitByGrapheme);
    forgetEdge(textObject);
    // It is laid out anew with the text.
    textObject.width = textObject.askedWidth ?? textObject.width;
  }
  applyInlineTextDocumentToCanvas(textObject, printedDocument(text, config), fonts);
  fitText(textObject);
};

/** What each object was last made to show, and the text that it had afterwards. */
const shown = new WeakMap<IText, { source: string; fonts: FontMapRecord; text: string }>();
