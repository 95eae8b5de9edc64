import type { FaceMesh } from '@mediapipe/face_mesh';
import type { SelfieSegmentation } from '@mediapipe/selfie_segmentation';
import type { Point } from './geometry';

// Runs one model beside the page, which stays usable while it loads and looks at pictures. The model's own scripts load
// each other here, which only a worker that is no module lets them do.

export interface ModelTask {
  readonly model: 'face_mesh' | 'selfie_segmentation';
  /** Without one the model only loads. */
  readonly picture?: ImageBitmap;
}

export interface ModelAnswer {
  /** Of the face, as fractions of the picture's size. */
  readonly points?: readonly Point[] | null;
  /** Opaque where the person is. */
  readonly mask?: ImageBitmap | null;
  readonly failure?: string;
}

declare const importScripts: (path: string) => void;
declare const self: {
  FaceMesh: typeof FaceMesh;
  SelfieSegmentation: typeof SelfieSegmentation;
};

type Look = (picture: OffscreenCanvas) => Promise<ModelAnswer>;

const load = async (model: ModelTask['model']): Promise<Look> => {
  const locateFile = (file: string) => `/assets/facekit/${model}/${file}`;
  Object.assign(self, { window: self, document: pageForScripts });
  importScripts(locateFile(`${model}.js`));
  return model === 'face_mesh' ? loadMesh(locateFile) : loadSegmentation(locateFile);
};

/** All that the model's scripts ask of a page: to load further ones, and canvases. */
const pageForScripts = Object.assign(new EventTarget(), {
  createElement: (name: string) => {
    if (name === 'canvas') return new OffscreenCanvas(1, 1);
    return Object.assign(new EventTarget(), {
      src: '',
      setAttribute(key: string, value: string) {
        if (key === 'src') this.src = value;
      },
    });
  },
  body: {
    appendChild: (script: EventTarget & { src: string }) => {
      importScripts(script.src);
      setTimeout(() => script.dispatchEvent(new Event('load')));
    },
  },
});

/** A graphics card is faster only after seconds of preparation, which pay for films. */
const forStills = { useCpuInference: true };

type LocateFile = (file: string) => string;

const loadMesh = async (locateFile: LocateFile): Promise<Look> => {
  const mesh = new self.FaceMesh({ locateFile });
  mesh.setOptions({ maxNumFaces: 1, refineLandmarks: false, ...forStills });
  await mesh.initialize();
  let points: readonly Point[] | null = null;
  mesh.onResults(({ multiFaceLandmarks }) => {
    points = multiFaceLandmarks?.[0]?.map(({ x, y }) => ({ x, y })) ?? null;
  });
  const look = (picture: OffscreenCanvas) => mesh.send({ image: picture as unknown as HTMLCanvasElement });
  return async (picture) => {
    await look(picture);
    return { points };
  };
};

const loadSegmentation = async (locateFile: LocateFile): Promise<Look> => {
  const segmentation = new self.SelfieSegmentation({ locateFile });
  segmentation.setOptions({ modelSelection: 0, ...forStills });
  await segmentation.initialize();
  let mask: ImageBitmap | null = null;
  segmentation.onResults(({ segmentationMask }) => {
    mask = (segmentationMask as ImageBitmap | undefined) ?? null;
  });
  const look = (picture: OffscreenCanvas) =>
    segmentation.send({ image: picture as unknown as HTMLCanvasElement });
  return async (picture) => {
    await look(picture);
    return { mask: mask && (await createImageBitmap(mask)) };
  };
};

const canvasOf = (
  width: number,
  height: number,
  paint: (context: OffscreenCanvasRenderingContext2D) => void,
) => {
  const canvas = new OffscreenCanvas(width, height);
  paint(canvas.getContext('2d')!);
  return canvas;
};

const emptyPicture = () => canvasOf(64, 64, (context) => context.fillRect(0, 0, 64, 64));

let loaded: Promise<Look> | undefined;
/** One picture at a time. */
let working: Promise<unknown> = Promise.resolve();

const answer = async ({ model, picture }: ModelTask): Promise<void> => {
  loaded ??= load(model);
  const look = await loaded;
  const result = picture
    ? await look(canvasOf(picture.width, picture.height, (context) => context.drawImage(picture, 0, 0)))
    : {};
  postMessage(result, { transfer: result.mask ? [result.mask] : [] });
  // The first picture takes longest. After a face, the next one would be looked for where that one was; a reset would
  // take seconds.
  if (result.points !== null) await look(emptyPicture());
};

addEventListener('message', ({ data }: MessageEvent<ModelTask>) => {
  working = working
    .then(() => answer(data))
    .catch((error) => postMessage({ failure: String(error) } satisfies ModelAnswer));
});
