import { packByThreshold } from '../lib/dither';

/** So many rows of a label fit into the processor's memory. */
const STRIP = 128;

/** The packed dots that the threshold makes of a drawn label, which is given up. In strips that needs little memory. */
export const dotsByThreshold = async (
  bitmap: ImageBitmap,
  threshold: number,
): Promise<Uint8Array<ArrayBuffer>> => {
  const { width, height } = bitmap;
  const rowBytes = Math.ceil(width / 8);
  const dots = new Uint8Array(memoryOf(rowBytes * height));
  const strip = new Uint8ClampedArray(memoryOf(width * STRIP * 4));
  const read = await readerOf(bitmap);
  for (let top = 0; top < height; top += STRIP) {
    const rows = Math.min(STRIP, height - top);
    const data = strip.subarray(0, width * rows * 4);
    await read(data, top, rows);
    packByThreshold({ data, width, height: rows }, threshold, dots.subarray(top * rowBytes));
  }
  reuseMemory(strip);
  return dots;
};

/** The pixels of a drawn label, which is given up. */
export const pixelsOf = async (picture: ImageBitmap | ImageData): Promise<ImageData> => {
  if (picture instanceof ImageData) return picture;
  const { width, height } = picture;
  const data = new Uint8ClampedArray(memoryOf(width * height * 4));
  const read = await readerOf(picture);
  await read(data, 0, height);
  return new ImageData(data, width, height);
};

/**
 * Memory of labels that are done. The next ones take it: the browser would give it back only when there are fifty
 * megabytes in each worker.
 */
const spare: ArrayBuffer[] = [];
const MOST_SPARE = 4;

/** It may hold anything. */
const memoryOf = (bytes: number): ArrayBuffer => {
  const at = spare.findIndex(({ byteLength }) => byteLength === bytes);
  return at < 0 ? new ArrayBuffer(bytes) : spare.splice(at, 1)[0]!;
};

/** For pixels and dots that nobody reads any more. */
export const reuseMemory = ({ buffer }: Uint8Array<ArrayBuffer> | Uint8ClampedArray<ArrayBuffer>): void => {
  spare.unshift(buffer);
  spare.length = Math.min(spare.length, MOST_SPARE);
};

type ReadRows = (into: Uint8ClampedArray<ArrayBuffer>, top: number, rows: number) => Promise<void>;

/** The browser makes no frame of a longer side. */
const LONGEST_FRAME = 32_767;

/**
 * Reads a drawn label, which is given up; its last row must be read last. `getImageData` would take new memory each time,
 * and three times as long.
 */
const readerOf = async (bitmap: ImageBitmap): Promise<ReadRows> => {
  const { width, height } = bitmap;
  if (Math.max(width, height) > LONGEST_FRAME) {
    const context = canvasWith(bitmap);
    bitmap.close();
    return async (into, top, rows) => into.set(context.getImageData(0, top, width, rows).data);
  }
  const colors = await colorsRead();
  const frame = frameOf(bitmap);
  return async (into, top, rows) => {
    await frame.copyTo(into, { format: 'BGRA', rect: { x: 0, y: top, width, height: rows } });
    if (top + rows === height) frame.close();
    readColors(into, colors);
  };
};

/** It gives the pixels as the browser keeps them: blue first, and colours multiplied by their opacity. */
const frameOf = (bitmap: ImageBitmap): VideoFrame => {
  const frame = new VideoFrame(bitmap, { timestamp: 0 });
  bitmap.close();
  return frame;
};

const readColors = ({ buffer, byteOffset, length }: Uint8ClampedArray, colors: Uint8Array): void => {
  const pixels = new Int32Array(buffer, byteOffset, length / 4);
  for (let at = 0; at < pixels.length; at++) {
    const pixel = pixels[at]!;
    // Most of a label is black, white or nothing.
    if ((pixel & 0xffffff) === 0 || pixel === -1) continue;
    const row = (pixel >>> 24) << 8;
    pixels[at] =
      (pixel & 0xff000000) |
      (colors[row + (pixel & 255)]! << 16) |
      (colors[row + ((pixel >>> 8) & 255)]! << 8) |
      colors[row + ((pixel >>> 16) & 255)]!;
  }
};

let colors: Promise<Uint8Array> | undefined;

/** What `getImageData` makes of a colour that is kept: at 256 times its opacity and the colour. */
const colorsRead = (): Promise<Uint8Array> => {
  colors ??= readAllColors();
  return colors;
};

/** In all opacities, with the browser's own rounding. */
const readAllColors = async (): Promise<Uint8Array> => {
  const all = new ImageData(256, 256);
  const pixels = new Int32Array(all.data.buffer);
  for (let at = 0; at < pixels.length; at++) pixels[at] = ((at >> 8) << 24) | ((at & 255) * 0x010101);
  const context = new OffscreenCanvas(256, 256).getContext('2d', { willReadFrequently: true })!;
  context.putImageData(all, 0, 0);
  const read = context.getImageData(0, 0, 256, 256).data;
  const frame = frameOf(context.canvas.transferToImageBitmap());
  const kept = new Uint8Array(read.length);
  await frame.copyTo(kept, { format: 'BGRA' });
  frame.close();
  const found = new Uint8Array(pixels.length);
  for (let at = 0; at < kept.length; at += 4) found[256 * kept[at + 3]! + kept[at]!] = read[at]!;
  return found;
};

let context: OffscreenCanvasRenderingContext2D | undefined;

/** The worker's own canvas with nothing but the picture on it. */
const canvasWith = (picture: ImageBitmap | ImageData): OffscreenCanvasRenderingContext2D => {
  const { width, height } = picture;
  context ??= new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const { canvas } = context;
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  context.globalCompositeOperation = 'copy';
  if (picture instanceof ImageData) context.putImageData(picture, 0, 0);
  else context.drawImage(picture, 0, 0);
  return context;
};

/** The picture on white paper as JPEG; `quality` runs from 1 to 100. */
export const jpegOf = async (picture: ImageBitmap | ImageData, quality: number): Promise<Uint8Array> => {
  const context = canvasWith(picture);
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, picture.width, picture.height);
  const jpeg = await context.canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 });
  return new Uint8Array(await jpeg.arrayBuffer());
};
