/*
 * Follows where orders print while printers are switched on and off. The printer that was found is
 * kept in a variable of the module between calls, so each expectation builds on those before it
 * and their order matters.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, PrinterRecord } from '../../model/records';
import { printerOfOrders } from './missingPrinter';

const preview = PrinterRecord({ id: 'MockImage' });
const zebra = PrinterRecord({ id: 'zebra', dpi: 203, maxWidthBytes: 104 });
const brother = PrinterRecord({ id: 'brother', dpi: 300, maxWidthBytes: 104 });

test('orders wait for their printer, also where the window had chosen the only one by itself', () => {
  const printerWith = (id: string, ...printers: PrinterRecord[]) =>
    printerOfOrders(
      AppStateRecord({ designPrinter: { id, nickname: null }, printers: [preview, ...printers] }),
    )?.id;
  expect(printerWith('')).toBe('MockImage');
  expect(printerWith('', zebra)).toBe('zebra');
  // The same state gave the preview at first; now zebra is remembered and orders wait for it.
  expect(printerWith('')).toBeUndefined();
  expect(printerWith('', brother, zebra)).toBe('zebra');
  expect(printerWith('brother', zebra)).toBeUndefined();
  expect(printerWith('brother', zebra, brother)).toBe('brother');
});
