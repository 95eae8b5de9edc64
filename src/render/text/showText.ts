import type { IText } from 'fabric';
import type { Values } from '../../lib/values';
import type { FontMapRecord } from '../../model/records';
import { fitText } from './fit';
import type { InlineTextDocument } from './markup';
import { editedDocument, printedDocument } from './modifiers';
import { applyInlineTextDocumentToCanvas } from './styledText';
import { TextBox } from './TextBox';

/** Puts a text as it prints on its object, unless the object shows it already. */
export const showPrintedText = (
  textObject: IText,
  text: string,
  config: Values,
  fonts: FontMapRecord,
): boolean => {
  const source = JSON.stringify([
    text,
    config.capitalize,
    config.substring,
    config.removeEmptyLines,
    config.removeEmptyLinesIgnorePunct,
    config.splitByGrapheme,
    textObject.fontFamily,
  ]);
  const last = shown.get(textObject);
  if (last?.source === source && last.fonts === fonts && last.text === textObject.text) return false;
  show(textObject, printedDocument(text, config), config, fonts);
  shown.set(textObject, { source, fonts, text: textObject.text });
  return true;
};

/** Puts a text as the user left it on its object. */
export const showEditedText = (textObject: IText, text: string, config: Values, fonts: FontMapRecord): void =>
  show(textObject, editedDocument(text, config), config, fonts);

/** What each object was last made to show, and the text it had afterwards. */
const shown = new WeakMap<IText, { source: string; fonts: FontMapRecord; text: string }>();

const show = (
  textObject: IText,
  document: InlineTextDocument,
  config: Values,
  fonts: FontMapRecord,
): void => {
  if (textObject instanceof TextBox) textObject.splitByGrapheme = Boolean(config.splitByGrapheme);
  applyInlineTextDocumentToCanvas(textObject, document, fonts);
  fitText(textObject);
};
