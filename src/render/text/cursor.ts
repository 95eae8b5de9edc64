import { type FabricText, IText, util } from 'fabric';
import { directionOfLine, endsOfLetters, leftOfLine, placedParts } from './rightToLeft';

// Where the cursor stands in a text that is typed in, and which letter a click means. The canvas library takes the
// letters of a line for boxes that lie from left to right in the order in which they are written.

/** A letter's place in its line. */
interface LetterPlace {
  readonly left: number;
  readonly right: number;
  /** How deep it lies in runs of the other direction: at odd levels, it is read from right to left. */
  readonly level: number;
}

/** A place in the text: a line, and how many of its letters lie before. */
export interface CursorPlace {
  readonly line: number;
  readonly letter: number;
}

const placesOfLetters = (text: FabricText, line: number): LetterPlace[] => {
  const places: LetterPlace[] = [];
  const parts = placedParts(text, line);
  if (!parts) {
    let end = 0;
    for (const { kernedWidth } of text.__charBounds[line]!.slice(0, text._textLines[line]!.length)) {
      places.push({ left: end, right: end + kernedWidth, level: 0 });
      end += kernedWidth;
    }
    return places;
  }
  for (const part of parts) {
    const { level } = part;
    let begin = 0;
    for (const [at, end] of endsOfLetters(text, line, part).entries()) {
      const [left, right] = isOdd(level) ? [part.width - end, part.width - begin] : [begin, end];
      places[part.start + at] = { left: part.left + left, right: part.left + right, level };
      begin = end;
    }
  }
  return places;
};

const isOdd = (level: number): boolean => level % 2 === 1;

const levelOfLine = (text: FabricText, line: number): number =>
  directionOfLine(text, line) === 'rtl' ? 1 : 0;

/** The place in a line that is meant by a point, measured from the text's middle. */
export const letterAt = (text: FabricText, line: number, x: number): number => {
  const places = placesOfLetters(text, line);
  const inLine = x - leftOfLine(text, line);
  const distances = places.map(({ left, right }) => Math.max(left - inLine, inLine - right, 0));
  const nearest = distances.indexOf(Math.min(...distances));
  if (nearest < 0) return 0;
  const { left, right } = places[nearest]!;
  return letterBeside(places, nearest, levelOfLine(text, line), inLine >= (left + right) / 2);
};

/** The place on one side of a letter. At the ends of a run of the other direction, it belongs to what stands beside. */
const letterBeside = (
  places: readonly LetterPlace[],
  letter: number,
  base: number,
  isRight: boolean,
): number => {
  const { level } = places[letter]!;
  const isAtStart = isRight === isOdd(level);
  const beside = places[isAtStart ? letter - 1 : letter + 1];
  if (isOdd(level) === isOdd(base) || beside?.level === level) return isAtStart ? letter : letter + 1;
  const isDeeper = beside !== undefined && beside.level > level;
  const [start, end] = isDeeper
    ? stretchAround(places, isAtStart ? letter - 1 : letter + 1, level + 1)
    : stretchAround(places, letter, level);
  return isAtStart === isDeeper ? start : end;
};

/** The letters around one that lie at least so deep in runs of the other direction. */
const stretchAround = (places: readonly LetterPlace[], letter: number, level: number): [number, number] => {
  let [start, end] = [letter, letter + 1];
  while (start > 0 && places[start - 1]!.level >= level) start--;
  while (end < places.length && places[end]!.level >= level) end++;
  return [start, end];
};

/** Where the cursor stands, from the text's middle: between runs, beside the one that is read as the paragraph is. */
export const cursorX = (text: FabricText, { line, letter }: CursorPlace): number => {
  const places = placesOfLetters(text, line);
  const base = levelOfLine(text, line);
  const left = leftOfLine(text, line);
  const [before, after] = [places[letter - 1], places[letter]];
  const isAsParagraph = (place: LetterPlace | undefined) => place && isOdd(place.level) === isOdd(base);
  if (before && (isAsParagraph(before) || (after && !isAsParagraph(after))))
    return left + before[isOdd(before.level) ? 'left' : 'right'];
  if (after && isAsParagraph(after)) return left + after[isOdd(after.level) ? 'right' : 'left'];
  const isOnRight = isOdd(base) === (letter === 0);
  return left + (isOnRight ? Math.max(0, ...places.map(({ right }) => right)) : 0);
};

export const placeOfCursor = (text: FabricText, index: number): CursorPlace => {
  const { lineIndex, charIndex } = text.get2DCursorLocation(index);
  return { line: lineIndex, letter: charIndex };
};

export const indexOfPlace = (text: FabricText, { line, letter }: CursorPlace): number => {
  let start = 0;
  for (let before = 0; before < line; before++)
    start += text._textLines[before]!.length + text.missingNewlineOffset(before);
  return start + letter;
};

const typed = IText.prototype;
const { __getCursorBoundariesOffsets, _renderSelection } = typed;

typed.getSelectionStartFromPointer = function (event) {
  const { x, y } = this.canvas!.getScenePoint(event).transform(
    util.invertTransform(this.calcTransformMatrix()),
  );
  let line = 0;
  let bottom = this._getTopOffset() + this.getHeightOfLine(0);
  while (y >= bottom && line < this._textLines.length - 1) bottom += this.getHeightOfLine(++line);
  return indexOfPlace(this, { line, letter: letterAt(this, line, x) });
};

typed.__getCursorBoundariesOffsets = function (index) {
  const offsets = __getCursorBoundariesOffsets.call(this, index);
  const place = placeOfCursor(this, index);
  if (!placedParts(this, place.line)) return offsets;
  return { top: offsets.top, left: cursorX(this, place) - this._getLeftOffset() };
};

typed._renderSelection = function (context, selection, boundaries) {
  if (!this._textLines.some((_, line) => placedParts(this, line)))
    return _renderSelection.call(this, context, selection, boundaries);
  context.fillStyle = this.inCompositionMode ? this.compositionColor || 'black' : this.selectionColor;
  let top = this._getTopOffset();
  for (const line of this._textLines.keys()) {
    const start = indexOfPlace(this, { line, letter: 0 });
    const marked = placesOfLetters(this, line).slice(
      Math.max(0, selection.selectionStart - start),
      Math.max(0, selection.selectionEnd - start),
    );
    const height = this.getHeightOfLine(line) / Math.min(this.lineHeight, 1);
    const [y, high] = this.inCompositionMode ? [top + height, 1] : [top, height];
    for (const { left, right } of joined(marked))
      context.fillRect(leftOfLine(this, line) + left, y, right - left, high);
    top += this.getHeightOfLine(line);
  }
};

/** One stretch for letters that stand side by side: between half-transparent ones there would be lines. */
const joined = (places: readonly LetterPlace[]): { readonly left: number; readonly right: number }[] => {
  const stretches: { left: number; right: number }[] = [];
  for (const { left, right } of places.toSorted((a, b) => a.left - b.left)) {
    const last = stretches.at(-1);
    if (last && left - last.right < 0.01) last.right = Math.max(last.right, right);
    else stretches.push({ left, right });
  }
  return stretches;
};
