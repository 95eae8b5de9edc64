import { SerialQueue } from '../../../lib/serialQueue';
import { type FaceCaptureConfig, mergeConfig } from './config';
import {
  adjustLandmarksForRotation,
  calculatePaddedBoundingBox,
  type FaceLandmarks,
  landmarksOf,
  type Point,
  rollAngle,
} from './geometry';
import { findFace, findPerson, initializeModels } from './models';
import { cropPicture, loadStill, pixelsOf, replaceBackground, turnPicture } from './pictures';
import { analyzeQuality, failedReport, type QualityReport } from './quality';

export interface FaceCaptureResult {
  /** Null when there is none: then `error` says why. */
  readonly processedImage: string | null;
  readonly report: QualityReport;
  readonly processingTimeMs: number;
  readonly error?: string;
}

/** Eyes this close to level stay as they are. */
const LEVEL_DEGREES = 0.5;

/** The models look at one picture at a time. */
const captures = new SerialQueue();

/** Makes a photo for a label of a camera's picture: the head upright, cropped, without its background. */
export const captureFace = async (still: string, config: FaceCaptureConfig): Promise<FaceCaptureResult> => {
  const begun = performance.now();
  const timed = (result: Omit<FaceCaptureResult, 'processingTimeMs'>): FaceCaptureResult => ({
    ...result,
    processingTimeMs: Math.round(performance.now() - begun),
  });
  try {
    return timed(await captures.add(() => photoOf(still, config)));
  } catch (error) {
    console.error('captureFace:', error);
    const code = (error as Error)?.message || 'PROCESSING_ERROR';
    return timed({ processedImage: null, report: failedReport(true), error: code });
  }
};

const photoOf = async (
  still: string,
  config: FaceCaptureConfig,
): Promise<Omit<FaceCaptureResult, 'processingTimeMs'>> => {
  const settings = mergeConfig(config);
  await initializeModels();
  const original = await loadStill(still);
  const originalDimensions = { width: original.width, height: original.height };
  const found = await landmarksIn(original);
  if (!found)
    return { processedImage: null, report: failedReport(false, originalDimensions), error: 'FACE_NOT_FOUND' };

  const angle = rollAngle(found);
  const isLevel = Math.abs(angle) <= LEVEL_DEGREES;
  const picture = isLevel ? original : turnPicture(original, -angle);
  const face = isLevel ? found : adjustLandmarksForRotation(found, -angle, original);
  const crop = calculatePaddedBoundingBox(face.boundingBox, picture, settings);
  const cropped = cropPicture(picture, crop);
  const cutOut = await withoutBackground(cropped, settings.backgroundMode);
  const photo = cutOut ?? cropped;

  const report = analyzeQuality(pixelsOf(photo), face.boundingBox, crop, settings.qualityGates, {
    faceDetected: true,
    eyesDetected: true,
    segmentationApplied: cutOut !== null,
    originalDimensions,
    processedDimensions: { width: photo.width, height: photo.height },
    rotationApplied: angle,
  });
  const type = settings.backgroundMode === 'transparent' ? 'image/png' : 'image/jpeg';
  return { processedImage: photo.toDataURL(type, 0.9), report };
};

const landmarksIn = async (picture: HTMLCanvasElement): Promise<FaceLandmarks | null> => {
  try {
    const points = (await findFace(picture)) ?? (await findFaceInMiddle(picture));
    return points && landmarksOf(points, picture);
  } catch (error) {
    console.error('Face detection failed:', error);
    return null;
  }
};

/** A head that is far away is too small for the model in a wide picture. */
const findFaceInMiddle = async (picture: HTMLCanvasElement): Promise<readonly Point[] | null> => {
  const { width, height } = picture;
  if (width <= height) return null;
  const left = Math.round((width - height) / 2);
  const points = await findFace(cropPicture(picture, { x: left, y: 0, width: height, height }));
  return points?.map(({ x, y }) => ({ x: (left + x * height) / width, y })) ?? null;
};

/** Null when the background stays. */
const withoutBackground = async (
  picture: HTMLCanvasElement,
  mode: string,
): Promise<HTMLCanvasElement | null> => {
  if (mode !== 'white' && mode !== 'transparent') return null;
  try {
    const mask = await findPerson(picture);
    return mask && replaceBackground(picture, mask, mode === 'white');
  } catch (error) {
    console.error('Segmentation failed:', error);
    return null;
  }
};
