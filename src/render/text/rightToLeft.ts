import { FabricText, util } from 'fabric';
import { type Direction, hasRightToLeft, type LinePart, partsInReadingOrder } from './readingOrder';
import { vectorText } from './vectorText';

// The canvas library sets the parts of a line from left to right in the order in which they are written, and a
// spaced or curved line letter by letter. Here it learns how lines with Hebrew, Arabic and the like are set.

/** A part with its place in the line. */
interface PlacedPart extends LinePart {
  readonly left: number;
  readonly width: number;
}

const isRightToLeft = (letters: readonly string[]): boolean =>
  letters.some((letter) => letter >= FIRST_RIGHT_TO_LEFT) && hasRightToLeft(letters.join(''));
/** Most texts have nothing that far up. */
const FIRST_RIGHT_TO_LEFT = '\u0590';

/** The width of a word with such letters, which begins at `offset` in its line; null for any other word. */
export const widthOfWord = (
  text: FabricText,
  letters: readonly string[],
  line: number,
  offset: number,
): number | null =>
  isRightToLeft(letters)
    ? partsOf(text, letters, line, offset).reduce(
        (width, part) => width + measure(text, part, line, offset),
        0,
      )
    : null;

/** Its letters are joined, so that only whole words can be spaced. */
const ARABIC = /^\p{Script=Arabic}/u;

const partsOf = (text: FabricText, letters: readonly string[], line: number, offset = 0): LinePart[] => {
  const styles = letters.map((_, at) => text.getCompleteStyleDeclaration(line, at + offset));
  const isJustified = text.textAlign.includes('justify');
  return partsInReadingOrder(
    letters,
    text.direction as Direction,
    (at) =>
      text.path !== undefined ||
      (text.charSpacing !== 0 && !(ARABIC.test(letters[at - 1]!) && ARABIC.test(letters[at]!))) ||
      (isJustified && /\s/.test(letters[at - 1]! + letters[at]!)) ||
      util.hasStyleChanged(styles[at - 1]!, styles[at]!, true),
  );
};

let measuringCanvas: CanvasRenderingContext2D | undefined;
const measuring = (): CanvasRenderingContext2D => {
  measuringCanvas ??= document.createElement('canvas').getContext('2d')!;
  return measuringCanvas;
};

const measure = (text: FabricText, part: LinePart, line: number, offset = 0): number => {
  const style = text.getCompleteStyleDeclaration(line, part.start + offset);
  const scale = style.fontSize / text.CACHE_FONT_SIZE;
  const context = measuring();
  text._setTextStyles(context, style, true);
  setDirection(context, part);
  return context.measureText(part.text).width * scale + text._getWidthOfCharSpacing();
};

const setDirection = (context: CanvasRenderingContext2D, { direction }: LinePart): void => {
  context.direction = direction;
  context.textAlign = 'left';
};

/** Puts the boxes of the letters where their parts stand; within a part from left to right, as underlines expect. */
const place = (text: FabricText, line: number): PlacedPart[] => {
  const boxes = text.__charBounds[line]!;
  let end = 0;
  return partsOf(text, text._textLines[line]!, line).map((part) => {
    const left = end;
    for (const box of boxes.slice(part.start, part.end)) {
      box.left = end;
      end += box.kernedWidth;
    }
    return { ...part, left, width: end - left };
  });
};

/** Sets the letters along the text's path; on the inside of an arc it runs the other way. */
const placeOnPath = (text: FabricText, line: number, width: number): void => {
  const boxes = text.__charBounds[line]!;
  const length = text.path!.segmentsInfo!.at(-1)!.length;
  const isInside = text.pathSide === 'right';
  const parts = partsOf(text, text._textLines[line]!, line);
  const free: Readonly<Record<string, number>> = { center: 0.5, [isInside ? 'left' : 'right']: 1 };
  let at = (length - width) * (free[text.textAlign] ?? 0) + text.pathStartOffset * (isInside ? -1 : 1);
  for (const { start } of isInside ? parts.reverse() : parts) {
    text._setGraphemeOnPath(((at % length) + length) % length, boxes[start]!);
    at += boxes[start]!.kernedWidth;
  }
};

const library = FabricText.prototype;
const { _measureLine, _renderChars, enlargeSpaces } = library;

library._measureLine = function (line) {
  const measured = _measureLine.call(this, line);
  const letters = this._textLines[line]!;
  if (!isRightToLeft(letters)) return measured;
  const boxes = this.__charBounds[line]!;
  let width = 0;
  for (const part of partsOf(this, letters, line)) {
    const own = boxes.slice(part.start, part.end);
    const partWidth = measure(this, part, line);
    const estimate = own.reduce((sum, box) => sum + box.kernedWidth, 0);
    for (const box of own) {
      box.kernedWidth = estimate > 0 ? (box.kernedWidth / estimate) * partWidth : partWidth / own.length;
      box.width = box.kernedWidth;
    }
    width += partWidth;
  }
  boxes[letters.length]!.left = width;
  if (this.path) placeOnPath(this, line, width);
  else place(this, line);
  return { ...measured, width };
};

library.enlargeSpaces = function () {
  enlargeSpaces.call(this);
  for (const [line, letters] of this._textLines.entries()) if (isRightToLeft(letters)) place(this, line);
};

library._renderChars = function (method, context, letters, left, top, line) {
  const isOnePart =
    this.charSpacing === 0 && this.isEmptyStyles(line) && !this.path && !this.textAlign.includes('justify');
  if (isOnePart || !isRightToLeft(letters))
    return _renderChars.call(this, method, context, letters, left, top, line);
  const start = this.direction === 'rtl' ? left - this.getLineWidth(line) : left;
  const baseline = top - (this.getHeightOfLine(line) / this.lineHeight) * this._fontSizeFraction;
  context.save();
  for (const part of place(this, line)) {
    setDirection(context, part);
    if (!this.path) {
      this._renderChar(method, context, line, part.start, part.text, start + part.left, baseline);
      continue;
    }
    const { renderLeft, renderTop, angle } = this.__charBounds[line]![part.start]!;
    context.save();
    context.translate(renderLeft!, renderTop!);
    context.rotate(angle!);
    this._renderChar(method, context, line, part.start, part.text, -part.width / 2, 0);
    context.restore();
  }
  context.restore();
};

const { _setSVGTextLineText } = vectorText;

vectorText._setSVGTextLineText = function (spans, line, left, top) {
  if (!isRightToLeft(this._textLines[line]!)) return _setSVGTextLineText.call(this, spans, line, left, top);
  const start = this.direction === 'rtl' ? left - this.getLineWidth(line) : left;
  const baseline = top + (this.getHeightOfLine(line) / this.lineHeight) * (1 - this._fontSizeFraction);
  for (const part of place(this, line)) {
    const style = this._getStyleDeclaration(line, part.start);
    const box = this.__charBounds[line]![part.start]!;
    // Blanks at its ends would be left out of what the place refers to.
    const text = part.text.replace(/^ | $/g, '\u00A0');
    const span = this._createTextCharSpan(text, style, start + part.left, baseline, box);
    // The place is that of the left edge, where a text from right to left ends.
    const anchor = part.direction === 'rtl' ? 'end' : 'start';
    const attributes = `direction="${part.direction}" unicode-bidi="isolate" text-anchor="${anchor}"`;
    spans.push(span.replace('<tspan', `<tspan ${attributes}`));
  }
};
