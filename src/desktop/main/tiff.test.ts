/*
 * Runs pngOfTiff on three tiny TIFF files kept as base64 text and looks at what comes out. The
 * readable one is compared pixel by pixel after pngjs has unpacked the PNG again, so the test
 * depends on the colours and not on how the PNG was packed. The others must be rejected, because a
 * picture in wrong colours would be worse than none.
 */
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { pngOfTiff } from './tiff';

const bytes = (base64: string): Buffer => Buffer.from(base64, 'base64');

/** A red dot and a blue one. */
const tiffs = {
  lzw: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAABQAAAAYBAwABAAAAAgAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAACAAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAAgD/AEDAD/gI=',
  ),
  iccLab: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAAAQAAAAYBAwABAAAACQAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAABgAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAAitHGS8QQ',
  ),
  lzma: bytes(
    'SUkqAAgAAAANAAABBAABAAAAAgAAAAEBBAABAAAAAQAAAAIBAwADAAAAqgAAAAMBAwABAAAAbYgAAAYBAwABAAAAAgAAABEBBAABAAAAwAAAABUBAwABAAAAAwAAABYBBAABAAAAAQAAABcBBAABAAAAQAAAABoBBQABAAAAsAAAABsBBQABAAAAuAAAABwBAwABAAAAAQAAACgBAwABAAAAAQAAAAAAAAAIAAgACAABAAAAAQAAAAEAAAABAAAA/Td6WFoAAATm1rRGAgAhARYAAAB0L+WjAQAF/wAAAAD/AAAAbN/biqxzSSsAAR4GwS+kHR+2830BAAAAAARZWg==',
  ),
};

test('a TIFF has its colours', async () => {
  const { data } = PNG.sync.read(Buffer.from(await pngOfTiff(tiffs.lzw)));
  // Four bytes a pixel, in the order red, green, blue, alpha: first the red pixel, then the blue
  // one, both opaque.
  expect([...data]).toEqual([255, 0, 0, 255, 0, 0, 255, 255]);
});

test('a TIFF that would come out black or in other colours is refused', async () => {
  await expect(pngOfTiff(tiffs.lzma)).rejects.toThrow('packed in an unknown way');
  await expect(pngOfTiff(tiffs.iccLab)).rejects.toThrow('unknown colours');
  // Without its last four bytes the file ends inside the pixel data. Any message will do here.
  await expect(pngOfTiff(tiffs.lzw.subarray(0, -4))).rejects.toThrow();
});
