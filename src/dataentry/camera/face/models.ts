import type { FaceMesh } from '@mediapipe/face_mesh';
import type { SelfieSegmentation } from '@mediapipe/selfie_segmentation';
import type { Point } from './geometry';

// The models that find a face and the person around it. They come with the program, load with the first photo and stay
// as long as the window.

interface Models {
  readonly mesh: FaceMesh;
  readonly segmentation: SelfieSegmentation;
}

declare global {
  interface Window {
    FaceMesh: typeof FaceMesh;
    SelfieSegmentation: typeof SelfieSegmentation;
  }
}

const folder = '/assets/facekit';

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
  // One after the other: both leave their parts in the same global places.
  await loadScript(`${folder}/face_mesh/face_mesh.js`);
  const mesh = new window.FaceMesh({ locateFile: (file) => `${folder}/face_mesh/${file}` });
  mesh.setOptions({ maxNumFaces: 1, refineLandmarks: false });
  await mesh.initialize();
  await loadScript(`${folder}/selfie_segmentation/selfie_segmentation.js`);
  const segmentation = new window.SelfieSegmentation({
    locateFile: (file) => `${folder}/selfie_segmentation/${file}`,
  });
  segmentation.setOptions({ modelSelection: 0 });
  await segmentation.initialize();
  return { mesh, segmentation };
};

const loadScript = (src: string): Promise<void> =>
  new Promise((loaded, failed) => {
    const script = document.createElement('script');
    script.onload = () => loaded();
    script.onerror = () => failed(new Error(`${src} did not load`));
    script.src = src;
    document.head.append(script);
  });

/** The points of the face, as fractions of the picture's size; null without a face. */
export const findFace = async (picture: HTMLCanvasElement): Promise<readonly Point[] | null> => {
  const { mesh } = await initializeModels();
  let points: readonly Point[] | null = null;
  mesh.onResults(({ multiFaceLandmarks }) => {
    points = multiFaceLandmarks?.[0] ?? null;
  });
  // Else it looks for the face where the one before it was. A reset would take seconds.
  await mesh.send({ image: emptyPicture() });
  await mesh.send({ image: picture });
  return points;
};

const emptyPicture = (): HTMLCanvasElement => {
  const canvas = document.createElement('canvas');
  canvas.width = 64;
  canvas.height = 64;
  canvas.getContext('2d')!.fillRect(0, 0, canvas.width, canvas.height);
  return canvas;
};

/** Calls back with a mask that is opaque where the person is. It is gone afterwards. */
export const withPerson = async (
  picture: HTMLCanvasElement,
  use: (mask: CanvasImageSource) => void,
): Promise<void> => {
  const { segmentation } = await initializeModels();
  segmentation.onResults(({ segmentationMask }) => {
    if (segmentationMask) use(segmentationMask);
  });
  await segmentation.send({ image: picture });
};
