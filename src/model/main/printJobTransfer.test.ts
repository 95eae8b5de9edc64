/*
 * Takes a picture from the window's side to the main side and back into pixels, through a real
 * temporary file. `storePicture` sends it with a stubbed `fetch` that calls the file operations
 * directly, and `printJobFromJSON` reads the file that the job names. The refusal of files outside
 * the temporary folder is checked first.
 */
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { fileOperations } from '../../desktop/main/fileOperations';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { printJobPixels } from '../printJobPixels';
import { PrinterRecord, PrintJobRecord } from '../records';
import { storePicture } from '../window/printJobTransfer';
import { printJobFromJSON } from './printJobTransfer';

const printer = PrinterRecord({ id: 'P', unprintable: { top: 1, bottom: 2, left: 3, right: 4 } });

test('a job cannot make us read or remove a file that is none of ours', async () => {
  const foreign = join(tmpdir(), `foreign-${process.pid}`);
  writeFileSync(foreign, 'precious');
  // Starts from a path in the temporary folder and climbs out of it, so the folder has to be
  // compared after the path is resolved.
  const inside = join(temporaryPath(''), '..', '..', `foreign-${process.pid}`);
  for (const tempFile of [foreign, inside, '/etc/hostname'])
    await expect(printJobFromJSON(PrintJobRecord({ tempFile }))).rejects.toThrow('none of ours');
  expect(existsSync(foreign)).toBe(true);
  rmSync(foreign);
});

test.each([
  ['one colour', [0, 0, 0, 255], 5_000],
  ['colours', [29, 112, 197, 255], 20_000],
])('a label of %s crosses packed and is whole again on the other side', async (_, ink, mostBytes) => {
  const [width, height] = [812, 1218];
  const image = new Uint8Array(width * height * 4);
  // Four bytes a pixel, so every seventh pixel gets ink. The raw picture has nearly 4 million
  // bytes, against limits of 5,000 and 20,000 for what is sent.
  for (let at = 0; at < image.length; at += 4) image.set(at % 28 === 0 ? ink : [255, 255, 255, 0], at);
  let sent = 0;
  vi.stubGlobal('fetch', async (url: string, { body }: { body: Uint8Array }) => {
    sent = body.length;
    const { pathname, searchParams } = new URL(url, 'https://app');
    // The second part of the address's path names the operation, and its answer goes back as the
    // response.
    const answer = await fileOperations[pathname.split('/')[2]!]!(searchParams, body, 'window');
    return new Response(answer.body as string);
  });
  const tempFile = await storePicture(image, width, height);
  vi.unstubAllGlobals();
  expect(sent).toBeLessThan(mostBytes);

  const sentJob = PrintJobRecord({ id: 'J', printer, tempFile, imageWidth: width, imageHeight: height });
  // Twice: the job may be printed again.
  for (let time = 0; time < 2; time++) {
    const job = await printJobFromJSON(sentJob);
    expect(Buffer.compare(printJobPixels(job)!, image)).toBe(0);
    // The job still names its file, which reading leaves in place; the second round depends on
    // that.
    expect(job).toMatchObject(sentJob);
  }
  rmSync(tempFile);
  // A file that is gone is no error: the job comes back without a picture.
  expect(printJobPixels(await printJobFromJSON(sentJob))).toBeNull();
});
