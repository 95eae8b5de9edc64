/*
 * Turns a camera still into a cropped photo and a report on its quality. `captureFace` queues the
 * work of `photoOf`, which loads the models, finds the face, levels the eyes, crops around the
 * head and, if wanted, replaces the background. The order matters: the crop is reckoned in the
 * turned picture, and the person is looked for only inside the crop. Failures come back as a
 * result with an `error` code, not as a rejection.
 */
import { SerialQueue } from '../../../lib/serialQueue';
import { type FaceCaptureConfig, mergeConfig } from './config';
import {
  adjustLandmarksForRotation,
  calculatePaddedBoundingBox,
  type FaceLandmarks,
  landmarksOf,
  rollAngle,
} from './geometry';
import { findPerson, initializeModels } from './models';
import { cropPicture, loadStill, pixelsOf, replaceBackground, turnPicture } from './pictures';
import { analyzeQuality, failedReport, type QualityReport } from './quality';
import { searchFace } from './search';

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
  // The clock starts before the queue, so the time includes waiting for earlier photos.
  const begun = performance.now();
  const timed = (result: Omit<FaceCaptureResult, 'processingTimeMs'>): FaceCaptureResult => ({
    ...result,
    processingTimeMs: Math.round(performance.now() - begun),
  });
  try {
    return timed(await captures.add(() => photoOf(still, config)));
  } catch (error) {
    console.error('captureFace:', error);
    // A failed model load arrives as `MODEL_LOAD_FAILED`, and the next call loads them again.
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
  // A search that threw ends here too, since `landmarksIn` turns it into null.
  if (!found)
    return { processedImage: null, report: failedReport(false, originalDimensions), error: 'FACE_NOT_FOUND' };

  const angle = rollAngle(found);
  const isLevel = Math.abs(angle) <= LEVEL_DEGREES;
  // A roll of 12 degrees is undone by turning by -12, while one of 0.4 stays. The landmarks need
  // the size before turning, because `adjustLandmarksForRotation` works out the larger canvas
  // itself.
  const picture = isLevel ? original : turnPicture(original, -angle);
  const face = isLevel ? found : adjustLandmarksForRotation(found, -angle, original);
  const crop = calculatePaddedBoundingBox(face.boundingBox, picture, settings);
  const cropped = cropPicture(picture, crop);
  const cutOut = await withoutBackground(cropped, settings.backgroundMode);
  // Without a mask there is still a photo, with its background.
  const photo = cutOut ?? cropped;

  const report = analyzeQuality(pixelsOf(photo), face.boundingBox, crop, settings.qualityGates, {
    faceDetected: true,
    eyesDetected: true,
    segmentationApplied: cutOut !== null,
    originalDimensions,
    processedDimensions: { width: photo.width, height: photo.height },
    rotationApplied: angle,
  });
  // JPEG has no transparency. The 0.9 counts for JPEG alone; PNG ignores it.
  const type = settings.backgroundMode === 'transparent' ? 'image/png' : 'image/jpeg';
  return { processedImage: photo.toDataURL(type, 0.9), report };
};

const landmarksIn = async (picture: HTMLCanvasElement): Promise<FaceLandmarks | null> => {
  try {
    const points = await searchFace(picture);
    return points && landmarksOf(points, picture);
  } catch (error) {
    console.error('Face detection failed:', error);
    return null;
  }
};

/** The model's own: in pictures of some other widths it takes everything for the person. */
const SEGMENTER_VIEW = { width: 256, height: 256 };

/** Null when the background stays. */
const withoutBackground = async (
  picture: HTMLCanvasElement,
  mode: string,
): Promise<HTMLCanvasElement | null> => {
  if (mode !== 'white' && mode !== 'transparent') return null;
  try {
    const whole = { x: 0, y: 0, width: picture.width, height: picture.height };
    // The whole crop goes in, only scaled, so that the mask covers all of it.
    const mask = await findPerson(cropPicture(picture, whole, SEGMENTER_VIEW));
    return mask && replaceBackground(picture, mask, mode === 'white');
  } catch (error) {
    console.error('Segmentation failed:', error);
    return null;
  }
};
