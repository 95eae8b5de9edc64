/** A new picture of RGBA pixels, turned upside down. */
export const rotateImageBuffer180 = (pixels: Uint8Array, width: number, height: number): Uint8Array => {
  const turned = new Uint8Array(width * height * 4);
  const length = Math.min(pixels.length, turned.length) & ~3;
  for (let from = 0, to = turned.length - 4; from < length; from += 4, to -= 4) {
    turned[to] = pixels[from]!;
    turned[to + 1] = pixels[from + 1]!;
    turned[to + 2] = pixels[from + 2]!;
    turned[to + 3] = pixels[from + 3]!;
  }
  return turned;
};
