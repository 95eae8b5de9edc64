/** A new picture of RGBA pixels, turned upside down. */
export const rotateImageBuffer180 = (pixels: Uint8Array, width: number, height: number): Uint8Array => {
  const turned = new Uint8Array(width * height * 4);
  turned.set(pixels.subarray(0, turned.length));
  new Uint32Array(turned.buffer).reverse();
  return turned;
};
