/*
 * Drives the program as a user would, with mouse and keys, and then judges the result by the saved
 * file and by the printed dots. In the first test each step builds on the one before: objects are
 * put on the label and moved, the design is saved and closed, and the window opened from that file
 * prints. The print is compared with the label on the screen, so a loss in saving, loading or
 * printing would show. The second test drops one unreadable and one readable picture together.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { startTavrel, until } from './helper';
import { obstacles } from './obstacles';
import { type Dots, labelOnScreen, pagesOf, printedPdfs, showTrueSize, strayDots } from './printed';

/**
 * Both are in dots of 300 to the inch. The mouse offsets below use the same unit, counted from the
 * middle of the label.
 */
const WIDTH = 788;
const HEIGHT = 300;

/**
 * CSS counts children from 1 and indexOf from 0, hence the + 1. A name that isn't in the list
 * gives :nth-child(0), which matches nothing. The order has to be that of the toolbar.
 */
const tool = (name: string) =>
  `[aria-label=Design] > :nth-child(${['Text', 'Draw', 'Shape', 'Image', 'Barcode'].indexOf(name) + 1})`;

/**
 * Pads each row on its right with zeros. The index i runs through the new rows, so i % wanted is
 * the column and Math.floor(i / wanted) the row. With width 787 and wanted 788, i = 788 is row 1,
 * column 0, and reads data[787]; i = 787 lies beyond the old width and becomes 0.
 */
const widened = ({ width, height, data }: Dots, wanted: number): Dots => ({
  width: wanted,
  height,
  data: Uint8Array.from({ length: wanted * height }, (_, i) =>
    i % wanted < width ? data[Math.floor(i / wanted) * width + (i % wanted)]! : 0,
  ),
});

