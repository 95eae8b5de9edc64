import type { Stored } from './pdfPicture';

const SIGNATURE = 0x89504e47;

const GREY = 0;
const RGB = 2;
const PALETTE = 3;
const channelsOf: Readonly<Record<number, number>> = { [GREY]: 1, [RGB]: 3, [PALETTE]: 1 };

/** Chunks that change how colours show: such a picture is for a browser to read. */
const COLOUR_CHUNKS = ['gAMA', 'cHRM', 'iCCP', 'cICP', 'acTL', 'eXIf'];

interface PdfPng {
  readonly width: number;
  readonly height: number;
  readonly stored: Stored;
}

/**
 * PDF documents take the compressed dots of most PNG pictures as they are. Null for one that they don't, such as one with
 * soft edges.
 */
export const pngForPdf = (png: Buffer): PdfPng | null => {
  const chunks = chunksOf(png);
  const header = chunks?.get('IHDR')?.[0];
  const data = chunks?.get('IDAT');
  if (!header || header.length < 13 || !data || COLOUR_CHUNKS.some((name) => chunks.has(name))) return null;
  const [width, height] = [header.readUInt32BE(0), header.readUInt32BE(4)];
  const [bits, kind, , , isInterlaced] = header.subarray(8);
  const channels = channelsOf[kind!];
  if (!channels || isInterlaced || bits! > 8) return null;
  const opacity = chunks.get('tRNS')?.[0];
  const palette = chunks.get('PLTE')?.[0];
  if (kind === PALETTE && !palette) return null;
  // Only of a picture in two colours do the dots tell as well how opaque they are.
  if (opacity && !(kind === PALETTE && bits === 1 && palette!.length === 6)) return null;

  const packed = {
    BitsPerComponent: bits,
    Filter: 'FlateDecode',
    DecodeParms: { Predictor: 15, Colors: channels, BitsPerComponent: bits, Columns: width },
  };
  const content = data.length === 1 ? data[0]! : Buffer.concat(data);
  const ColorSpace =
    kind === PALETTE
      ? ['Indexed', 'DeviceRGB', palette!.length / 3 - 1, palette]
      : kind === RGB
        ? 'DeviceRGB'
        : 'DeviceGray';
  const alpha = opacity && {
    entries: { ...packed, ColorSpace: 'DeviceGray', Decode: [0, 1].map((at) => (opacity[at] ?? 255) / 255) },
    data: content,
  };
  return { width, height, stored: { entries: { ...packed, ColorSpace }, data: content, alpha } };
};

const chunksOf = (png: Buffer): Map<string, Buffer[]> | null => {
  if (png.length < 8 || png.readUInt32BE(0) !== SIGNATURE) return null;
  const chunks = new Map<string, Buffer[]>();
  for (let at = 8; at + 12 <= png.length; ) {
    const length = png.readUInt32BE(at);
    const name = png.toString('latin1', at + 4, at + 8);
    if (at + 12 + length > png.length) return null;
    chunks.set(name, [...(chunks.get(name) ?? []), png.subarray(at + 8, at + 8 + length)]);
    at += 12 + length;
  }
  return chunks;
};
