import { existsSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { fileOperations } from '../../desktop/main/fileOperations';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { PrinterRecord, PrintJobRecord } from '../records';
import { printJobToJSON } from '../window/printJobTransfer';
import { printJobFromJSON } from './printJobTransfer';

const printer = PrinterRecord({ id: 'P', unprintable: { top: 1, bottom: 2, left: 3, right: 4 } });

test('a job takes its picture out of the temporary file, once', async () => {
  const tempFile = temporaryPath('');
  writeFileSync(tempFile, new Uint8Array([1, 2, 3, 4]));
  const text = JSON.stringify({
    ...PrintJobRecord({ id: 'J', printer, tempFile }),
    image: [9],
    window: null,
  });
  const job = await printJobFromJSON(text);
  expect({ ...job, image: [...job.image!] }).toEqual(
    PrintJobRecord({ id: 'J', printer, tempFile, image: [1, 2, 3, 4] as never }),
  );
  await vi.waitFor(() => expect(existsSync(tempFile)).toBe(false));
  expect((await printJobFromJSON(text)).image).toBeNull();
});

test('a job cannot make us read or remove a file that is none of ours', async () => {
  const foreign = join(tmpdir(), `foreign-${process.pid}`);
  writeFileSync(foreign, 'precious');
  const inside = join(temporaryPath(''), '..', '..', `foreign-${process.pid}`);
  for (const tempFile of [foreign, inside, '/etc/hostname'])
    await expect(printJobFromJSON(JSON.stringify(PrintJobRecord({ tempFile })))).rejects.toThrow(
      'none of ours',
    );
  expect(existsSync(foreign)).toBe(true);
  rmSync(foreign);
});

test.each([
  ['one colour', [0, 0, 0, 255], 130_000],
  ['colours', [29, 112, 197, 255], 20_000],
])('a label of %s crosses packed and is whole again on the other side', async (_, ink, mostBytes) => {
  const [width, height] = [812, 1218];
  const image = new Uint8Array(width * height * 4);
  for (let at = 0; at < image.length; at += 4) image.set(at % 28 === 0 ? ink : [255, 255, 255, 0], at);
  let sent = 0;
  vi.stubGlobal('fetch', async (url: string, { body }: { body: Uint8Array }) => {
    sent = body.length;
    const { pathname, searchParams } = new URL(url, 'https://app');
    const answer = await fileOperations[pathname.split('/')[2]!]!(searchParams, body, 'window');
    return new Response(answer.body as string);
  });
  const job = PrintJobRecord({ id: 'J', printer, image, imageWidth: width, imageHeight: height });
  const text = await printJobToJSON(job);
  vi.unstubAllGlobals();

  const { image: inText, tempFile } = JSON.parse(text);
  expect(inText).toBeNull();
  expect(statSync(tempFile).size).toBe(3_956_064);
  expect(sent).toBeLessThan(mostBytes);
  expect(Buffer.compare((await printJobFromJSON(text)).image!, image)).toBe(0);
});
