import { unpackOneColour } from '../lib/oneColour';
import { storeDots, storeJpeg, storePicture } from '../model/window/printJobTransfer';
import { dotsByThreshold, jpegOf, pixelsOf } from './drawnPicture';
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
}

export interface FinishedPicture {
  readonly width: number;
  readonly height: number;
  readonly tempFile: string | null;
  readonly image: Uint8Array | null;
}

export type PictureAnswer = { readonly id: number } & (FinishedPicture | { readonly failure: string });

const finish = async (task: PictureTask): Promise<FinishedPicture> => {
  const { treatment, isStored, jpegQuality } = task;
  const drawn =
    task.picture instanceof ImageBitmap
      ? task.picture
      : new ImageData(task.picture.data, task.picture.width, task.picture.height);
  // The disk may be full: the print queue tries again, and then tells the user.
  const tellFailure = (error: unknown) => console.warn(`pictureWorker: ${error}`);
  const threshold = treatment && onlyThreshold(treatment);
  if (isStored && drawn instanceof ImageBitmap && threshold !== null) {
    const { width, height } = drawn;
    const dots = dotsByThreshold(drawn, threshold);
    const tempFile = await storeDots(dots).catch(tellFailure);
    return tempFile
      ? { width, height, image: null, tempFile }
      : { width, height, image: unpackOneColour(dots, width, height), tempFile: null };
  }
  const picture = treatment && changesPicture(treatment) ? treatPicture(pixelsOf(drawn), treatment) : drawn;
  const size = { width: picture.width, height: picture.height };
  if (jpegQuality) {
    const tempFile = await storeJpeg(await jpegOf(picture, jpegQuality)).catch(tellFailure);
    if (tempFile) return { ...size, image: null, tempFile };
  }
  const image = new Uint8Array(pixelsOf(picture).data.buffer);
  const tempFile = isStored && (await storePicture(image, size.width, size.height).catch(tellFailure));
  return tempFile ? { ...size, image: null, tempFile } : { ...size, image, tempFile: null };
};

addEventListener('message', async ({ data }: MessageEvent<PictureTask>) => {
  const answer: PictureAnswer = await finish(data).then(
    (picture) => ({ ...picture, id: data.id }),
    (error: Error) => ({ id: data.id, failure: error.message }),
  );
  const transfer = 'image' in answer && answer.image ? [answer.image.buffer] : [];
  postMessage(answer, { transfer });
  if (data.picture instanceof ImageBitmap) data.picture.close();
});
