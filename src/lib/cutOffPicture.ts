// Pictures whose file ends too early, as after a broken download. Browsers draw them without their lower part.

/** Whether the file ends before its picture does. */
export const isCutOff = (bytes: Uint8Array): boolean => {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const beginning = String.fromCharCode(...bytes.subarray(0, 12));
  const ends = kinds.find(([signature]) => signature.test(beginning))?.[1];
  try {
    return ends !== undefined && !ends(view);
  } catch (error) {
    // It was read beyond its end.
    if (error instanceof RangeError) return true;
    throw error;
  }
};

/** Whether the picture is there up to its end; they may read beyond that of the file. */
const pngEnds = (view: DataView): boolean => {
  for (let at = 8; ; at += 12 + view.getUint32(at)) if (view.getUint32(at + 4) === IEND) return true;
};
const IEND = 0x49454e44;

const START_OF_SCAN = 0xda;
const END_OF_IMAGE = 0xd9;

/** Thumbnails before the picture have an end of their own; behind it, cameras may add whatever they like. */
const jpegEnds = (view: DataView): boolean => {
  let at = 2;
  while (view.getUint8(at + 1) !== START_OF_SCAN)
    at += view.getUint8(at) === 0xff && view.getUint8(at + 1) !== 0xff ? 2 + view.getUint16(at + 2) : 1;
  // From behind, where it mostly is.
  const bytes = new Uint8Array(view.buffer, view.byteOffset, view.byteLength);
  let end = bytes.lastIndexOf(END_OF_IMAGE);
  while (end > at && bytes[end - 1] !== 0xff) end = bytes.lastIndexOf(END_OF_IMAGE, end - 1);
  return end > at;
};

const webpEnds = (view: DataView): boolean => view.getUint32(4, true) + 8 <= view.byteLength;

const bmpEnds = (view: DataView): boolean => {
  const [start, headerSize] = [view.getUint32(10, true), view.getUint32(14, true)];
  // Those of OS/2 and packed ones are rare.
  if (headerSize < 40 || view.getUint32(30, true) !== 0) return true;
  const rowBytes = Math.ceil((view.getInt32(18, true) * view.getUint16(28, true)) / 32) * 4;
  return start + rowBytes * Math.abs(view.getInt32(22, true)) <= view.byteLength;
};

const kinds: readonly (readonly [signature: RegExp, ends: (view: DataView) => boolean])[] = [
  [/^\x89PNG/, pngEnds],
  [/^\xff\xd8/, jpegEnds],
  [/^RIFF[\s\S]{4}WEBP/, webpEnds],
  [/^BM/, bmpEnds],
];
