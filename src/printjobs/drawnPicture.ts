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

/** The packed dots that the threshold makes of a drawn label, which is given up. In strips that needs little memory. */
export const dotsByThreshold = (bitmap: ImageBitmap, threshold: number): Uint8Array => {
  const { width, height } = bitmap;
  const rowBytes = Math.ceil(width / 8);
  const dots = new Uint8Array(rowBytes * height);
  const context = canvasWith(bitmap);
  for (let top = 0; top < height; top += STRIP) {
    const rows = Math.min(STRIP, height - top);
    const strip = context.getImageData(0, top, width, rows);
    // While the page's next label is drawn, this one would have to be copied.
    bitmap.close();
    dots.set(packByThreshold(strip, threshold), top * rowBytes);
  }
  return dots;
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
