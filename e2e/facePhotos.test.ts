/*
 * Feeds a simulated camera with portraits of chosen height, tilt and place, and judges the photos
 * that end up in the saved design. `openStudio` starts the app once and returns a function that
 * takes one photo per call, so all scenes go through the same window. Results come back by two
 * ways: the picture from the design file, the measurements from the renderer's log.
 */
import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { portrait } from '../scripts/ensure.mjs';
import type { QualityReport } from '../src/dataentry/camera/face/quality';
import { cameraIn, type Scene } from './cameras';
import { startTavrel, testFolder, until } from './helper';

/** A badge in Form View, whose photos are taken one after another. */
const openStudio = async () => {
  const folder = testFolder();
  const path = join(folder, 'badge.tqc');
  copyFileSync(join(import.meta.dirname, '../examples/Badge.tqc'), path);
  const app = await startTavrel({ args: [path], pictures: '' });
  const design = await app.design('badge');
  const show = await cameraIn(design);
  await design.showTab('Data');
  await design.click('Data');
  await design.click('Form');

  // Reads the log anew at each call; the group holds the JSON of a report.
  const reports = () => [...app.log('renderer.log').matchAll(/WebcamCapture: .*?(\{.*\})/g)];
  const photoInDesign = (): string =>
    JSON.parse(readFileSync(path, 'utf8')).canvasRecord.variables.find(
      ({ kind }: { kind: string }) => kind === 'CAMERA',
    ).value;
  await until(async () => reports().length > 0, 'No first photo');
  return async (scene: Scene) => {
    await show(scene);
    // Both are noted before the click, so that an earlier report or picture can't pass for the new
    // one.
    const [taken, before] = [reports().length, photoInDesign()];
    await design.click('Use Photo');
    await until(async () => reports().length > taken, 'No photo');
    await design.see('[data-block]:enabled');
    // The picture is read from the file, where it arrives only by saving.
    await design.key('Ctrl+S');
    await until(async () => photoInDesign() !== before, 'The photo is not in the design');
    return { photo: photoInDesign(), report: JSON.parse(reports().at(-1)![1]!) as QualityReport };
  };
};

const pictureOf = (file: Buffer) => `data:image/png;base64,${file.toString('base64')}`;

/** The part of a photo that shows the person. */
const personIn = (photo: string): number => {
  const { data } = PNG.sync.read(Buffer.from(photo.split(',')[1]!, 'base64'));
  let count = 0;
  // Each pixel has four bytes, the last of them its opacity: bytes 3, 7, 11 and so on. Any opacity
  // above 0 counts as person.
  for (let i = 3; i < data.length; i += 4) if (data[i]) count++;
  return (count * 4) / data.length;
};

test('Heads come out level, cut out and of one size, near and far and tilted', {
  timeout: 120_000,
}, async () => {
  const take = await openStudio();
  const visitor = { picture: pictureOf(readFileSync(portrait)), middle: [0.43, 0.24] } as const;
  // She holds her head by 2 degrees to the side.
  for (const [height, tilt] of [
    [0.5, -32],
    [1, 28],
    [2.5, 28],
  ] as const) {
    const { photo } = await take({ ...visitor, height, tilt });
    const head = `${height} ${tilt}`;
    expect(personIn(photo), head).toBeGreaterThan(0.75);
    expect(personIn(photo), head).toBeLessThan(0.9);
    // Once more before the camera, the photo is found as it should be.
    const { report } = await take({ picture: photo, height: 0.6 });
    expect(Math.abs(report.metadata.rotationApplied), head).toBeLessThan(2);
    // A height of 0.6 in 720 lines is 432; the ratio must be within 0.05 of 1, so about 411 to 453
    // pass.
    expect(report.metadata.processedDimensions.height / (0.6 * 720), head).toBeCloseTo(1, 1);
  }
  const { photo } = await take({ picture: visitor.picture, middle: [0.1, 1.5] });
  expect(photo).toMatch(/^data:image\/jpeg/);
});
