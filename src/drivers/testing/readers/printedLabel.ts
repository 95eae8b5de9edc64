// What printers make of the bytes they get, for tests. Written from the printers' languages and sharing no line with
// the code that builds the jobs, so that a mistake there can't hide by being made twice.

export interface PrintedLabel extends Paper {
  readonly copies: number;
  /** What the job says besides, under the printer's own names. Moves of the whole label under the head stand here too. */
  readonly settings: Readonly<Record<string, string>>;
}

/** The printed area, standing as the design does. */
export interface Paper {
  readonly width: number;
  readonly height: number;
  /** A byte for each dot, row after row: 0 paper, 1 ink, 2 the second ink. */
  readonly dots: Uint8Array;
}

export const blankPaper = (width: number, height: number): Paper => ({
  width,
  height,
  dots: new Uint8Array(width * height),
});

/** Prints rows of `rowBytes` bytes, the highest bit leftmost, at x and y. Dots beside the paper are lost. */
export const printRows = (
  paper: Paper,
  rows: Uint8Array,
  rowBytes: number,
  { x = 0, y = 0, inkBit = 1, ink = 1 } = {},
): Paper => {
  for (let bit = 0; bit < rows.length * 8; bit++) {
    if (((rows[bit >> 3]! >> (7 - (bit % 8))) & 1) !== inkBit) continue;
    const column = x + (bit % (rowBytes * 8));
    const row = y + Math.floor(bit / (rowBytes * 8));
    if (column >= 0 && column < paper.width && row >= 0 && row < paper.height)
      paper.dots[row * paper.width + column] = ink;
  }
  return paper;
};

export const turnedByHalf = ({ width, height, dots }: Paper): Paper => ({
  width,
  height,
  dots: dots.toReversed(),
});
