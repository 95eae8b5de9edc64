import { cache, classRegistry, type FabricText, type GraphemeBBox, Textbox } from 'fabric';
import '../fabricSetup';
import { breakableParts, breaksInWords } from './lineBreaks';
import { widthOfWord } from './rightToLeft';

const PLAIN = /^[\x20-\x7E]*$/;

/** A stored width may be this much less than that of the line which it was made for. */
const ROUNDING = 0.1;

interface WordsToWrap {
  readonly wordsData: { word: string[]; width: number; goesOn?: boolean }[][];
  readonly largestWordWidth: number;
}

/**
 * A wrapping text box that remembers the width it was asked to take; a long word makes it wider. Texts without
 * styled characters, which most labels consist of, are measured by the widths of their letters alone.
 */
export class TextBox extends Textbox {
  /** Kept in the design while the box is wider: the name of a variable may be longer than its value. */
  declare askedWidth?: number;
  /**
   * Lines may end inside words of scripts without blanks. Texts of earlier versions grow wider instead, until
   * somebody types in them: what has printed well prints the same.
   */
  declare cutsWords?: boolean;
  /** The same, for the words that it shows now alone: they would run over the label's edge. */
  declare endsAtEdge?: boolean;
  /** The measured widths of letters and pairs; none while characters have styles of their own. */
  declare private letterWidths: Map<string, number> | null;

  override set(key: string | object, value?: unknown): this {
    const width = key === 'width' ? value : (key as { width?: unknown }).width;
    if (typeof width === 'number') this.askedWidth = width;
    return super.set(key, value);
  }

  // biome-ignore lint/suspicious/noExplicitAny: as the library declares it
  override toObject(properties: any[] = []): any {
    const { askedWidth = this.width, width } = this;
    return { ...super.toObject(properties), ...(width - askedWidth > ROUNDING && { askedWidth }) };
  }

  override initDimensions(): void {
    const isPlain = Object.keys(this.styles ?? {}).length === 0;
    this.letterWidths = isPlain ? cache.getFontCache(this) : null;
    super.initDimensions();
  }

  /** The library's own takes time in the square of the lines, and a value from outside may have very many. */
  override _splitTextIntoLines(text: string) {
    const lines = text.split(this._reNewline);
    const unwrapped = lines.map((line) => this.graphemeSplit(line));
    const wrapped = this._wrapText(lines, this.width);
    return {
      _unwrappedLines: unwrapped,
      lines: wrapped.map((line) => line.join('')),
      graphemeText: unwrapped.flatMap((line, number) => (number > 0 ? ['\n', ...line] : line)),
      graphemeLines: wrapped,
    };
  }

  override graphemeSplit(text: string): string[] {
    return PLAIN.test(text) ? text.split('') : super.graphemeSplit(text);
  }

  /** As the library does, but with words that may be cut: where one goes on, no blank stands before its next part. */
  override getGraphemeDataForRender(lines: string[]): WordsToWrap {
    const isCut =
      (this.cutsWords || this.endsAtEdge) &&
      !this.splitByGrapheme &&
      !this.autoFit &&
      lines.some(breaksInWords);
    if (!isCut) return super.getGraphemeDataForRender(lines);
    let largestWordWidth = 0;
    const wordsData = lines.map((line, number) => {
      let offset = 0;
      return this.wordSplit(line).flatMap((whole) => {
        const parts = breakableParts(whole).map((part, at) => {
          const word = this.graphemeSplit(part);
          const width = this._measureWord(word, number, offset);
          largestWordWidth = Math.max(width, largestWordWidth);
          offset += word.length;
          return { word, width, goesOn: at > 0 };
        });
        offset++;
        return parts;
      });
    });
    return { wordsData, largestWordWidth };
  }

  override _wrapLine(line: number, desiredWidth: number, data: WordsToWrap, reserved = 0): string[][] {
    const words = data.wordsData[line]!;
    if (!words.some(({ goesOn }) => goesOn)) return super._wrapLine(line, desiredWidth, data, reserved);
    const spacing = this._getWidthOfCharSpacing();
    const least = data.largestWordWidth - spacing + reserved;
    const room = Math.max(desiredWidth - reserved, data.largestWordWidth, this.dynamicMinWidth) + ROUNDING;
    const wrapped: string[][] = [];
    let end = 0;
    let offset = 0;
    for (const { word, width, goesOn } of words) {
      const current = wrapped.at(-1);
      const gap = goesOn || !current ? [] : [' '];
      const gapWidth = gap.length > 0 ? this._measureWord(gap, line, offset) : 0;
      offset += gap.length + word.length;
      if (current && end + gapWidth + width - spacing <= room) {
        current.push(...gap, ...word);
        end += gapWidth + width;
      } else {
        wrapped.push([...word]);
        end = width;
      }
    }
    this.dynamicMinWidth = Math.max(this.dynamicMinWidth, least);
    return wrapped;
  }

  /** How many letters of the text stand between a line and the next one: a blank, a line break or none. */
  override missingNewlineOffset(line: number, skipWrapping?: boolean): 0 | 1 {
    const [own, next] = [this._styleMap[line], this._styleMap[line + 1]];
    if (skipWrapping || this.splitByGrapheme || !own || next?.line !== own.line)
      return super.missingNewlineOffset(line, skipWrapping);
    return next.offset > own.offset + this._textLines[line]!.length ? 1 : 0;
  }

  override _measureWord(word: string[], line: number, offset = 0): number {
    return (
      widthOfWord(this as unknown as FabricText, word, line, offset) ?? super._measureWord(word, line, offset)
    );
  }

  override getHeightOfChar(line: number, character: number): number {
    return this.letterWidths ? this.fontSize : super.getHeightOfChar(line, character);
  }

  override _getGraphemeBox(
    letter: string,
    line: number,
    index: number,
    previous?: string,
    skipLeft?: boolean,
  ): GraphemeBBox {
    const own = this.letterWidths?.get(letter);
    const before = previous ? this.letterWidths?.get(previous) : 0;
    const pair = previous ? this.letterWidths?.get(previous + letter) : own;
    if (own === undefined || before === undefined || pair === undefined)
      return super._getGraphemeBox(letter, line, index, previous, skipLeft);
    const scale = this.fontSize / this.CACHE_FONT_SIZE;
    const spacing = this._getWidthOfCharSpacing();
    const width = own * scale + spacing;
    const kernedWidth = (pair - before) * scale + spacing;
    const last = index > 0 && !skipLeft ? this.__charBounds[line]![index - 1] : undefined;
    const left = last ? last.left + last.width + kernedWidth - width : 0;
    return { width, kernedWidth, left, height: this.fontSize, deltaY: 0 };
  }
}
classRegistry.setClass(TextBox, 'textbox');
