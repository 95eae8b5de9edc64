import type { FaceCaptureSettings } from './config';

// Where a face is in its picture, and what of the picture becomes the photo. In pixels, angles in degrees clockwise.

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Rectangle extends Point, Size {}

export interface FaceLandmarks {
  /** On the picture's left and right, not the person's. */
  readonly leftEye: Point;
  readonly rightEye: Point;
  readonly boundingBox: Rectangle;
}

const leftEyePoints = [33, 7, 163, 144, 145, 153, 154, 155, 133, 173, 157, 158, 159, 160, 161, 246];
const rightEyePoints = [362, 382, 381, 380, 374, 373, 390, 249, 263, 466, 388, 387, 386, 385, 384, 398];

/** Of the points of a face mesh, which are fractions of the picture's size. */
export const landmarksOf = (points: readonly Point[], { width, height }: Size): FaceLandmarks => {
  const middle = (indices: readonly number[]): Point => {
    const sum = (axis: 'x' | 'y') =>
      indices.reduce((total, index) => total + (points[index]?.[axis] ?? 0), 0);
    return { x: (sum('x') / indices.length) * width, y: (sum('y') / indices.length) * height };
  };
  const xs = points.map(({ x }) => x * width);
  const ys = points.map(({ y }) => y * height);
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return {
    leftEye: middle(leftEyePoints),
    rightEye: middle(rightEyePoints),
    boundingBox: { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y },
  };
};

/** Positive when the eye on the right lies lower. */
export const rollAngle = ({ leftEye, rightEye }: FaceLandmarks): number =>
  (Math.atan2(rightEye.y - leftEye.y, rightEye.x - leftEye.x) * 180) / Math.PI;

/** The size of a picture that holds all of a turned one. */
export const turnedSize = ({ width, height }: Size, angle: number): Size => {
  const [sin, cos] = [Math.abs(Math.sin(radians(angle))), Math.abs(Math.cos(radians(angle)))];
  return { width: Math.ceil(width * cos + height * sin), height: Math.ceil(width * sin + height * cos) };
};

/** The landmarks in the picture turned about its middle. */
export const adjustLandmarksForRotation = (
  { leftEye, rightEye, boundingBox }: FaceLandmarks,
  angle: number,
  before: Size,
): FaceLandmarks => {
  const after = turnedSize(before, angle);
  const [sin, cos] = [Math.sin(radians(angle)), Math.cos(radians(angle))];
  const turn = (point: Point): Point => {
    const [x, y] = [point.x - before.width / 2, point.y - before.height / 2];
    return { x: x * cos - y * sin + after.width / 2, y: x * sin + y * cos + after.height / 2 };
  };
  const { width, height } = boundingBox;
  const middle = turn(middleOf(boundingBox));
  return {
    leftEye: turn(leftEye),
    rightEye: turn(rightEye),
    boundingBox: { x: middle.x - width / 2, y: middle.y - height / 2, width, height },
  };
};

export const radians = (degrees: number): number => (degrees * Math.PI) / 180;

const middleOf = ({ x, y, width, height }: Rectangle): Point => ({ x: x + width / 2, y: y + height / 2 });

const USUAL_ROOM = 0.15;

/** What is cut out around a face: in the wanted shape, as far as the picture reaches. */
export const calculatePaddedBoundingBox = (
  face: Rectangle,
  picture: Size,
  { aspectRatio, padding, topPadding, bottomPadding }: Omit<FaceCaptureSettings, 'qualityGates'>,
): Rectangle => {
  const padded = { width: face.width * (1 + 2 * padding), height: face.height * (1 + 2 * padding) };
  const shape = aspectRatio.width / aspectRatio.height;
  const isWide = padded.width / padded.height > shape;
  const width = isWide ? padded.height * shape : padded.width;
  const height = isWide ? padded.height : padded.width / shape;

  const top = Math.max(0, face.y - height * (topPadding || USUAL_ROOM));
  const bottom = Math.min(picture.height, face.y + face.height + height * (bottomPadding || USUAL_ROOM));
  // Where not all fits, the room above the head stays.
  const wanted = bottom - top <= height ? (top + bottom) / 2 : top + height / 2;
  const middle = Math.max(height / 2, Math.min(wanted, picture.height - height / 2));

  const x = Math.max(0, Math.min(middleOf(face).x - width / 2, picture.width - width));
  const y = Math.max(0, Math.min(middle - height / 2, picture.height - height));
  return {
    x: Math.round(x),
    y: Math.round(y),
    width: Math.round(Math.min(width, picture.width - x)),
    height: Math.round(Math.min(height, picture.height - y)),
  };
};
