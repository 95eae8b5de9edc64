/** The one-colour picture of a label with lines of small marks and a barcode, different for every number. */
export const labelPicture = (width: number, height: number, label: number): Uint8Array => {
  const dots = new Uint32Array(width * height).fill(0x00ffffff);
  let state = label + 1;
  const random = (below: number): number => {
    state = (state * 48271) % 2147483647;
    return state % below;
  };
  const fill = (x: number, y: number, w: number, h: number): void => {
    for (let row = y; row < y + h; row++) dots.fill(0xff000000, row * width + x, row * width + x + w);
  };
  for (let y = 100; y < height - 500; y += 60)
    for (let x = 100; x < width - 100; x += 12) fill(x + random(6), y + random(30), 4, 10);
  for (let x = 100; x < width - 100; x += 4) if (random(2)) fill(x, height - 400, 4, 300);
  return new Uint8Array(dots.buffer);
};
