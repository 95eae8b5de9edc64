/*
 * Checks which listed printer a stored default leads to, from the stored text through
 * storedDefaultPrinter to detectedDefault.
 */
import { expect, test } from 'vitest';
import { MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import { storedDefaultPrinter } from '../../model/defaultPrinter';
import { PrinterRecord } from '../../model/records';
import { detectedDefault, homePrinters } from './homePrinters';

/**
 * The mock printer's targets become entries with prefixed ids, such as '___MockImage___Office'.
 * The USB printer is shown by its nickname.
 */
const printers = homePrinters([
  PrinterRecord({
    id: MockPrinterId,
    defaultConfig: {
      [MOCK_TARGET_PRINTER]: [
        { id: 'Office', name: 'Office' },
        { id: 'ipp://10.0.0.5/print', name: 'Hall' },
      ],
    },
  }),
  PrinterRecord({ id: 'tovik-77', name: 'Tovik', nickname: 'Bench' }),
]);

// Id and name must both match, so 'tovik-78' fails despite its name and a bare 'Office' lacks the
// prefix. '4B-USB-77' is found because it is read as 'tovik-77'.
test.each([
  ['{"id":"___MockImage___Office","name":"Office"}', 'Office'],
  ['{"id":"___MockImage___ipp://10.0.0.5/print","name":"Hall"}', 'Hall'],
  ['{"id":"tovik-77","name":"Tovik"}', 'Bench'],
  // The printer has told its model since.
  ['{"id":"4B-USB-77","name":"4B Printer"}', 'Bench'],
  ['{"id":"tovik-78","name":"Tovik"}', undefined],
  ['{"id":"Office","name":"Office"}', undefined],
  ['null', undefined],
  ['5', undefined],
  ['{"id":', undefined],
  [null, undefined],
])('the stored default printer %s is %s', (stored, text) => {
  expect(detectedDefault(printers, storedDefaultPrinter(stored))?.text).toBe(text);
});
