import { storePicture } from '../model/window/printJobTransfer';
import { type Treatment, treatPicture } from './treatment';

// Runs beside the page: while it finishes one label, the page draws the next.

export interface PictureTask {
  readonly id: number;
  readonly picture: ImageBitmap | ImageData;
  /** Null for a picture that is ready to print. */
  readonly treatment: Treatment | null;
  /** Whether the picture goes into a temporary file, or back to the page. It also comes back when that fails. */
  readonly isStored: boolean;
}

export interface FinishedPicture {
  readonly width: number;
  readonly height: number;
  readonly tempFile: string | null;
  readonly image: Uint8Array | null;
}

export type PictureAnswer = { readonly id: number } & (FinishedPicture | { readonly failure: string });

const finish = async ({ picture: given, treatment, isStored }: PictureTask): Promise<FinishedPicture> => {
  const drawn = given instanceof ImageBitmap ? read(given) : given;
  const picture = treatment ? treatPicture(drawn, treatment) : drawn;
  const size = { width: picture.width, height: picture.height };
  const image = new Uint8Array(picture.data.buffer);
  if (!isStored) return { ...size, image, tempFile: null };
  try {
    return { ...size, image: null, tempFile: await storePicture(image, size.width, size.height) };
  } catch (error) {
    // The disk may be full: the print queue tries again, and then tells the user.
    console.warn(`pictureWorker: ${error}`);
    return { ...size, image, tempFile: null };
  }
};

/** Reading takes as long as drawing, so it is done here and not in the page. */
const read = (bitmap: ImageBitmap): ImageData => {
  const { width, height } = bitmap;
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(bitmap, 0, 0);
  bitmap.close();
  return context.getImageData(0, 0, width, height);
};

addEventListener('message', async ({ data }: MessageEvent<PictureTask>) => {
  const answer: PictureAnswer = await finish(data).then(
    (picture) => ({ ...picture, id: data.id }),
    (error: Error) => ({ id: data.id, failure: error.message }),
  );
  const transfer = 'image' in answer && answer.image ? [answer.image.buffer] : [];
  postMessage(answer, { transfer });
});
