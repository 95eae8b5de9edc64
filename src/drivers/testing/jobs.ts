/*
 * Builds print jobs whose pictures are already packed into bits, from a rule for each dot or from
 * a list of inked places that is turned into such a rule.
 */
import { PrintJobRecord } from '../../model/records';

type Size = readonly [width: number, height: number];

/** A job as it reaches its printer. */
export const jobWithInk = (
  [imageWidth, imageHeight]: Size,
  isInk: (x: number, y: number) => boolean,
  values: Partial<PrintJobRecord> = {},
): PrintJobRecord => {
  const rowBytes = Math.ceil(imageWidth / 8);
  const dots = new Uint8Array(rowBytes * imageHeight);
  // Column 9 is bit 0x40 of byte 1 in its row. Bits behind the last column are not visited and
  // stay 0.
  for (let y = 0; y < imageHeight; y++)
    for (let x = 0; x < imageWidth; x++) if (isInk(x, y)) dots[y * rowBytes + (x >> 3)]! |= 0x80 >> (x & 7);
  return { ...PrintJobRecord({ imageWidth, imageHeight, ...values }), dots };
};

/** A job whose picture is blank but for the given dots. */
export const jobWithDots = (
  size: Size,
  dots: readonly (readonly [x: number, y: number])[],
  values: Partial<PrintJobRecord> = {},
): PrintJobRecord => {
  // A pair such as [3, 4] becomes the text "3,4", since a Set would compare the arrays themselves
  // by identity.
  const places = new Set(dots.map(String));
  return jobWithInk(size, (x, y) => places.has(`${x},${y}`), {
    labelSize: { width: 1, height: 1 },
    ...values,
  });
};
