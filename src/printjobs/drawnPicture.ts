import { packByThreshold } from '../lib/dither';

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

/** A drawn label is given up for its pixels. Takes longer than drawing it did, so workers do it. */
export const pixelsOf = (picture: ImageBitmap | ImageData): ImageData => {
  if (picture instanceof ImageData) return picture;
  const { width, height } = picture;
  const context = canvasWith(picture);
  picture.close();
  return context.getImageData(0, 0, width, height);
};

/** So many rows of a label fit into the processor's memory. */
const STRIP = 128;

/**
 * The packed dots that the threshold makes of a drawn label, which is given up. All of its strips are read into the same
 * memory: what `getImageData` takes for each is only given back some hundred megabytes later.
 */
export const dotsByThreshold = async (bitmap: ImageBitmap, threshold: number): Promise<Uint8Array> => {
  const { width, height } = bitmap;
  const rowBytes = Math.ceil(width / 8);
  const dots = new Uint8Array(rowBytes * height);
  const colors = await seenColors();
  const frame = frameOf(bitmap);
  const strip = new Uint8ClampedArray(width * STRIP * 4);
  for (let top = 0; top < height; top += STRIP) {
    const rows = Math.min(STRIP, height - top);
    const data = strip.subarray(0, width * rows * 4);
    await frame.copyTo(data, { format: 'BGRA', rect: { x: 0, y: top, width, height: rows } });
    asSeen(new Int32Array(data.buffer, 0, width * rows), colors);
    dots.set(packByThreshold({ data, width, height: rows }, threshold), top * rowBytes);
  }
  frame.close();
  return dots;
};

/** Its pixels can be read as the browser keeps them: blue first, and colours multiplied by their opacity. */
const frameOf = (bitmap: ImageBitmap): VideoFrame => {
  const frame = new VideoFrame(bitmap, { timestamp: 0 });
  bitmap.close();
  return frame;
};

let colorsSeen: Promise<Uint8Array> | undefined;

/** What `getImageData` makes of a kept colour: at 256 times the opacity and the colour. */
const seenColors = (): Promise<Uint8Array> => {
  colorsSeen ??= readSeenColors();
  return colorsSeen;
};

/** The browser's own rounding, of all colours in all opacities. */
const readSeenColors = async (): Promise<Uint8Array> => {
  const all = new ImageData(256, 256);
  const pixels = new Int32Array(all.data.buffer);
  for (let at = 0; at < pixels.length; at++) pixels[at] = ((at >> 8) << 24) | ((at & 255) * 0x010101);
  const context = new OffscreenCanvas(256, 256).getContext('2d', { willReadFrequently: true })!;
  context.putImageData(all, 0, 0);
  const seen = context.getImageData(0, 0, 256, 256).data;
  const frame = frameOf(context.canvas.transferToImageBitmap());
  const kept = new Uint8Array(seen.length);
  await frame.copyTo(kept, { format: 'BGRA' });
  frame.close();
  const colors = new Uint8Array(65536);
  for (let at = 0; at < kept.length; at += 4) colors[256 * kept[at + 3]! + kept[at]!] = seen[at]!;
  return colors;
};

const asSeen = (pixels: Int32Array, colors: Uint8Array): void => {
  for (let at = 0; at < pixels.length; at++) {
    const pixel = pixels[at]!;
    // Most of a label is paper and ink.
    if ((pixel & 0xffffff) === 0 || pixel >>> 24 === 255) continue;
    const row = (pixel >>> 24) << 8;
    pixels[at] =
      (pixel & 0xff000000) |
      (colors[row + ((pixel >>> 16) & 255)]! << 16) |
      (colors[row + ((pixel >>> 8) & 255)]! << 8) |
      colors[row + (pixel & 255)]!;
  }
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
