import { promisify } from 'node:util';
import { crc32, deflate } from 'node:zlib';

const compress = promisify(deflate);

const GREY = 0;
const INDEXED = 3;
const RGBA = 6;

/** The RGBA picture as PNG: in colour with its transparency, else grey on white paper. */
export const pngBufferFromImageData = async (
  pixels: Uint8Array,
  width: number,
  height: number,
  { color }: { color: boolean },
): Promise<Uint8Array> => {
  const drawing = twoColored(pixels, width, height);
  if (drawing) {
    const [paper, ink] = drawing.colors.map((rgba) =>
      color ? onWhite(rgba) : new Uint8Array(4).fill(greyOnWhite(rgba)[0]!).fill(255, 3),
    ) as [Uint8Array, Uint8Array];
    const palette = Uint8Array.of(...paper.subarray(0, 3), ...ink.subarray(0, 3));
    const opacities = Uint8Array.of(paper[3]!, ink[3]!);
    const header = headerOf(width, height, 1, INDEXED);
    return pngFile(header, filteredRows(drawing.bits, Math.ceil(width / 8), height), [
      chunk('PLTE', palette),
      chunk('tRNS', opacities),
    ]);
  }
  const header = headerOf(width, height, 8, color ? RGBA : GREY);
  const samples = color ? onWhite(pixels) : greyOnWhite(pixels);
  return pngFile(header, filteredRows(samples, width * (color ? 4 : 1), height));
};

const headerOf = (width: number, height: number, depth: number, colorType: number): Buffer => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header[8] = depth;
  header[9] = colorType;
  return header;
};

const pngFile = async (
  header: Buffer,
  rows: Uint8Array,
  palette: readonly Buffer[] = [],
): Promise<Uint8Array> =>
  Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    ...palette,
    chunk('IDAT', await compress(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);

/** Most labels are ink on paper: their picture needs a bit for each dot. Null where there is a third colour. */
const twoColored = (pixels: Uint8Array, width: number, height: number) => {
  // Numbers of four bytes may only begin at every fourth byte.
  const { buffer, byteOffset } = pixels.byteOffset % 4 === 0 ? pixels : pixels.slice();
  const dots = new Uint32Array(buffer, byteOffset, width * height);
  const paper = dots[0]!;
  let ink = paper;
  const rowLength = Math.ceil(width / 8);
  const bits = new Uint8Array(rowLength * height);
  for (let row = 0, dot = 0; row < height; row++)
    for (let column = 0; column < width; column++, dot++) {
      const color = dots[dot]!;
      if (color === paper) continue;
      if (ink === paper) ink = color;
      else if (color !== ink) return null;
      bits[row * rowLength + (column >> 3)]! |= 0x80 >> (column & 7);
    }
  return { colors: [paper, ink].map((color) => new Uint8Array(Uint32Array.of(color).buffer)), bits };
};

/** Programs that drop the transparency would else turn the paper black. */
const onWhite = (pixels: Uint8Array): Uint8Array => {
  const whitened = pixels.slice();
  for (let alpha = 3; alpha < whitened.length; alpha += 4)
    if (whitened[alpha] === 0) whitened[alpha - 1] = whitened[alpha - 2] = whitened[alpha - 3] = 255;
  return whitened;
};

const greyOnWhite = (pixels: Uint8Array): Uint8Array => {
  const greys = new Uint8Array(pixels.length / 4);
  for (let dot = 0, at = 0; dot < greys.length; dot++, at += 4) {
    const grey = pixels[at]! * 0.299 + pixels[at + 1]! * 0.587 + pixels[at + 2]! * 0.114;
    greys[dot] = Math.round(255 + ((grey - 255) * pixels[at + 3]!) / 255);
  }
  return greys;
};

/** Each row as its difference from the row above, which packs the upright edges of labels to almost nothing. */
const filteredRows = (samples: Uint8Array, rowLength: number, height: number): Uint8Array => {
  const rows = new Uint8Array((rowLength + 1) * height);
  for (let row = 0, from = 0, to = 0; row < height; row++) {
    rows[to++] = row === 0 ? 0 : 2;
    for (const end = from + rowLength; from < end; from++)
      rows[to++] = row === 0 ? samples[from]! : samples[from]! - samples[from - rowLength]!;
  }
  return rows;
};

const chunk = (type: string, data: Uint8Array): Buffer => {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const result = Buffer.alloc(body.length + 8);
  result.writeUInt32BE(data.length, 0);
  result.set(body, 4);
  result.writeUInt32BE(crc32(body), body.length + 4);
  return result;
};
