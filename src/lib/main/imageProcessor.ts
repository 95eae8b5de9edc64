import type Vips from 'wasm-vips';

type ImageProcessor = typeof Vips;

let loading: Promise<ImageProcessor> | null = null;
/** Why this computer can't run the module at all; once set, nothing tries again. */
let unavailableReason: string | null = null;

/** The image-processing module, loaded on first use. */
export const loadImageProcessor = async (): Promise<ImageProcessor> => {
  if (unavailableReason) throw new Error(unavailableReason);
  loading ??= load();
  try {
    return await loading;
  } catch (error) {
    loading = null;
    if (lacksSimd(error)) unavailableReason = simdReason(error);
    throw unavailableReason ? new Error(unavailableReason) : error;
  }
};

export const imageProcessorUnavailableReason = (): string | null => unavailableReason;

/** The next use loads the module afresh. */
export const forgetImageProcessor = (): void => {
  loading = null;
};

const load = async (): Promise<ImageProcessor> => {
  const { default: start } = await import('wasm-vips');
  const processor = await start({ dynamicLibraries: [] });
  // Pictures are processed one after another and never again, so a large cache would only cost memory.
  processor.Cache.maxFiles(10);
  processor.Cache.maxMem(20 * 1024 * 1024);
  processor.Cache.max(5);
  // More threads are hardly faster and take half as much memory again.
  processor.concurrency(2);
  return processor;
};

const lacksSimd = (error: unknown): boolean =>
  /simd|failed to (asynchronously prepare|instantiate|compile)|CompileError/i.test(String(error));

const simdReason = (error: unknown): string =>
  'Image processing (wasm-vips) is not supported on this processor because its SIMD instructions are ' +
  'unavailable; a newer processor is required for full-color or JPEG output. ' +
  `Original error: ${error instanceof Error ? error.message : error}`;
