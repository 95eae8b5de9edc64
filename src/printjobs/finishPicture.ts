import type { FinishedPicture, PictureAnswer, PictureTask } from './pictureWorker';

/** Finishing a label takes longer than drawing it: two workers keep up with the page. */
const WORKERS = 2;
/** A worker keeps the memory of labels that have long been printed: after so many, a new one takes its place. */
const MOST_PICTURES = 150;
/** Without work they end. */
const IDLE_MS = 30_000;

interface Waiting {
  readonly worker: Worker;
  resolve(picture: FinishedPicture): void;
  reject(failure: Error): void;
}

/** Those that take pictures, each in its turn. */
let workers: Worker[] = [];
/** They finish what they were given. */
const replaced = new Set<Worker>();
let ending: ReturnType<typeof setTimeout> | undefined;
let lastId = 0;
const waiting = new Map<number, Waiting>();

/** Has a worker finish a picture, whose pixels are no longer there afterwards. */
export const finishPicture = (task: Omit<PictureTask, 'id'>): Promise<FinishedPicture> =>
  new Promise((resolve, reject) => {
    clearTimeout(ending);
    const id = ++lastId;
    const worker = workerFor(id);
    waiting.set(id, { worker, resolve, reject });
    const { picture } = task;
    const content = picture instanceof ImageBitmap ? picture : picture.data.buffer;
    worker.postMessage({ ...task, id }, [content]);
  });

const workerFor = (id: number): Worker => {
  const place = id % WORKERS;
  const known = workers[place];
  if (known && Math.floor(id / WORKERS) % MOST_PICTURES > 0) return known;
  if (known) {
    replaced.add(known);
    endReplaced();
  }
  workers[place] = startWorker();
  return workers[place];
};

const startWorker = (): Worker => {
  const started = new Worker(new URL('./pictureWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<PictureAnswer>) => {
    const task = waiting.get(data.id)!;
    waiting.delete(data.id);
    endReplaced();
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

const endReplaced = (): void => {
  const busy = new Set([...waiting.values()].map(({ worker }) => worker));
  for (const worker of replaced) {
    if (busy.has(worker)) continue;
    worker.terminate();
    replaced.delete(worker);
  }
};

const endWorkers = (): void => {
  for (const worker of [...Object.values(workers), ...replaced]) worker.terminate();
  workers = [];
  replaced.clear();
};
