/*
 * Lets a simulated camera show a portrait, prints a badge from the form and looks at single pixels
 * of the result. The printed PDF must show the face without its background, while the picture sent
 * to Home must show no face. At the end it checks that the camera stops when its tab is left, and
 * that the log holds no image data.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { portrait } from '../scripts/ensure.mjs';
import { browserSeeing } from './cameras';
import { startTavrel, testFolder } from './helper';
import { printedPdfs } from './printed';

/**
 * Four bytes per pixel, of which the first three are the color. In a picture 100 wide, x 5 and y 2
 * start at byte (200 + 5) * 4 = 820.
 */
const colorIn = ({ data, width }: PNG, x: number, y: number) =>
  [...data.subarray((y * width + x) * 4).subarray(0, 3)] as [number, number, number];

test('A visitor is photographed, and Enter prints the badge with the face alone', async () => {
  const folder = testFolder();
  const path = join(folder, 'badge.tqc');
  copyFileSync(join(import.meta.dirname, '../examples/Badge.tqc'), path);
  const app = await startTavrel({
    env: { TAVREL_BROWSER: browserSeeing(folder, portrait) },
    args: [path],
  });
  const design = await app.design('badge', 'Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('Use Photo');
  await design.fill('[aria-label="FIRST_NAME"]', 'Eileen');
  await design.press('Enter');
  const [pdf] = await printedPdfs(app);

  // The resolution is fixed because the positions below are pixels at 300 dpi.
  execFileSync('pdftoppm', ['-png', '-r', '300', '-singlefile', pdf!, join(folder, 'badge')]);
  const badge = PNG.sync.read(readFileSync(join(folder, 'badge.png')));
  const colorAt = (x: number, y: number) => colorIn(badge, x, y);
  const [red, green, blue] = colorAt(250, 420);
  expect(red - green, 'skin in the middle').toBeGreaterThan(30);
  expect(green - blue, 'skin in the middle').toBeGreaterThan(5);
  // Two points at the same height, one beside the neck and one further out, must match in each
  // channel, or the photo's background was printed.
  for (const [index, value] of colorAt(120, 470).entries())
    expect(Math.abs(value - colorAt(80, 470)[index]!), 'the badge shows beside the neck').toBeLessThan(10);

  await design.press('Ctrl+S');
  const shownOnHome = () =>
    app.messages
      .filter(({ name }) => name === 'recentDocumentAdded')
      .map(({ payload }) => (payload as { pngUrl?: string }).pngUrl)
      .find(Boolean);
  // The message comes some time after saving, so the list is searched again until one has a
  // picture.
  await expect.poll(shownOnHome).toBeDefined();
  // A data URL: the picture follows the comma.
  const onHome = PNG.sync.read(Buffer.from(shownOnHome()!.split(',')[1]!, 'base64'));
  const [homeRed, homeGreen] = colorIn(onHome, 130, 200);
  expect(homeRed - homeGreen, 'the badge on Home shows no face').toBeLessThan(10);

  await design.evaluate(() => {
    const stream = document.querySelector('video')!.srcObject as MediaStream;
    // The track is kept on the window, so that its state can still be read when the video element
    // is gone.
    Object.assign(window, { track: stream.getTracks()[0] });
  });
  await design.showTab('Print');
  const state = await design.evaluate(
    () => (window as unknown as { track: MediaStreamTrack }).track.readyState,
  );
  expect(state, 'the camera on another tab').toBe('ended');
  expect(app.log('renderer.log')).toContain('a face photo in');
  expect(app.log('renderer.log')).not.toContain('base64,');
});
