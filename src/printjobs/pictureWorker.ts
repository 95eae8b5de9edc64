import { joined } from '../lib/bytes';
import { packOneColour, unpackOneColour } from '../lib/oneColour';
import { storeDots, storeJpeg, storePicture } from '../model/window/printJobTransfer';
import { dotsByThreshold, jpegOf, pixelsOf, reuseMemory } from './drawnPicture';
import { changesPicture, onlyThreshold, type Treatment, treatPicture } from './treatment';

// Runs beside the page: while it finishes one label, the page draws the next.

/** RGBA. As an ImageData it would be copied twice on its way. */
interface Pixels {
  readonly data: Uint8ClampedArray<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

export interface PictureTask {
  readonly id: number;
  /** Handed over. */
  readonly picture: ImageBitmap | Pixels;
  /** Null for a picture that is ready to print. */
  readonly treatment: Treatment | null;
  /** Whether the picture goes into a temporary file, or back to the page. It also comes back when that fails. */
  readonly isStored: boolean;
  /** For a picture whose file holds it as JPEG. */
  readonly jpegQuality?: number | null;
  /** The picture shows so many labels of that height, one below the other. Their dots come back. */
  readonly strip?: { readonly count: number; readonly height: number };
}

export interface FinishedPicture {
  readonly width: number;
  readonly height: number;
  readonly tempFile: string | null;
  readonly image: Uint8Array | null;
  /** Of the labels of a strip, packed; the size is then that of each. */
  readonly dots?: Uint8Array;
}

export type PictureAnswer = { readonly id: number } & (FinishedPicture | { readonly failure: string });

const finish = async ({
  picture,
  treatment,
  isStored,
  jpegQuality,
  strip,
}: PictureTask): Promise<FinishedPicture> => {
  const isDrawn = picture instanceof ImageBitmap;
  const drawn = isDrawn ? picture : new ImageData(picture.data, picture.width, picture.height);
  const threshold = treatment && onlyThreshold(treatment);
  if (strip) return dotsOfStrip(picture as ImageBitmap, treatment!, strip);
  if (isStored && isDrawn && threshold !== null) return inDots(picture, threshold);
  const treated =
    treatment && changesPicture(treatment) ? treatPicture(await pixelsOf(drawn), treatment) : drawn;
  return (jpegQuality && (await asJpeg(treated, jpegQuality))) || asPixels(treated, isStored);
};

/** The disk may be full: the print queue tries again with the picture that it gets back, and then tells the user. */
const unlessFull = (stored: Promise<string>): Promise<string | null> =>
  stored.catch((error) => {
    console.warn(`pictureWorker: ${error}`);
    return null;
  });

/** As most labels print. */
const inDots = async (picture: ImageBitmap, threshold: number): Promise<FinishedPicture> => {
  const { width, height } = picture;
  const dots = await dotsByThreshold(picture, threshold);
  const tempFile = await unlessFull(storeDots(dots));
  const image = tempFile ? null : unpackOneColour(dots, width, height);
  reuseMemory(dots);
  return { width, height, tempFile, image };
};

const dotsOfStrip = async (
  picture: ImageBitmap,
  treatment: Treatment,
  { count, height }: NonNullable<PictureTask['strip']>,
): Promise<FinishedPicture> => {
  const { width } = picture;
  const ready = { tempFile: null, image: null };
  const threshold = onlyThreshold(treatment);
  if (threshold !== null) {
    const dots = await dotsByThreshold(picture, threshold);
    return { ...ready, width, height, dots: dots.subarray(0, Math.ceil(width / 8) * height * count) };
  }
  const { data } = await pixelsOf(picture);
  const labels = Array.from({ length: count }, (_, number) => {
    const bytes = 4 * width * height;
    const label = new ImageData(data.slice(number * bytes, (number + 1) * bytes), width, height);
    return treatPicture(label, treatment);
  });
  reuseMemory(data as Uint8ClampedArray<ArrayBuffer>);
  const [{ width: treatedWidth, height: treatedHeight }] = labels as [ImageData];
  const packed = labels.map(
    (label) => packOneColour(new Uint8Array(label.data.buffer), label.width, label.height)!,
  );
  return { ...ready, width: treatedWidth, height: treatedHeight, dots: joined(packed) };
};

const asJpeg = async (picture: ImageBitmap | ImageData, quality: number): Promise<FinishedPicture | null> => {
  const { width, height } = picture;
  const tempFile = await unlessFull(storeJpeg(await jpegOf(picture, quality)));
  return tempFile ? { width, height, tempFile, image: null } : null;
};

const asPixels = async (picture: ImageBitmap | ImageData, isStored: boolean): Promise<FinishedPicture> => {
  const { width, height, data } = await pixelsOf(picture);
  const image = new Uint8Array(data.buffer);
  const tempFile = isStored ? await unlessFull(storePicture(image, width, height)) : null;
  if (tempFile) reuseMemory(image);
  return { width, height, tempFile, image: tempFile ? null : image };
};

addEventListener('message', async ({ data }: MessageEvent<PictureTask>) => {
  const answer: PictureAnswer = await finish(data).then(
    (picture) => ({ ...picture, id: data.id }),
    (error: Error) => ({ id: data.id, failure: error.message }),
  );
  const content = 'image' in answer ? (answer.image ?? answer.dots) : null;
  const transfer = content ? [content.buffer] : [];
  postMessage(answer, { transfer });
  if (data.picture instanceof ImageBitmap) data.picture.close();
});
