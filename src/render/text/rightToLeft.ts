import { FabricText, type Textbox, util } from 'fabric';
import {
  type Direction,
  hasRightToLeft,
  joinerAt,
  type LinePart,
  partsInReadingOrder,
  type ReadingLevels,
  readingLevels,
  type Span,
} from './readingOrder';
import { vectorText } from './vectorText';

// The canvas library sets the parts of a line from left to right in the order in which they are written, and a
// spaced or curved line letter by letter. Here it learns how lines with Hebrew, Arabic and the like are set.

/** A part with its place in the line. */
export interface PlacedPart extends LinePart {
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
    ? partsOf(text, letters, readingLevels(letters), line, offset).reduce(
        (width, part) => width + measure(text, part, line, offset),
        0,
      )
    : null;

/** Where the values of variables stand in the text of an object. Told before the text, which is laid out at once. */
export const tellValues = (text: FabricText, values: readonly Span[] = []): void => {
  valuesOfTexts.set(text, values);
};
const valuesOfTexts = new WeakMap<FabricText, readonly Span[]>();

const valuesIn = (text: FabricText, paragraph: string[]): readonly Span[] => {
  const values = valuesOfTexts.get(text) ?? [];
  if (values.length === 0) return values;
  const before = text.text.split(/(\r?\n)/).slice(0, 2 * text._unwrappedTextLines.indexOf(paragraph));
  const begin = before.join('').length;
  const end = begin + paragraph.join('').length;
  return values
    .filter((value) => value.start < end && value.end > begin)
    .map((value) => ({ start: Math.max(value.start, begin) - begin, end: Math.min(value.end, end) - begin }));
};

/** How a paragraph is read; null when nothing in it runs from right to left. */
const readingOf = (text: FabricText, paragraph: string[]): ReadingLevels | null => {
  const known = readings.get(paragraph);
  if (known !== undefined) return known;
  const isForced = text.direction === 'rtl';
  const reading =
    isForced || isRightToLeft(paragraph)
      ? readingLevels(paragraph, isForced ? 'rtl' : undefined, valuesIn(text, paragraph))
      : null;
  readings.set(paragraph, reading);
  return reading;
};

/** By the letters, of which a text has new ones whenever it is laid out. */
const readings = new WeakMap<string[], ReadingLevels | null>();

/** The paragraph that a line belongs to, and where in it the line begins. */
const paragraphOf = (text: FabricText, line: number): { paragraph: string[]; offset: number } => {
  const place = (text as unknown as Textbox)._styleMap?.[line];
  return { paragraph: text._unwrappedTextLines[place?.line ?? line] ?? [], offset: place?.offset ?? 0 };
};

/** How a line is read, as a part of its paragraph; null when it is simply set from left to right. */
const readingOfLine = (text: FabricText, line: number): ReadingLevels | null => {
  const { paragraph, offset } = paragraphOf(text, line);
  const reading = readingOf(text, paragraph);
  if (!reading) return null;
  const levels = reading.levels.slice(offset, offset + text._textLines[line]!.length);
  return reading.direction === 'ltr' && levels.every((level) => level === 0) ? null : { ...reading, levels };
};

/** Where a line begins on the left, from the text's middle. */
export const leftOfLine = (text: FabricText, line: number): number => {
  const start = text._getLeftOffset() + text._getLineLeftOffset(line);
  return text.direction === 'rtl' ? start - text.getLineWidth(line) : start;
};

export const directionOfLine = (text: FabricText, line: number): Direction =>
  readingOf(text, paragraphOf(text, line).paragraph)?.direction ?? 'ltr';

/** Its letters are joined, so that only whole words can be spaced. */
const ARABIC = /^\p{Script=Arabic}/u;

const partsOf = (
  text: FabricText,
  letters: readonly string[],
  reading: ReadingLevels,
  line: number,
  offset = 0,
): LinePart[] => {
  const styles = letters.map((_, at) => text.getCompleteStyleDeclaration(line, at + offset));
  const isJustified = text.textAlign.includes('justify');
  return partsInReadingOrder(
    letters,
    reading,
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

/** How far the letters of a part reach from where it begins to be read, one after the other. */
export const endsOfLetters = (text: FabricText, line: number, part: PlacedPart): number[] => {
  const letters = text._textLines[line]!;
  const context = measuring();
  text._setTextStyles(context, text.getCompleteStyleDeclaration(line, part.start), true);
  const ends: number[] = [];
  for (let end = part.start + 1; end <= part.end; end++) {
    const begun = letters.slice(part.start, end).join('');
    ends.push(context.measureText(joinerAt(letters, part.start) + begun + joinerAt(letters, end)).width);
  }
  // Lam and alef are one sign, of which each has a half.
  for (const [at, end] of ends.entries()) {
    const pair = letters.slice(part.start + at, part.start + at + 2).join('');
    if (LAM_ALEF.test(pair) && at + 1 < ends.length) ends[at] = ((ends[at - 1] ?? 0) + ends[at + 1]!) / 2;
    else ends[at] = end;
  }
  const scale = part.width / (ends.at(-1) || 1);
  return ends.map((end) => end * scale);
};

const LAM_ALEF = /^\u0644\p{M}*[\u0622\u0623\u0625\u0627]/u;

const setDirection = (context: CanvasRenderingContext2D, { direction }: { direction: Direction }): void => {
  context.direction = direction;
  context.textAlign = 'left';
};

/**
 * Puts the boxes of a line's letters where their parts stand, and gives the parts from left to right. Within one, the
 * boxes lie from left to right, too.
 */
const place = (text: FabricText, line: number, reading: ReadingLevels): PlacedPart[] => {
  const boxes = text.__charBounds[line]!;
  let end = 0;
  return partsOf(text, text._textLines[line]!, reading, line).map((part) => {
    const left = end;
    for (const box of boxes.slice(part.start, part.end)) {
      box.left = end;
      end += box.kernedWidth;
    }
    return { ...part, left, width: end - left };
  });
};

/** The parts of a line from left to right; null when it has one alone, which is set as the canvas library does. */
export const placedParts = (text: FabricText, line: number): PlacedPart[] | null => {
  const reading = readingOfLine(text, line);
  text.getLineWidth(line);
  return reading && place(text, line, reading);
};

/** Sets the letters along the text's path; on the inside of an arc it runs the other way. */
const placeOnPath = (text: FabricText, line: number, width: number, reading: ReadingLevels): void => {
  const boxes = text.__charBounds[line]!;
  const length = text.path!.segmentsInfo!.at(-1)!.length;
  const isInside = text.pathSide === 'right';
  const parts = partsOf(text, text._textLines[line]!, reading, line);
  const free: Readonly<Record<string, number>> = { center: 0.5, [isInside ? 'left' : 'right']: 1 };
  let at = (length - width) * (free[text.textAlign] ?? 0) + text.pathStartOffset * (isInside ? -1 : 1);
  for (const { start } of isInside ? parts.reverse() : parts) {
    text._setGraphemeOnPath(((at % length) + length) % length, boxes[start]!);
    at += boxes[start]!.kernedWidth;
  }
};

const library = FabricText.prototype;
const { _measureLine, _renderChars, _getLineLeftOffset, _renderTextDecoration, enlargeSpaces } = library;

library._measureLine = function (line) {
  const measured = _measureLine.call(this, line);
  const letters = this._textLines[line]!;
  const reading = readingOfLine(this, line);
  if (!reading) return measured;
  const boxes = this.__charBounds[line]!;
  let width = 0;
  for (const part of partsOf(this, letters, reading, line)) {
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
  if (this.path) placeOnPath(this, line, width, reading);
  else place(this, line, reading);
  return { ...measured, width };
};

library.enlargeSpaces = function () {
  enlargeSpaces.call(this);
  for (const line of this._textLines.keys()) placedParts(this, line);
};

/** A justified line of one word begins at the side from which its paragraph runs. */
library._getLineLeftOffset = function (line) {
  const isLoose = this.textAlign === 'justify' && this.direction === 'ltr' && !this.path;
  if (!isLoose || directionOfLine(this, line) === 'ltr' || /\s/.test(this._textLines[line]!.join('')))
    return _getLineLeftOffset.call(this, line);
  return this.width - this.getLineWidth(line);
};

library._renderChars = function (method, context, letters, left, top, line) {
  const reading = readingOfLine(this, line);
  if (!reading) return _renderChars.call(this, method, context, letters, left, top, line);
  const start = this.direction === 'rtl' ? left - this.getLineWidth(line) : left;
  const baseline = top - (this.getHeightOfLine(line) / this.lineHeight) * this._fontSizeFraction;
  const isOnePart =
    !reading.isOwnOrder &&
    this.charSpacing === 0 &&
    this.isEmptyStyles(line) &&
    !this.path &&
    !this.textAlign.includes('justify');
  context.save();
  if (isOnePart && letters.length === paragraphOf(this, line).paragraph.length) {
    setDirection(context, reading);
    this._renderChar(method, context, line, 0, letters.join(''), start, baseline);
    context.restore();
    return;
  }
  for (const part of place(this, line, reading)) {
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

/** Where a bar lies on the place that the library has for it, in parts of its thickness. */
const barShift = { underline: 0, linethrough: 0.5, overline: 1 };

/** The library draws one bar for letters that follow each other, which may stand at both ends of the line. */
library._renderTextDecoration = function (context, kind) {
  const isMixed = !this.path && this._textLines.some((_, line) => readingOfLine(this, line));
  if (!isMixed) return _renderTextDecoration.call(this, context, kind);
  let top = this._getTopOffset();
  for (const [line, letters] of this._textLines.entries()) {
    const height = this.getHeightOfLine(line);
    const baseline = top + (height / this.lineHeight) * (1 - this._fontSizeFraction);
    const left = leftOfLine(this, line);
    const reading = readingOfLine(this, line) ?? { direction: 'ltr', levels: letters.map(() => 0) };
    for (const part of place(this, line, reading)) {
      const style = this.getCompleteStyleDeclaration(line, part.start);
      if (!style[kind] || !style.fill) continue;
      const thickness = (this.fontSize * style.textDecorationThickness) / 1000;
      const y = baseline + this.offsets[kind] * style.fontSize + style.deltaY - barShift[kind] * thickness;
      context.fillStyle = (style.textDecorationColor || style.fill) as string;
      context.fillRect(left + part.left, y, part.width, thickness);
    }
    top += height;
  }
};

const { _setSVGTextLineText } = vectorText;

vectorText._setSVGTextLineText = function (spans, line, left, top) {
  const parts = placedParts(this, line);
  if (!parts) return _setSVGTextLineText.call(this, spans, line, left, top);
  const start = this.direction === 'rtl' ? left - this.getLineWidth(line) : left;
  const baseline = top + (this.getHeightOfLine(line) / this.lineHeight) * (1 - this._fontSizeFraction);
  for (const part of parts) {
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
