/** The picture turned a quarter turn clockwise. */
export const rotatedImageDataCW = (picture: ImageData): ImageData => {
  const { width, height } = picture;
  const turned = new ImageData(height, width);
  const from = new Uint32Array(picture.data.buffer);
  const to = new Uint32Array(turned.data.buffer);
  let at = 0;
  for (let row = 0; row < height; row++) {
    // Row 0 fills the last column from top to bottom: in a picture 3 high, its pixels land at 2,
    // 5, 8 and so on.
    for (let target = height - 1 - row; target < to.length; target += height) to[target] = from[at++]!;
  }
  return turned;
};
