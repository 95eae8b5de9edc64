/*
 * Checks the geometry between finding a face and cropping its photo: turning by the opposite of
 * the measured roll levels the eyes, and the crop keeps its proportions at any distance but never
 * leaves the picture.
 */
import { expect, test } from 'vitest';
import { mergeConfig } from './config';
import { adjustLandmarksForRotation, calculatePaddedBoundingBox, type Point, rollAngle } from './geometry';

const picture = { width: 1280, height: 720 };

test.each([-30, -3, 12, 30])('A head tilted by %d degrees has its eyes level after turning', (tilt) => {
  const radians = (tilt * Math.PI) / 180;
  const eye = (side: number): Point => ({
    x: 700 + side * 40 * Math.cos(radians),
    y: 300 + side * 40 * Math.sin(radians),
  });
  const face = {
    leftEye: eye(-1),
    rightEye: eye(1),
    boundingBox: { x: 620, y: 220, width: 160, height: 200 },
  };
  expect(rollAngle(face)).toBeCloseTo(tilt);
  const turned = adjustLandmarksForRotation(face, -tilt, picture);
  expect(rollAngle(turned)).toBeCloseTo(0);
  // The eyes began 80 apart; turning must not scale them.
  expect(turned.rightEye.x - turned.leftEye.x).toBeCloseTo(80);
});

const settings = mergeConfig({ padding: 0.3, topPadding: 0.2, bottomPadding: 0.1 });
const crop = (x: number, y: number, width: number, height: number) =>
  calculatePaddedBoundingBox({ x, y, width, height }, picture, settings);

test('A head fills the same part of the photo, near and far', () => {
  const far = crop(600, 300, 80, 100);
  const near = crop(520, 200, 240, 300);
  // The height is 100 * 1.6 = 160. Room from 300 - 32 to 400 + 16 has its middle at 342, so y is
  // 342 - 80 = 262.
  expect(far).toEqual({ x: 576, y: 262, width: 128, height: 160 });
  expect(near.width / 240).toBeCloseTo(far.width / 80);
  expect((200 - near.y) / near.height).toBeCloseTo((300 - far.y) / far.height);
});

// The first two are shifted and keep their size. The last would be 992 high, so it is cut to 720
// and loses the 4:5 shape.
test.each([
  ['at the top edge', crop(600, 5, 80, 100), { x: 576, y: 0, width: 128, height: 160 }],
  ['at the left edge', crop(0, 300, 80, 100), { x: 0, y: 262, width: 128, height: 160 }],
  ['larger than the picture allows', crop(300, 50, 500, 620), { x: 153, y: 0, width: 794, height: 720 }],
])('The photo of a head %s stays inside the picture', (_, photo, expected) => {
  expect(photo).toEqual(expected);
});
