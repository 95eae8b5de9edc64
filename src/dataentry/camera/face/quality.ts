/*
 * Measures a photo's brightness, sharpness, face coverage and roll angle and holds each against
 * its gate. analyzeQuality takes numbers from the pixel and rectangle functions, lets
 * createQualityMetric turn all but the roll into a verdict with a message, and passes the metadata
 * through as it came. failedReport builds a report of the same shape without measuring, so readers
 * handle both alike. Nothing here keeps state or changes the pixels.
 */
import type { QualityGates, Range } from './config';
import type { Rectangle, Size } from './geometry';

// How good a photo is. The report helps whoever sets up a camera; no photo is refused for it.

export interface QualityMetric {
  readonly value: number;
  readonly passed: boolean;
  /**
   * For the roll angle a single number is the highest value that passes, for the other metrics the
   * lowest. A range includes both of its ends.
   */
  readonly threshold: number | Range;
  readonly message: string;
}

export interface CaptureMetadata {
  readonly faceDetected: boolean;
  readonly eyesDetected: boolean;
  readonly segmentationApplied: boolean;
  readonly originalDimensions: Size;
  readonly processedDimensions: Size;
  readonly rotationApplied: number;
}

export interface QualityReport {
  readonly passed: boolean;
  readonly metrics: Readonly<
    Record<'brightness' | 'sharpness' | 'faceCoverage' | 'rollAngle', QualityMetric>
  >;
  readonly metadata: CaptureMetadata;
}

/** A picture as four bytes a pixel: red, green, blue, opacity. */
export interface PixelImage extends Size {
  readonly data: Uint8ClampedArray;
}

export const analyzeQuality = (
  photo: PixelImage,
  face: Rectangle,
  crop: Rectangle,
  gates: QualityGates,
  metadata: CaptureMetadata,
): QualityReport => {
  // Without its sign, so that turns of -5 and 5 degrees meet the same gate.
  const roll = Math.abs(metadata.rotationApplied);
  // The roll is judged in place because its gate is a maximum, while createQualityMetric takes a
  // single number as a minimum.
  const metrics = {
    brightness: createQualityMetric('Brightness', analyzeBrightness(photo), gates.minBrightness),
    sharpness: createQualityMetric('Sharpness', analyzeSharpness(photo), gates.minSharpness),
    faceCoverage: createQualityMetric('Face coverage', calculateFaceCoverage(face, crop), gates.faceCoverage),
    rollAngle: {
      value: roll,
      passed: roll <= gates.maxRollAngle,
      threshold: gates.maxRollAngle,
      message: `Roll angle after correction (${roll.toFixed(1)}°)`,
    },
  };
  return { passed: Object.values(metrics).every(({ passed }) => passed), metrics, metadata };
};

const createQualityMetric = (name: string, value: number, threshold: number | Range): QualityMetric => {
  // Rounded for the message only; the comparison uses the full value. So 49.96 against a minimum
  // of 50 fails and reads "too low (50.0 < 50)".
  const written = value.toFixed(1);
  if (typeof threshold === 'number') {
    const passed = value >= threshold;
    const verdict = passed
      ? `acceptable (${written} >= ${threshold})`
      : `too low (${written} < ${threshold})`;
    return { value, passed, threshold, message: `${name} is ${verdict}` };
  }
  const { min, max } = threshold;
  const passed = value >= min && value <= max;
  const verdict = passed
    ? `within range (${written} between ${min}-${max})`
    : `outside range (${written} not between ${min}-${max})`;
  return { value, passed, threshold, message: `${name} is ${verdict}` };
};

/**
 * The weights add up to 1, so grey stays between 0 and 255. Opacity plays no part here.
 */
const greyOf = ({ width, height, data }: PixelImage): Float32Array => {
  const grey = new Float32Array(width * height);
  for (let i = 0; i < grey.length; i++)
    grey[i] = 0.299 * data[i * 4]! + 0.587 * data[i * 4 + 1]! + 0.114 * data[i * 4 + 2]!;
  return grey;
};

/** The mean of what can be seen. */
const analyzeBrightness = (photo: PixelImage): number => {
  let sum = 0;
  let count = 0;
  for (const [i, value] of greyOf(photo).entries()) {
    // A cleared background has zeros in all four bytes and would pull the mean down as black.
    // Pixels that are partly opaque count in full.
    if (photo.data[i * 4 + 3] === 0) continue;
    sum += value;
    count++;
  }
  // With no visible pixel this gives 0 instead of dividing by zero.
  return count && sum / count;
};

/** How much neighbouring pixels differ, up to 100. */
const analyzeSharpness = (photo: PixelImage): number => {
  const { width, height } = photo;
  // Only pixels with four neighbours are measured, and a smaller picture has none.
  if (width < 3 || height < 3) return 0;
  const grey = greyOf(photo);
  let sum = 0;
  for (let y = 1; y < height - 1; y++)
    for (let x = 1; x < width - 1; x++) {
      const i = y * width + x;
      // Zero on an even area. A pixel that is 10 brighter than all four neighbours gives 40, and
      // squaring makes that 1600, so darker and brighter spots don't cancel out.
      const response = 4 * grey[i]! - grey[i - width]! - grey[i + width]! - grey[i - 1]! - grey[i + 1]!;
      sum += response * response;
    }
  // The mean over the inner pixels, divided by 100: a mean of 1600 gives 16, and from 10000 on it
  // stays at 100.
  return Math.min(100, sum / ((width - 2) * (height - 2)) / 100);
};

const calculateFaceCoverage = (face: Rectangle, crop: Rectangle): number => {
  // The length that both rectangles share along one axis: 10 to 50 and 20 to 100 share 30. Apart,
  // the difference is negative and must become 0, or two negative lengths would multiply to a
  // positive area.
  const shared = (from: 'x' | 'y', size: 'width' | 'height') =>
    Math.max(
      0,
      Math.min(face[from] + face[size], crop[from] + crop[size]) - Math.max(face[from], crop[from]),
    );
  const area = crop.width * crop.height;
  // The share of the crop that the face fills, not the reverse: a face of 40 by 50 inside a crop
  // of 100 by 100 gives 0.2. An empty crop gives 0.
  return area && (shared('x', 'width') * shared('y', 'height')) / area;
};

const none: Size = { width: 0, height: 0 };

/** The report of a picture that became no photo of a face. */
export const failedReport = (faceDetected: boolean, originalDimensions: Size = none): QualityReport => {
  // Set to failed by hand, since a value of 0 would pass a threshold of 0. The thresholds only
  // fill the shape; they aren't the configured gates.
  const metric = (threshold: number | Range): QualityMetric => ({
    value: 0,
    passed: false,
    threshold,
    message: 'Processing failed',
  });
  return {
    passed: false,
    metrics: {
      brightness: metric(0),
      sharpness: metric(0),
      faceCoverage: metric({ min: 0, max: 1 }),
      rollAngle: metric(0),
    },
    metadata: {
      faceDetected,
      eyesDetected: false,
      segmentationApplied: false,
      originalDimensions,
      processedDimensions: none,
      rotationApplied: 0,
    },
  };
};
