import type { Raster } from '../../raster';

const LONGEST_RUN = 127;
const LONGEST_LITERAL = 255;
const RETURN = 0x0d;

/** The picture as lines of text that the printer unpacks: runs of equal bytes, and what stands between them. */
export const compressHexRows = ({ bytes, rowBytes, height }: Raster): Buffer => {
  // At worst every three bytes take sixteen characters: one alone and two alike.
  const text = new HexText((rowBytes * 6 + 8) * height);

  const addLiteral = (start: number, end: number): void => {
    for (let from = start; from < end; from += LONGEST_LITERAL) {
      const to = Math.min(from + LONGEST_LITERAL, end);
      text
        .hex(0x80)
        .blank()
        .hex(to - from)
        .blank();
      for (let at = from; at < to; at++) text.hex(bytes[at]!);
    }
  };

  const addRun = (byte: number, length: number): void => {
    for (let left = length; left > 0; left -= LONGEST_RUN) {
      const count = Math.min(left, LONGEST_RUN);
      if (byte === 0x00) text.hex(count);
      else if (byte === 0xff) text.hex(0x80 + count);
      else text.hex(0).blank().hex(count).blank().hex(byte);
    }
  };

  for (let row = 0; row < height; row++) {
    const rowEnd = (row + 1) * rowBytes;
    let literal = row * rowBytes;
    for (let at = literal; at < rowEnd; ) {
      let end = at + 1;
      while (end < rowEnd && bytes[end] === bytes[at]) end++;
      if (end - at > 1) {
        addLiteral(literal, at);
        addRun(bytes[at]!, end - at);
        literal = end;
      }
      at = end;
    }
    addLiteral(literal, rowEnd);
    text.character(RETURN);
  }
  return text.written();
};

const DIGITS = Buffer.from('0123456789abcdef');

/** Text written character by character, which is three times as fast as joining strings. */
class HexText {
  private readonly characters: Buffer;
  private length = 0;

  constructor(mostCharacters: number) {
    this.characters = Buffer.allocUnsafe(mostCharacters);
  }

  character(code: number): this {
    this.characters[this.length++] = code;
    return this;
  }

  blank(): this {
    return this.character(0x20);
  }

  hex(byte: number): this {
    return this.character(DIGITS[byte >> 4]!).character(DIGITS[byte & 15]!);
  }

  written(): Buffer {
    return this.characters.subarray(0, this.length);
  }
}
