/*
 * Checks that keepFoundPrinter makes the selected printer the design's own only when the label is
 * too wide for it.
 */
import { expect, test } from 'vitest';
import { LabelConfigRecord, PrinterRecord } from '../../model/records';
import { DESIGN_PRINTER_UPDATE, getStore, LABEL_CONFIG_UPDATE, PRINTER_SELECT } from '../../model/store';
import { keepFoundPrinter } from './designPrinter';

// The printer takes 732 / 300 = 2.44 inches, so a width of 4 is too much and 2 fits.
test.each([
  ['a label that is wider than the only printer', '4', 'brother'],
  ['one that any printer of its width may take', '2', ''],
])('a saved design goes back to where it printed: %s', (_, widthMeasure, kept) => {
  const store = getStore({ frozen: true });
  // With an empty id the design has no printer yet, so the widths get compared.
  store.dispatch(DESIGN_PRINTER_UPDATE({ printer: { id: '', nickname: null } }));
  store.dispatch(LABEL_CONFIG_UPDATE({ config: LabelConfigRecord({ widthMeasure, heightMeasure: '1' }) }));
  store.dispatch(PRINTER_SELECT(PrinterRecord({ id: 'brother', dpi: 300, mediaWidthDots: 732 })));
  store.dispatch(keepFoundPrinter());
  expect(store.getState().designPrinter?.id).toBe(kept);
});
