import { expect, test } from 'vitest';
import { PrinterRecord } from './records';
import { repeaterOf } from './repeats';

const zebra = PrinterRecord({ id: 'zebra', defaultConfig: { JOB_HANDLES_COPIES: true } });
const dymo = PrinterRecord({ id: 'dymo' });
const preview = PrinterRecord({ id: 'MockImage', defaultConfig: { JOB_HANDLES_COPIES: true } });
const office = { MOCK_TARGET_PRINTER: 'Office' };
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
