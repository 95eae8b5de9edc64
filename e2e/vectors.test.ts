/*
 * Prints one design twice, once with `fullSVG` off and once with it on, and compares the two pages
 * dot by dot. The design mixes scripts, text styles, turned objects and picture formats, so a
 * difference in how any of these is drawn adds stray dots. Each print has its own folder and its
 * own program, which lets both run at the same time.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFonts } from '../scripts/testFonts.mjs';
import type { Values } from '../src/lib/values';
import { type DesignObject, picture, text, writeDesign } from './designs';
import { startTavrel, testFolder } from './helper';
import { type Dots, pagesOf, printedPdfs, strayDots } from './printed';

/** Black squares on white, 16 dots wide. */
const squares = {
  webp: 'UklGRigAAABXRUJQVlA4TBwAAAAvD8ADAA8w//M///MfeBAIJAj7Wy6RQ0T/c2IC',
  bmp: 'Qk1+AAAAAAAAAD4AAAAoAAAAEAAAABAAAAABAAEAAAAAAEAAAADEDgAAxA4AAAIAAAACAAAAAAAAAP///wDw8AAA8PAAAPDwAADw8AAADw8AAA8PAAAPDwAADw8AAPDwAADw8AAA8PAAAPDwAAAPDwAADw8AAA8PAAAPDwAA',
  gif: 'R0lGODdhEAAQAIEAAP///wAAAAAAAAAAACwAAAAAEAAQAEAIQgADCAwAoCCAgQQNIjR4cCBDhgsVOpQoECLCiQUjPmxYkeJFix03auT40SPIhBkxPhzJUuVFlzBDktyYUmZLmwMDAgA7',
};

const svg = (colour: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="120"><style>.a{fill:${colour}}</style><circle class="a" cx="60" cy="60" r="50"/></svg>`;

/**
 * Each of the 16 dots becomes 8 wide and high, so a picture measures 128 by 128 on the label.
 */
const scaled = { scaleX: 8, scaleY: 8, width: 16, height: 16 };

test('a label prints as vectors as it does as dots', async () => {
  const objects = [
    text('ไทย <b>ที่นี่</b> กำลัง น้ำ ปั๊ม', -580, -430),
    text('<i>Italic</i> and <u>typography</u> <s>gone</s>', -580, -340),
    text('السلام <b>عليكم</b> ١٢٣ (قف) 12', -580, -250),
    text('绿茶 です 녹차 <b>茶</b>', -580, -160),
    text('שלום <b>עולם</b> abc', -580, -70, { charSpacing: 100 }),
    text('H<sub>2</sub>O m<sup>2</sup> <2x>Big</2x> <color red>red</color>', -580, 20, { angle: 5 }),
    picture(`data:image/*;base64,${squares.webp}`, 200, 300, scaled),
    picture(`data:image/*;base64,${squares.gif}`, 400, 300, scaled),
    picture(`data:image/*;base64,${squares.bmp}`, 0, 300, scaled),
    picture(`data:image/svg+xml;base64,${btoa(svg('green'))}`, -200, 300, { width: 120, height: 120 }),
    picture(`data:image/svg+xml;base64,${btoa(svg('black'))}`, -400, 300, {
      width: 120,
      height: 120,
      angle: 30,
    }),
  ];
  // The results keep the order of the flags, whichever print ends first, so `dots` belongs to
  // false and `vectors` to true.
  const [dots, vectors] = await Promise.all([false, true].map((fullSVG) => printed(objects, { fullSVG })));
  // Two empty pages would also be alike, so the first has to carry plenty of black.
  expect(dots!.data.filter(Boolean).length).toBeGreaterThan(50_000);
  expect(strayDots(dots!, vectors!)).toBeLessThan(20);
});

/**
 * Writes the design, opens it in a program of its own and returns the first page at 300 dots an
 * inch. It waits until loading is over, as a print before that could lack pictures or fonts.
 */
const printed = async (objects: readonly DesignObject[], label: Values): Promise<Dots> => {
  const folder = testFolder();
  const path = join(folder, 'Vectors.tqc');
  writeDesign(path, objects, label);
  const app = await startTavrel({ args: [path], env: testFonts() });
  const design = await app.design('Vectors');
  await design.seeNot('Loading...');
  await design.click('Print');
  const [pdf] = await printedPdfs(app);
  return pagesOf(pdf!, 300)[0]!;
};
