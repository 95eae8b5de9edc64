import { loadImageProcessor } from '../../lib/main/imageProcessor';

const HAS_EXIF = 0x08;

/** Whether a WebP file may say that its picture lies on its side. */
export const isWebpWithExif = (picture: Buffer): boolean =>
  picture.toString('latin1', 8, 16) === 'WEBPVP8X' && ((picture[20] ?? 0) & HAS_EXIF) !== 0;

/** Phones turn photos by a note in the file, which browsers heed in other kinds of pictures only. */
export const uprightWebp = async (picture: Buffer): Promise<Uint8Array> => {
  const { Image } = await loadImageProcessor();
  const image = Image.newFromBuffer(picture);
  try {
    if (image.getTypeof('orientation') === 0 || image.getInt('orientation') <= 1) return picture;
    const upright = image.autorot();
    try {
      return upright.writeToBuffer('.png');
    } finally {
      upright.delete();
    }
  } finally {
    image.delete();
  }
};
