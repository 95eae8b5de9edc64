import type { FinishedPicture, PictureAnswer, PictureTask } from './pictureWorker';

/** Finishing a label takes longer than drawing it: two workers keep up with the page. */
const WORKERS = 2;
/** Workers keep the memory of labels that have long been printed. Without work they end. */
const IDLE_MS = 30_000;
let workers: Worker[] = [];
let ending: ReturnType<typeof setTimeout> | undefined;
let lastId = 0;
const waiting = new Map<number, { resolve(picture: FinishedPicture): void; reject(failure: Error): void }>();

/** Has a worker finish a picture, whose pixels are no longer there afterwards. */
export const finishPicture = (task: Omit<PictureTask, 'id'>): Promise<FinishedPicture> =>
  new Promise((resolve, reject) => {
    clearTimeout(ending);
    const id = ++lastId;
    workers[id % WORKERS] ??= startWorker();
    waiting.set(id, { resolve, reject });
    const { picture } = task;
    const content = picture instanceof ImageBitmap ? picture : picture.data.buffer;
    workers[id % WORKERS]!.postMessage({ ...task, id }, [content]);
  });

const startWorker = (): Worker => {
  const started = new Worker(new URL('./pictureWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<PictureAnswer>) => {
    const task = waiting.get(data.id)!;
    waiting.delete(data.id);
    if (waiting.size === 0) ending = setTimeout(endWorkers, IDLE_MS);
    if ('failure' in data) task.reject(new Error(data.failure));
    else task.resolve(data);
  };
  // It could not be loaded, or has run out of memory: the next pictures get new ones.
  started.onerror = (event) => {
    event.preventDefault();
    endWorkers();
    for (const { reject } of waiting.values())
      reject(new Error(event.message || 'Pictures can not be prepared'));
    waiting.clear();
  };
  return started;
};

const endWorkers = (): void => {
  for (const worker of Object.values(workers)) worker.terminate();
  workers = [];
};
