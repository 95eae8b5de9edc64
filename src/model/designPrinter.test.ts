import { expect, test } from 'vitest';
import { MOCK_MODE, MOCK_MODE_SAVE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER } from './constants';
import { printerOfDesign } from './designPrinter';
import { AppStateRecord, LabelConfigRecord, PrinterRecord } from './records';

const preview = PrinterRecord({ id: 'MockImage' });
const zebra = PrinterRecord({ id: 'zebra', dpi: 203, maxWidthBytes: 104 });
const brother = PrinterRecord({ id: 'brother', dpi: 300, mediaWidthDots: 732, nickname: 'Bench' });

const none = { id: '', nickname: null };
const badge = { widthMeasure: '4', heightMeasure: '3' };
const narrow = { widthMeasure: '50', heightMeasure: '80', metric: true };

test.each([
  ['its own printer', { id: 'zebra', nickname: null }, {}, [zebra, brother], 'zebra'],
  [
    'its own one, which has another id here',
    { id: 'zebra', nickname: 'Bench' },
    {},
    [zebra, brother],
    'brother',
  ],
  ['nothing while its own one is off', { id: 'zebra', nickname: null }, narrow, [brother], undefined],
  ['the preview that its owner chose', { id: 'MockImage', nickname: null }, narrow, [zebra], 'MockImage'],
  ['the only label printer, having none', none, badge, [zebra], 'zebra'],
  ['the preview, being too wide for the only one', none, badge, [brother], 'MockImage'],
  [
    'the only one that it fits turned',
    none,
    { ...badge, widthMeasure: '2', rotate: true },
    [brother],
    'MockImage',
  ],
  ['the preview, where there are several', none, narrow, [zebra, brother], 'MockImage'],
  ['the only one that it will be fitted to', null, badge, [brother], 'brother'],
  ['a system printer', none, { printerConfig: { [MOCK_TARGET_PRINTER]: 'Office' } }, [zebra], 'MockImage'],
  ['pages', none, { printerConfig: { [MOCK_MODE]: MOCK_MODE_SHEET } }, [zebra], 'MockImage'],
  ['files', none, { printerConfig: { [MOCK_MODE]: MOCK_MODE_SAVE } }, [zebra], 'MockImage'],
])('a design prints on %s', (_, designPrinter, label, printers, expected) => {
  const labelConfig = LabelConfigRecord(label);
  const state = AppStateRecord({ designPrinter, labelConfig, printers: [preview, ...printers] });
  expect(printerOfDesign(state)?.id).toBe(expected);
});
