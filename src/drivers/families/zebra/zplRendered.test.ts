/*
 * Has an independent renderer draw the ZPL of a whole job and compares its picture dot by dot with
 * the pattern the job was made from. The two printer names lead to the two ways of sending a
 * picture, raw bytes and hex text.
 */
import { createRequire } from 'node:module';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { PrinterRecord } from '../../../model/records';
import { jobWithInk } from '../../testing/jobs';
import { ZplCommon } from './zpl';

// The package's other form names a source map that it doesn't have.
const { zplToBase64Async }: typeof import('zpl-renderer-js') = createRequire(import.meta.url)(
  'zpl-renderer-js',
);

/**
 * The width must be a multiple of 8, as isInk counts bits through the rows without padding.
 */
const [WIDTH, HEIGHT] = [384, 200];
const DOTS_PER_MM = 8;

/** Rows of bytes that the renderer, which takes text, leaves as they are. */
const bytes = Uint8Array.from(
  { length: (WIDTH / 8) * HEIGHT },
  (_, i) => [0x00, 0x18, 0x42, 0x3c, 0x66, 0x7f, 0x41].at((i * i + (i >> 5)) % 7)!,
);
/**
 * The highest bit of a byte is its leftmost dot.
 */
const isInk = (x: number, y: number) => (bytes[(y * WIDTH + x) >> 3]! & (0x80 >> (x & 7))) !== 0;

test.each(['Zebra ZD421', 'Zebra LP 2844'])(
  "a program that isn't ours draws what %s prints",
  async (name) => {
    // A tune of 8 widens the label by 16 dots, all of them left of the picture.
    const job = jobWithInk([WIDTH, HEIGHT], isInk, {
      printer: PrinterRecord({ name }),
      config: { tuneX: 8 },
    });
    // Latin-1 keeps one character for each byte of the picture.
    const zpl = Buffer.concat([...ZplCommon(job)]).toString('latin1');
    const drawn = await zplToBase64Async(zpl, (WIDTH + 16) / DOTS_PER_MM, HEIGHT / DOTS_PER_MM, DOTS_PER_MM);
    const { width, height, data } = PNG.sync.read(Buffer.from(drawn, 'base64'));
    expect([width, height]).toEqual([WIDTH + 16, HEIGHT]);
    const wrong = Array.from({ length: width * height }, (_, i) => i).filter((i) => {
      const [x, y] = [(i % width) - 16, Math.floor(i / width)];
      // Four bytes a pixel, of which red is enough to tell black from white; the added strip,
      // where x is negative, must stay white.
      return data[i * 4]! < 128 !== (x >= 0 && isInk(x, y));
    });
    expect(wrong).toEqual([]);
  },
);
