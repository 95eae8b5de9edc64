import type { PictureArea } from '../../model/records';

interface Photos {
  /** The whole label as a press shows its colours best. */
  readonly inks: Uint8Array;
  readonly areas: readonly PictureArea[];
}

/**
 * The inks of a label from its colours, three bytes a dot. They are those that the window names: whoever typed K100 gets
 * black ink alone. Photos have no typed inks, and look better with the ones of a press.
 */
export const inksOf = (colours: Uint8Array, width: number, photos: Photos | null): Uint8Array => {
  const dots = colours.length / 3;
  const inks = new Uint8Array(dots * 4);
  for (let dot = 0; dot < dots; dot++) {
    const [red, green, blue] = [colours[dot * 3]!, colours[dot * 3 + 1]!, colours[dot * 3 + 2]!];
    const brightest = Math.max(red, green, blue);
    const at = dot * 4;
    inks[at + 3] = 255 - brightest;
    if (brightest === 0) continue;
    inks[at] = share(brightest - red, brightest);
    inks[at + 1] = share(brightest - green, brightest);
    inks[at + 2] = share(brightest - blue, brightest);
  }
  if (!photos) return inks;
  const height = dots / width;
  for (const { x, y, width: across, height: down } of photos.areas) {
    const [left, right] = [Math.max(0, Math.floor(x)), Math.min(width, Math.ceil(x + across))];
    for (let row = Math.max(0, Math.floor(y)); row < Math.min(height, Math.ceil(y + down)); row++)
      for (let at = (row * width + left) * 4; at < (row * width + right) * 4; at += 4)
        // What is written on a photo is black by itself.
        if (inks[at + 3]! < 255) inks.set(photos.inks.subarray(at, at + 4), at);
  }
  return inks;
};

const share = (part: number, whole: number): number => Math.round((255 * part) / whole);
