/*
 * Puts an image and a square on whole dots while a selection frame holds both, and expects neither
 * to move.
 */
import { ActiveSelection, FabricImage, Rect } from 'fabric';
import { expect, test } from 'vitest';
import { pixelAlignImageObject } from './images/pixelAlignment';
import { normalizePlacement } from './placement';

test('objects stay on whole dots of the label when one of several selected ones is moved', () => {
  const place = { originX: 'left', originY: 'top', strokeWidth: 0 } as const;
  const picture = Object.assign(document.createElement('canvas'), { width: 10, height: 10 });
  const [image, square] = [
    new FabricImage(picture, { ...place, left: 100, top: 50 }),
    new Rect({ ...place, left: 3, top: 0, width: 8, height: 7 }),
  ];
  // The middle between them lies on half a dot.
  new ActiveSelection([image, square]);
  pixelAlignImageObject(image);
  // The frame's middle is at x 56.5, so the square's left is -53.5 within it. Rounded by itself
  // that gives -53, which would shift the square to 3.5.
  normalizePlacement(square);
  expect([image.getXY(), square.getXY()]).toMatchObject([
    { x: 100, y: 50 },
    { x: 3, y: 0 },
  ]);
});
