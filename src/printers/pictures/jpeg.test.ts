/*
 * Checks how the JPEG encoder deals with an image module that fails to start, with a mock in place
 * of wasm-vips. A lasting failure must not be tried again, a passing one is.
 */
import { beforeEach, expect, test, vi } from 'vitest';

for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

const start = vi.fn();
vi.mock('wasm-vips', () => ({ default: start }));
// Fresh modules for each test, so that a start or failure remembered by one doesn't reach the
// next.
beforeEach(() => {
  vi.resetModules();
  start.mockReset();
});

const encode = async () => {
  const { imageDataToJpegBuffer } = await import('./jpeg');
  return imageDataToJpegBuffer(new Uint8Array([255, 0, 0, 255]), 1, 1, 70, false);
};

test('a processor that can not run the image module is told once', async () => {
  start.mockRejectedValue(new Error('Aborted(CompileError: Wasm SIMD unsupported)'));
  for (let attempt = 0; attempt < 2; attempt++)
    await expect(encode()).rejects.toThrow(
      /^Full-color printing requires image processing that is not supported on this computer\. .*Wasm SIMD unsupported\)$/,
    );
  expect(start).toHaveBeenCalledTimes(1);
});

test('a failure that passes costs a second', async () => {
  // The real module, past the mock: the second start must yield a working encoder.
  const { default: realStart } = await vi.importActual<{ default: unknown }>('wasm-vips');
  start.mockRejectedValueOnce(new Error('out of memory')).mockImplementation(realStart as never);
  const jpeg = await encode();
  // Every JPEG begins with these two bytes.
  expect([...jpeg.slice(0, 2)]).toEqual([0xff, 0xd8]);
  expect(start).toHaveBeenCalledTimes(2);
});
