let context: OffscreenCanvasRenderingContext2D | undefined;

/** The pixels of a drawn label, which is given up. Takes longer than drawing it did, so workers do it. */
export const readBitmap = (bitmap: ImageBitmap): ImageData => {
  const { width, height } = bitmap;
  context ??= new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const { canvas } = context;
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  context.globalCompositeOperation = 'copy';
  context.drawImage(bitmap, 0, 0);
  bitmap.close();
  return context.getImageData(0, 0, width, height);
};
