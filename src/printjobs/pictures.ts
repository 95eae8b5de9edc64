import type { FinishedPicture, PictureAnswer, PictureTask } from './pictureWorker';

let worker: Worker | undefined;
let lastId = 0;
const waiting = new Map<number, { resolve(picture: FinishedPicture): void; reject(failure: Error): void }>();

/** Has the worker finish a picture, whose pixels are no longer there afterwards. */
export const finishPicture = (
  { data: pixels, width, height }: ImageData,
  how: Pick<PictureTask, 'treatment' | 'isStored'>,
): Promise<FinishedPicture> =>
  new Promise((resolve, reject) => {
    worker ??= startWorker();
    const id = ++lastId;
    waiting.set(id, { resolve, reject });
    const task: PictureTask = { ...how, id, pixels: pixels as PictureTask['pixels'], width, height };
    worker.postMessage(task, [task.pixels.buffer]);
  });

const startWorker = (): Worker => {
  const started = new Worker(new URL('./pictureWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<PictureAnswer>) => {
    const task = waiting.get(data.id)!;
    waiting.delete(data.id);
    if ('failure' in data) task.reject(new Error(data.failure));
    else task.resolve(data);
  };
  // It could not be loaded, or has run out of memory: the next picture gets a new one.
  started.onerror = (event) => {
    event.preventDefault();
    started.terminate();
    worker = undefined;
    for (const { reject } of waiting.values())
      reject(new Error(event.message || 'Pictures can not be prepared'));
    waiting.clear();
  };
  return started;
};
