/*
 * Checks which printer a design goes to, by its recorded printer, its label, its settings and the
 * printers at hand. The first test covers designs with a file, where the label's width decides
 * whether a lone label printer is taken. The second covers designs without one, where the width
 * doesn't count. Both compare the id of the printer that `printerOfDesign` picks from a state.
 */
import { expect, test } from 'vitest';
import { MOCK_MODE, MOCK_MODE_SAVE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER } from './constants';
import { printerOfDesign } from './designPrinter';
import { AppSavedRecord, AppStateRecord, LabelConfigRecord, PrinterRecord } from './records';

const preview = PrinterRecord({ id: 'MockImage' });
/**
 * 104 bytes of 8 dots are 832 dots, about 4.1 inches at 203 dpi, so the 4 inch badge fits.
 */
const zebra = PrinterRecord({ id: 'zebra', dpi: 203, maxWidthBytes: 104 });
/**
 * 732 dots at 300 dpi are 2.44 inches: too narrow for the badge, but enough for 50 mm, which is
 * about 591 dots.
 */
const brother = PrinterRecord({ id: 'brother', dpi: 300, mediaWidthDots: 732, nickname: 'Bench' });

/**
 * An empty id stands for a design that has no printer recorded.
 */
const none = { id: '', nickname: null };
const badge = { widthMeasure: '4', heightMeasure: '3' };
const narrow = { widthMeasure: '50', heightMeasure: '80', metric: true };

// In the second case the nickname outweighs the id: 'Bench' leads to brother, although a printer
// with the id 'zebra' is there.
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
  ['a system printer', none, { printerConfig: { [MOCK_TARGET_PRINTER]: 'Office' } }, [zebra], 'MockImage'],
  ['pages', none, { printerConfig: { [MOCK_MODE]: MOCK_MODE_SHEET } }, [zebra], 'MockImage'],
  ['files', none, { printerConfig: { [MOCK_MODE]: MOCK_MODE_SAVE } }, [zebra], 'MockImage'],
])('a design prints on %s', (_, designPrinter, label, printers, expected) => {
  const labelConfig = LabelConfigRecord(label);
  // The path is what makes this a design with a file; the second test leaves `saved` at its
  // default.
  const saved = AppSavedRecord({ path: '/designs/badge.tqc' });
  const state = AppStateRecord({ designPrinter, labelConfig, saved, printers: [preview, ...printers] });
  // The result is undefined when the recorded printer is absent, which one case expects.
  expect(printerOfDesign(state)?.id).toBe(expected);
});

test('a design that has no file yet goes to the only label printer, also where its label is wider', () => {
  // Each call changes one thing in the same starting state, so a different result comes from that
  // change.
  const on = (change: Partial<AppStateRecord>) => {
    const design = {
      designPrinter: none,
      labelConfig: LabelConfigRecord(badge),
      printers: [preview, brother],
    };
    return printerOfDesign(AppStateRecord({ ...design, ...change }))?.id;
  };
  const pages = LabelConfigRecord({ ...badge, printerConfig: { [MOCK_MODE]: MOCK_MODE_SHEET } });
  // The badge needs 1,200 dots at 300 dpi and brother has 732, yet it is chosen.
  expect(on({})).toBe('brother');
  expect(on({ designPrinter: null })).toBe('brother');
  expect(on({ designPrinter: { id: 'MockImage', nickname: null } })).toBe('MockImage');
  expect(on({ labelConfig: pages })).toBe('MockImage');
  // With a second label printer there is no single candidate, so the preview is taken.
  expect(on({ printers: [preview, brother, zebra] })).toBe('MockImage');
});
