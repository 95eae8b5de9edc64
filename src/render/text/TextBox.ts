import { cache, classRegistry, type FabricText, type GraphemeBBox, Textbox } from 'fabric';
import '../fabricSetup';
import { widthOfWord } from './rightToLeft';

const PLAIN = /^[\x20-\x7E]*$/;

/**
 * A wrapping text box that remembers the width it was asked to take; a long word makes it wider. Texts without
 * styled characters, which most labels consist of, are measured by the widths of their letters alone.
 */
export class TextBox extends Textbox {
  declare askedWidth?: number;
  /** The measured widths of letters and pairs; none while characters have styles of their own. */
  declare private letterWidths: Map<string, number> | null;

  override set(key: string | object, value?: unknown): this {
    const width = key === 'width' ? value : (key as { width?: unknown }).width;
    if (typeof width === 'number') this.askedWidth = width;
    return super.set(key, value);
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
