/*
 * Checks who makes a label's copies and how a job is split to match. The choice rests on the mode
 * first, then on whether the printer is the preview, and only then on the settings about copies.
 * The splitting follows that choice, except that one mode is handled before it is asked.
 */
import { expect, test } from 'vitest';
import { PrinterRecord, PrintJobRecord } from './records';
import { repeaterOf, splitCopies } from './repeats';

const zebra = PrinterRecord({ id: 'zebra', defaultConfig: { JOB_HANDLES_COPIES: true } });
const dymo = PrinterRecord({ id: 'dymo' });
/**
 * Its own copy setting has no effect: for the preview, a target printer in the job's config
 * decides.
 */
const preview = PrinterRecord({ id: 'MockImage', defaultConfig: { JOB_HANDLES_COPIES: true } });
const office = { MOCK_TARGET_PRINTER: 'Office' };
/**
 * Read only for the preview printer, so the label printer below still repeats by itself.
 */
const renderAll = { IGNORE_JOB_HANDLES_COPIES: true };

test.each([
  ['a label printer that can', zebra, renderAll, 'printer'],
  ['one that can not', dymo, {}, 'queue'],
  ['a page of labels', dymo, { MOCK_MODE: 'MOCK_MODE_SHEET' }, 'page'],
  ['the preview', preview, {}, 'document'],
  ['files', preview, { MOCK_MODE: 'MOCK_MODE_SAVE' }, 'document'],
  ['a file for each page', preview, { MOCK_MODE: 'MOCK_MODE_BATCH_PDF', ...renderAll }, 'page'],
  ['a system printer', preview, office, 'printer'],
  ['one that gets all copies rendered', preview, { ...office, ...renderAll }, 'document'],
  ['sheets on a system printer', preview, { ...office, ...renderAll, MOCK_MODE: 'MOCK_MODE_SHEET' }, 'page'],
])('copies on %s', (_, printer, config, expected) => {
  expect(repeaterOf({ printer, config })).toBe(expected);
});

/**
 * This mode yields the job once with its 3 copies and overrides both flags: it goes in as no first
 * label with more to come, and leaves as 3F.
 */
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
  const parts = [...splitCopies(job)].map(
    (part) => `${part.copies}${part.isFirstLabel ? 'F' : ''}${part.moreLabelsToPrint ? 'M' : ''}`,
  );
  expect(parts).toEqual(expected);
});
