import { promisify } from 'node:util';
import { crc32, deflate } from 'node:zlib';

const compress = promisify(deflate);

/** The RGBA picture as PNG: in colour with its transparency, else grey on white paper. */
export const pngBufferFromImageData = async (
  pixels: Uint8Array,
  width: number,
  height: number,
  { color }: { color: boolean },
): Promise<Uint8Array> => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header[8] = 8;
  header[9] = color ? 6 : 0;
  const rows = filteredRows(color ? onWhite(pixels) : greyOnWhite(pixels), width * (color ? 4 : 1), height);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', await compress(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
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
