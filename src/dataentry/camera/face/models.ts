import type { Point } from './geometry';
import type { ModelAnswer, ModelTask } from './modelWorker';

// The models that find a face and the person around it. They come with the program, load with the first photo and stay
// as long as the window. Each answers one question at a time.

interface Models {
  readonly mesh: Worker;
  readonly segmentation: Worker;
}

let models: Promise<Models> | null = null;

/** A failed load is tried again with the next photo. */
export const initializeModels = (): Promise<Models> => {
  models ??= loadModels().catch((error) => {
    models = null;
    console.error('initializeModels:', error);
    throw new Error('MODEL_LOAD_FAILED');
  });
  return models;
};

const loadModels = async (): Promise<Models> => {
  const [mesh, segmentation] = [startWorker(), startWorker()];
  try {
    await Promise.all([
      ask(mesh, { model: 'face_mesh' }),
      ask(segmentation, { model: 'selfie_segmentation' }),
    ]);
  } catch (error) {
    mesh.terminate();
    segmentation.terminate();
    throw error;
  }
  return { mesh, segmentation };
};

const startWorker = () => new Worker(new URL('./modelWorker.ts', import.meta.url));

const ask = (worker: Worker, task: ModelTask): Promise<ModelAnswer> =>
  new Promise((answered, failed) => {
    worker.onmessage = ({ data }: MessageEvent<ModelAnswer>) =>
      data.failure ? failed(new Error(data.failure)) : answered(data);
    worker.onerror = (event) => {
      event.preventDefault();
      failed(new Error(event.message || 'The model did not load'));
    };
    worker.postMessage(task, task.picture ? [task.picture] : []);
  });

/** The points of the face, as fractions of the picture's size; null without a face. */
export const findFace = async (picture: HTMLCanvasElement): Promise<readonly Point[] | null> => {
  const { mesh } = await initializeModels();
  const { points } = await ask(mesh, { model: 'face_mesh', picture: await createImageBitmap(picture) });
  return points ?? null;
};

/** A mask that is opaque where the person is. */
export const findPerson = async (picture: HTMLCanvasElement): Promise<ImageBitmap | null> => {
  const { segmentation } = await initializeModels();
  const task: ModelTask = { model: 'selfie_segmentation', picture: await createImageBitmap(picture) };
  return (await ask(segmentation, task)).mask ?? null;
};
