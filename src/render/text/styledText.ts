/*
 * Turns inline markup into the plain text and the styles by character that a canvas text object
 * takes. Markup is parsed into a document of text, style ranges and value places; a caller that
 * already has such a document enters one step later. The ranges become canvas styles measured by
 * the object's own font and size, so these must be set beforehand.
 */
import type { FabricText } from 'fabric';
import type { FontMapRecord } from '../../model/records';
import { type InlineStyle, type InlineTextDocument, parseTavrelMarkup } from './markup';
import { tellValues } from './rightToLeft';

type CharacterStyle = FabricText['styles'][number][number];

/** Shows a text with its markup on the object and gives back the plain text. */
export const setStyledText = (
  textObject: FabricText,
  markup: string | null | undefined,
  fonts?: FontMapRecord | null,
): string => applyInlineTextDocumentToCanvas(textObject, parseTavrelMarkup(markup ?? textObject.text), fonts);

export const applyInlineTextDocumentToCanvas = (
  textObject: FabricText,
  document: InlineTextDocument,
  fonts?: FontMapRecord | null,
): string => {
  // Setting the text lays it out, and the reading order worked out then is kept by paragraph.
  // Values told later would come too late for it.
  tellValues(textObject, document.values);
  textObject.set({ text: document.text, styles: characterStyles(textObject, document, fonts) });
  return document.text;
};

/** Styles by line break and character, as the text object counts characters. */
const characterStyles = (
  textObject: FabricText,
  { text, ranges }: InlineTextDocument,
  fonts: FontMapRecord | null | undefined,
): FabricText['styles'] => {
  const styles: FabricText['styles'] = {};
  const canvasStyles = ranges.map(({ style }) => inlineStyleToCanvasStyle(style, textObject, fonts));
  if (ranges.length === 0) return styles;
  // `position` counts UTF-16 units through the whole text, as the ranges do, while `index` counts
  // visible characters in a line. In "a👍🏽b" the b is at position 5 but has index 2. As `at` only
  // moves forward, the ranges must be in order and must not overlap.
  let position = 0;
  let at = 0;
  for (const [line, lineText] of text.split('\n').entries()) {
    for (const [index, character] of textObject.graphemeSplit(lineText).entries()) {
      while (at < ranges.length && ranges[at]!.end <= position) at++;
      if (at < ranges.length && ranges[at]!.start <= position) {
        styles[line] ??= {};
        // Each character gets a copy, so that changing the style of one leaves its neighbours
        // alone.
        styles[line][index] = { ...canvasStyles[at] };
      }
      position += character.length;
    }
    // The line break takes one position but has no style.
    position++;
  }
  return styles;
};

const inlineStyleToCanvasStyle = (
  style: InlineStyle,
  { fontFamily, fontSize, lineHeight }: FabricText,
  fonts: FontMapRecord | null | undefined,
): CharacterStyle => {
  // Without a bold family for this font, the weight alone makes the text bold. Sizes and shifts
  // start from the object's font size, not the enlarged or reduced one: at size 40 and line height
  // 0.9, a shift of -0.35 gives -12.6.
  const boldFamily = style.bold && fonts?.idToBoldID[fontFamily];
  return {
    ...(style.bold && { fontWeight: 900 }),
    ...(boldFamily && { fontFamily: boldFamily }),
    ...(style.italic && { fontStyle: 'italic' as const }),
    ...(style.underline && { underline: true }),
    ...(style.linethrough && { linethrough: true }),
    ...(style.fontSizeMultiplier && { fontSize: fontSize * style.fontSizeMultiplier }),
    ...(style.baselineShift && { deltaY: fontSize * style.baselineShift * lineHeight }),
    ...(style.fill && { fill: style.fill }),
  };
};
