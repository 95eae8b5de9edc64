// How large a picture is, read from the beginning of its file before anything decodes it.

export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** What the largest label needs. Decoded, such a picture takes 400 MB. */
export const MOST_DOTS = 100_000_000;

/** Null for what is no picture of dots that browsers or this program know. */
export const pictureSize = (bytes: Uint8Array): PictureSize | null => {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const kind = kinds.find(({ signature, at = 0 }) => textAt(view, at, signature.length) === signature);
  try {
    return kind?.read(view) ?? null;
  } catch {
    // It ends before it says its size.
    return null;
  }
};

/** Fails for a picture that would fill the memory. */
export const refuseHugePicture = (bytes: Uint8Array): void => {
  const size = pictureSize(bytes);
  if (size && size.width * size.height > MOST_DOTS)
    throw new Error(`A picture of ${size.width} x ${size.height} dots is larger than any label.`);
};

export const isTiff = (bytes: Uint8Array): boolean => /^(II\*\0|MM\0\*)/.test(latin1(bytes.subarray(0, 4)));

const latin1 = (bytes: Uint8Array): string => String.fromCharCode(...bytes);

const textAt = (view: DataView, at: number, length: number): string =>
  latin1(new Uint8Array(view.buffer, view.byteOffset).subarray(at, Math.min(at + length, view.byteLength)));

/** The frame header of a JPEG stands somewhere behind its colour profile and thumbnails. */
const jpegSize = (view: DataView): PictureSize | null => {
  for (let at = 2; at < view.byteLength; ) {
    const marker = view.getUint8(at + 1);
    if (view.getUint8(at) !== 0xff || marker === 0xff) {
      at++;
      continue;
    }
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { height: view.getUint16(at + 5), width: view.getUint16(at + 7) };
    at += 2 + view.getUint16(at + 2);
  }
  return null;
};

const webpSize = (view: DataView): PictureSize | null => {
  const kind = textAt(view, 12, 4);
  if (kind === 'VP8X')
    return { width: (view.getUint32(23, true) >>> 8) + 1, height: (view.getUint32(26, true) >>> 8) + 1 };
  if (kind === 'VP8 ')
    return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
  const bits = view.getUint32(21, true);
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
};

const tiffSize = (view: DataView): PictureSize => {
  const little = view.getUint8(0) === 0x49;
  const directory = view.getUint32(4, little);
  const size = { width: 0, height: 0 };
  for (let entry = 0; entry < view.getUint16(directory, little); entry++) {
    const at = directory + 2 + entry * 12;
    const isShort = view.getUint16(at + 2, little) === 3;
    const value = isShort ? view.getUint16(at + 8, little) : view.getUint32(at + 8, little);
    const tag = view.getUint16(at, little);
    if (tag === 256) size.width = value;
    if (tag === 257) size.height = value;
  }
  return size;
};

/** The largest of the pictures that an AVIF file consists of. */
const avifSize = (view: DataView): PictureSize | null => {
  const text = textAt(view, 0, 64 * 1024);
  const sizes = Array.from(text.matchAll(/ispe/g), ({ index }) => ({
    width: view.getUint32(index + 8),
    height: view.getUint32(index + 12),
  }));
  return sizes.sort((a, b) => b.width * b.height - a.width * a.height)[0] ?? null;
};

const bmpSize = (view: DataView): PictureSize =>
  view.getUint32(14, true) === 12
    ? { width: view.getUint16(18, true), height: view.getUint16(20, true) }
    : { width: Math.abs(view.getInt32(18, true)), height: Math.abs(view.getInt32(22, true)) };

const kinds: readonly {
  readonly signature: string;
  readonly at?: number;
  readonly read: (view: DataView) => PictureSize | null;
}[] = [
  { signature: '\x89PNG', read: (view) => ({ width: view.getUint32(16), height: view.getUint32(20) }) },
  { signature: '\xff\xd8', read: jpegSize },
  {
    signature: 'GIF8',
    read: (view) => ({ width: view.getUint16(6, true), height: view.getUint16(8, true) }),
  },
  { signature: 'WEBP', at: 8, read: webpSize },
  { signature: 'BM', read: bmpSize },
  { signature: 'II*\0', read: tiffSize },
  { signature: 'MM\0*', read: tiffSize },
  { signature: 'ftyp', at: 4, read: avifSize },
];
