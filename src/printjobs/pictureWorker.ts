import { storePicture } from '../model/window/printJobTransfer';
import { readBitmap } from './readBitmap';
import { type Treatment, treatPicture } from './treatment';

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
}

export interface FinishedPicture {
  readonly width: number;
  readonly height: number;
  readonly tempFile: string | null;
  readonly image: Uint8Array | null;
}

export type PictureAnswer = { readonly id: number } & (FinishedPicture | { readonly failure: string });

const finish = async (task: PictureTask): Promise<FinishedPicture> => {
  const { treatment, isStored } = task;
  const drawn =
    task.picture instanceof ImageBitmap
      ? readBitmap(task.picture)
      : new ImageData(task.picture.data, task.picture.width, task.picture.height);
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

addEventListener('message', async ({ data }: MessageEvent<PictureTask>) => {
  const answer: PictureAnswer = await finish(data).then(
    (picture) => ({ ...picture, id: data.id }),
    (error: Error) => ({ id: data.id, failure: error.message }),
  );
  const transfer = 'image' in answer && answer.image ? [answer.image.buffer] : [];
  postMessage(answer, { transfer });
});
