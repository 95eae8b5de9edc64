import { type Rectangle, radians, type Size, turnedSize } from './geometry';

// The steps from a camera's picture to a photo, each on a canvas of its own.

const draw = ({ width, height }: Size, paint: (context: CanvasRenderingContext2D) => void) => {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('Failed to get canvas context');
  paint(context);
  return canvas;
};

export const pixelsOf = (canvas: HTMLCanvasElement): ImageData =>
  canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);

export const loadStill = async (url: string): Promise<HTMLCanvasElement> => {
  const image = new Image();
  image.src = url;
  await image.decode().catch(() => {
    throw new Error('Failed to load image from base64');
  });
  const size = { width: image.naturalWidth, height: image.naturalHeight };
  return draw(size, (context) => context.drawImage(image, 0, 0));
};

/** Clockwise, in degrees, about its middle. */
export const turnPicture = (picture: HTMLCanvasElement, angle: number): HTMLCanvasElement => {
  const size = turnedSize(picture, angle);
  return draw(size, (context) => {
    context.translate(size.width / 2, size.height / 2);
    context.rotate(radians(angle));
    context.drawImage(picture, -picture.width / 2, -picture.height / 2);
  });
};

/** A part of the picture, in its own size unless another is given. */
export const cropPicture = (
  picture: HTMLCanvasElement,
  { x, y, width, height }: Rectangle,
  size: Size = { width, height },
): HTMLCanvasElement =>
  draw(size, (context) => {
    context.scale(size.width / width, size.height / height);
    context.drawImage(picture, -x, -y);
  });

/** Replaces all but the person, whom the mask shows opaque. */
export const replaceBackground = (
  picture: HTMLCanvasElement,
  mask: CanvasImageSource,
  isWhite: boolean,
): HTMLCanvasElement => {
  const { width, height } = picture;
  const person = pixelsOf(draw(picture, (context) => context.drawImage(mask, 0, 0, width, height)));
  const pixels = pixelsOf(picture);
  const background = isWhite ? 255 : 0;
  for (let i = 0; i < pixels.data.length; i += 4)
    if (person.data[i + 3]! < 128) pixels.data.fill(background, i, i + 4);
  return draw(picture, (context) => context.putImageData(pixels, 0, 0));
};
