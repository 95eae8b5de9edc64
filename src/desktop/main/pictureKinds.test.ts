/*
 * Runs small pictures, embedded as base64, through the TIFF and WebP converters and decodes the
 * resulting PNG to check colours, refusals and dimensions.
 */
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { pngOfTiff } from './tiff';
import { isWebpWithExif, uprightWebp } from './webp';

const bytes = (base64: string): Buffer => Buffer.from(base64, 'base64');

/** A red dot and a blue one. */
const tiffs = {
  lzw: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAABQAAAAYBAwABAAAAAgAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAACAAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAAgD/AEDAD/gI=',
  ),
  lab: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAAAQAAAAYBAwABAAAACAAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAABgAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAAilFGS0SQ',
  ),
  iccLab: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAAAQAAAAYBAwABAAAACQAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAABgAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAAitHGS8QQ',
  ),
  lzma: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAAbYgAAAYBAwABAAAAAgAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAAQAAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAA/Td6WFoAAATm1rRGAgAhARYAAAB0L+WjAQAF/wAAAAD/AAAAbN/biqxzSSsAAR4GwS+kHR+2830BAAAAAARZWg==',
  ),
};

test.each(['lzw', 'lab', 'iccLab'] as const)('a TIFF (%s) has its colours', async (kind) => {
  const { data } = PNG.sync.read(Buffer.from(await pngOfTiff(tiffs[kind])));
  // Decoded pixels take four bytes each, RGBA: index 0 is the red of the first dot, and index 6,
  // which is 4 + 2, the blue of the second.
  const [red, , , , , , blue] = data;
  // Limits instead of exact values leave room for rounding when colours are converted.
  expect([red, blue].every((value) => value! > 250)).toBe(true);
  expect([data[1], data[2], data[4]].every((value) => value! < 40)).toBe(true);
});

test('a TIFF that would come out black is refused', async () => {
  await expect(pngOfTiff(tiffs.lzma)).rejects.toThrow('packed in an unknown way');
  // Data cut four bytes short must reject too, not give a picture with a part missing.
  await expect(pngOfTiff(tiffs.lzw.subarray(0, -4))).rejects.toThrow();
});

test('a WebP photo stands as the phone was held', async () => {
  const photo = bytes(
    'UklGRlAAAABXRUJQVlA4WAoAAAAIAAAABwAAAwAAVlA4TA8AAAAvB8AAAAcQ/Y/+ByKi/wEARVhJRhoAAABNTQAqAAAACAABARIAAwAAAAEABgAAAAAAAA==',
  );
  // The picture reader turns only what passes this check; any other WebP goes on as it is.
  expect(isWebpWithExif(photo)).toBe(true);
  const { width, height } = PNG.sync.read(Buffer.from(await uprightWebp(photo)));
  // Width comes first: the upright photo is 4 wide and 8 high.
  expect([width, height]).toEqual([4, 8]);
});