test('A shipping label is made from nothing, saved, opened again and printed', async () => {
  const app = await startTavrel();
  const logo = join(app.data, 'logo.svg');
  writeFileSync(
    logo,
    '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="80"><path d="M0 80 L40 0 L80 80Z"/></svg>',
  );
  const home = await app.home();
  await home.click('New Label');
  const design = await app.design('', 'Design');
  expect(await obstacles(design)).toEqual([]);
  const middle = await showTrueSize(design, WIDTH, HEIGHT);
  // Objects are saved with offsets from the middle too, so a drag can be checked by its numbers:
  // the barcode goes from 0, 0 to 230, 70 and is saved with left 230 and top 70.
  const at = (x: number, y: number) => ({ x: middle.x + x, y: middle.y + y });
  const drag = (fromX: number, fromY: number, toX: number, toY: number) =>
    design.drag(at(fromX, fromY), at(toX, toY));
  const click = (x: number, y: number) => design.clickAt(middle.x + x, middle.y + y);
  const choose = async (toolName: string, choice: string) => {
    await design.click(tool(toolName));
    await design.click(choice);
  };

  await design.click(tool('Text'));
  await design.see('[aria-label=Font]');
  // A new text takes the first letter that is typed, and so all others.
  await design.press('S');
  await design.type('HIP TO');

  // The second text lies below the first one; dropped a little off, it is lined up with that.
  await design.click(tool('Text'));
  // Moves the text by 3 to the right and 2 up. Both texts are saved with left -360, which they
  // would not be if these 3 dots had stayed.
  await drag(-350, -50, -347, -52);
  await click(-347, -50);
  await design.type('Maya Okafor');

  await choose('Barcode', 'Code 128');
  await design.see('[aria-label=Data]');
  await drag(0, 0, 230, 70);

  await choose('Image', 'Static');
  await design.fill('Name', logo);
  await design.press('Enter');
  await design.see('0.27 x 0.27 inches');
  // Larger, by its lower right corner.
  await drag(40, 40, 60, 60);
  // The logo came in with 80 dots a side, and 80 / 300 is the 0.27 inches above. Its upper left
  // corner stays at -40, -40 while the other goes to 60, 60, so it now has 100 dots a side and its
  // middle is at 10, 10, where this drag takes hold.
  await drag(10, 10, -280, 70);

  await choose('Shape', 'Square');
  await design.see('Roundness');
  // Turned by its handle to 45 degrees, which goes in steps.
  await drag(52, -24, 110, 0);

  // The keys belong to the label again as soon as the menu has closed.
  await choose('Shape', 'Circle');
  await design.see('Thickness');
  await design.seeNot('[role=menu]');
  await design.press('Delete');
  await design.seeNot('Thickness');

  await choose('Shape', 'Line');
  await design.see('Thickness');
  await drag(-50, 0, -50, -20);

  await design.click(tool('Draw'));
  await drag(-150, 60, -100, 100);
  await design.see('Drawing');

  // Both texts at once.
  await drag(-390, -140, -300, -40);
  await design.see('Merge 2 Text Objects');
  // Moves both by 10 to the right and 10 down. The positions that are checked in the file include
  // this: a text saved at -360, -116 was at -370, -126 before.
  await drag(-300, -105, -290, -95);

  const path = join(app.data, 'Parcel.tqc');
  await design.press('Ctrl+S');
  await design.fill('Name', path);
  await design.press('Enter');
  await until(async () => existsSync(path), 'Not saved');
  // Waiting for the file comes first, as saving goes on after the key press has returned.
  const { objects }: { objects: Values[] } = JSON.parse(readFileSync(path, 'utf8')).canvasRecord.fabricRep;
  // Objects are stored in the order in which they were made. The circle has no name here because
  // it was deleted; if it were still there, it would take the place of the line and fail the check
  // of its type.
  const [shipTo, name, barcode, picture, square, line, stroke] = objects;
  expect([shipTo, name]).toMatchObject([
    { text: 'SHIP TO', left: -360, top: -116 },
    { text: 'Maya Okafor', left: -360, top: -61 },
  ]);
  // The picture has a width of 100 with a scale of 1: enlarging it changed its size and not its
  // scale.
  expect([barcode, picture, square]).toMatchObject([
    { left: 230, top: 70 },
    { left: -280, width: 100, height: 100, scaleX: 1 },
    { type: 'rect', angle: 45 },
  ]);
  expect([line, stroke]).toMatchObject([{ type: 'line', angle: 0 }, { type: 'path' }]);
  await design.clickClose();

  await home.click('Parcel');
  await home.click('Open');
  const opened = await app.design('Parcel');
  await opened.seeNot('Loading...');
  await opened.click('Print');
  const [pdf] = await printedPdfs(app);
  // The page ends in the middle of the last column of dots.
  const [page] = pagesOf(pdf!, 300).map((dots) => widened(dots, WIDTH));
  // Compared with the window that was opened from the file, not with the one in which the label
  // was made.
  expect(strayDots(page!, await labelOnScreen(opened, WIDTH, HEIGHT))).toBe(0);
});

test('Pictures that are dropped on a label are put onto it, and others are named', async () => {
  const app = await startTavrel({ args: [join(import.meta.dirname, '../examples/hello.tqc')] });
  const design = await app.design('hello', 'Design');
  const [good, bad] = ['good.gif', 'bad.png'].map((name) => join(app.data, name)) as [string, string];
  writeFileSync(good, Buffer.from('R0lGODlhAQABAIAAAAUEBAAAACwAAAAAAQABAAACAkQBADs=', 'base64'));
  writeFileSync(bad, 'no picture');
  // The unreadable one comes first, to show that it doesn't keep the next one from being put on
  // the label.
  await design.drop('#label', [bad, good]);
  await design.see('No image could be read from bad.png.');
  await design.press('Enter');
  // Sizes are shown with two decimals, so a side of less than 0.005 inches reads as 0. The size
  // appears for the new picture once the message is closed.
  await design.see('0 x 0 inches');
});
