import type { FabricText } from 'fabric';

/** Draws nothing by itself and combines with its neighbours, or is no letter of any font. */
const WITHOUT_SHAPE = /[\p{M}\p{Z}\p{C}\p{Default_Ignorable_Code_Point}]/u;
/** Emojis, stars and flags: whoever reads the rest of the text misses nothing. */
const PICTOGRAPH = /(?!\p{N})[\u2600-\u27bf\u2b50\u{1f000}-\u{1faff}]/u;
/** No font has this one: it is drawn as the box that stands for letters without a shape. */
const BOX = '\uffff';
const SIDE = 32;

const drawn = new Set<string>();

/** The first letter of the text that no font on this computer has: the browser draws a box in its place. */
export const missingLetter = ({ text, fontFamily }: FabricText): string | undefined =>
  [...new Set(text.replace(/[\0-\xff]/g, ''))].find((letter) => {
    const key = `${fontFamily} ${letter}`;
    if (WITHOUT_SHAPE.test(letter) || PICTOGRAPH.test(letter) || drawn.has(key)) return false;
    if (pictureOf(letter, fontFamily) === pictureOf(BOX, fontFamily)) return true;
    drawn.add(key);
    return false;
  });

const pictureOf = (letter: string, fontFamily: string): string => {
  const canvas = Object.assign(document.createElement('canvas'), { width: SIDE, height: SIDE });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.font = `${SIDE / 2}px "${fontFamily}"`;
  context.fillText(letter, SIDE / 4, SIDE * 0.75);
  return `${context.measureText(letter).width} ${context.getImageData(0, 0, SIDE, SIDE).data}`;
};
