/*
 * Runs splitCopies on jobs that differ in printer, config and place in the print, and compares the
 * parts as short strings. Three copies on the preview printer count down as 3, 2, 1, while a
 * printer with JOB_HANDLES_COPIES gets one part of 3.
 */
import { expect, test } from 'vitest';
import { PrinterRecord, PrintJobRecord } from '../model/records';
import { splitCopies } from './copies';

const zebra = PrinterRecord({ id: 'Zebra', defaultConfig: { JOB_HANDLES_COPIES: true } });
const preview = PrinterRecord({ id: 'MockImage' });
const batch = { MOCK_MODE: 'MOCK_MODE_BATCH_PDF' };

/** Each part as its copies, F for a first label and M when more follow. */
test.each([
  ['a page for each copy', preview, {}, 3, true, false, ['3FM', '2M', '1']],
  ['in the middle of a print', preview, {}, 2, false, true, ['2M', '1M']],
  ['a single copy', preview, {}, 1, true, true, ['1FM']],
  ['the printer repeats', zebra, {}, 3, false, true, ['3M']],
  ['a sheet for each label', preview, batch, 3, false, true, ['3F']],
])('%s', (_, printer, config, copies, isFirstLabel, moreLabelsToPrint, expected) => {
  const job = PrintJobRecord({ printer, config, copies, isFirstLabel, moreLabelsToPrint });
  // Spreading drains what splitCopies yields, so the number and order of the parts are checked
  // too.
  const parts = [...splitCopies(job)].map(
    (part) => `${part.copies}${part.isFirstLabel ? 'F' : ''}${part.moreLabelsToPrint ? 'M' : ''}`,
  );
  expect(parts).toEqual(expected);
});
