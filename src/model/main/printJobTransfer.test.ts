import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { PrinterRecord, PrintJobRecord } from '../records';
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
