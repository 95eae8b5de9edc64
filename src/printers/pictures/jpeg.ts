/*
 * Turns RGBA pixels into a JPEG, in RGB or with separated inks for CMYK printers. The outer
 * function retries failures with a newly loaded image processor, and the inner one does a single
 * attempt and frees its images. For CMYK, inksOf computes the inks, and the library's own
 * conversion serves only the photo areas.
 */
import {
  forgetImageProcessor,
  imageProcessorUnavailableReason,
  loadImageProcessor,
} from '../../lib/main/imageProcessor';
import { wait } from '../../lib/promises';
import type { PictureArea } from '../../model/records';
import { inksOf } from './inks';

/** The RGBA picture on white paper as JPEG; `quality` runs from 1 to 100. */
export const imageDataToJpegBuffer = async (
  pixels: Uint8Array,
  width: number,
  height: number,
  quality: number,
  cmyk: boolean,
  photos: readonly PictureArea[] = [],
): Promise<Uint8Array> => {
  // Four attempts at most, with a second between them; the loop ends only by returning or
  // throwing.
  for (let retriesLeft = 3; ; retriesLeft--) {
    try {
      // Without await here, a rejection would pass by the catch below and nothing would be
      // retried.
      return await encode(pixels, width, height, quality, cmyk, photos);
    } catch (error) {
      console.error(`imageDataToJpegBuffer error: ${error}`);
      // A known reason why the processor can't run ends it at once, as waiting wouldn't help.
      const reason = imageProcessorUnavailableReason();
      if (reason) throw new Error(unavailableText + reason);
      if (retriesLeft === 0) throw withoutMemory(error) ? new Error(lowMemoryText) : error;
      console.warn(`Retrying imageDataToJpegBuffer, ${retriesLeft} retries left`);
      // Else the next attempt would get the same instance that has just failed.
      forgetImageProcessor();
      await wait(1000);
    }
  }
};

const unavailableText =
  'Full-color printing requires image processing that is not supported on this computer. ' +
  'Please switch to 1-color/black-and-white mode, or use a computer with a newer processor. Technical detail: ';

const lowMemoryText = 'Could not process image, possibly due to low memory.';

const withoutMemory = (error: unknown): boolean => String(error).endsWith('EBADF: bad file descriptor');

const encode = async (
  pixels: Uint8Array,
  width: number,
  height: number,
  Q: number,
  cmyk: boolean,
  photos: readonly PictureArea[],
): Promise<Uint8Array> => {
  const { BandFormat, Image } = await loadImageProcessor();
  const images = [Image.newFromMemory(pixels, width, height, 4, BandFormat.uchar)];
  // The module frees its memory only when told to.
  const next = (image: (typeof images)[0]) => images[images.push(image) - 1]!;
  try {
    // Raw memory carries no colour space; this names it without changing a byte, so that later
    // conversions know what they read.
    const coloured = next(images[0]!.copy({ interpretation: 'srgb' }));
    // Also drops the fourth band: inksOf counts on three bytes a dot.
    const flat = next(coloured.flatten({ background: [255, 255, 255] }));
    if (!cmyk) return flat.jpegsaveBuffer({ Q, keep: 'none' });
    const photo = photos.length > 0 ? (next(flat.colourspace('cmyk')).writeToMemory() as Uint8Array) : null;
    const inks = inksOf(flat.writeToMemory() as Uint8Array, width, photo && { inks: photo, areas: photos });
    const separated = next(Image.newFromMemory(inks, width, height, 4, BandFormat.uchar));
    return next(separated.copy({ interpretation: 'cmyk' })).jpegsaveBuffer({ Q, keep: 'none' });
  } finally {
    // Runs after failures too, so that retries don't pile up memory.
    for (const image of images) image.delete();
  }
};
