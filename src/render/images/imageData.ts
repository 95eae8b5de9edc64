/** The picture turned a quarter turn clockwise. */
export const rotatedImageDataCW = (picture: ImageData): ImageData => {
  const { width, height } = picture;
  const turned = new ImageData(height, width);
  const from = new Uint32Array(picture.data.buffer);
  const to = new Uint32Array(turned.data.buffer);
  let at = 0;
  for (let row = 0; row < height; row++) {
    for (let target = height - 1 - row; target < to.length; target += height) to[target] = from[at++]!;
  }
  return turned;
};

export const imageDataToPngUrl = (picture: ImageData): string => canvasOf(picture).toDataURL();

export const pngOfPixels = async (
  pixels: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
): Promise<Uint8Array> => {
  const canvas = canvasOf(new ImageData(new Uint8ClampedArray(pixels), width, height));
  const blob = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve);
  });
  if (!blob) throw new Error(`A picture of ${width} x ${height} pixels can't be written`);
  return new Uint8Array(await blob.arrayBuffer());
};

const canvasOf = (picture: ImageData): HTMLCanvasElement => {
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')?.putImageData(picture, 0, 0);
  return canvas;
};
