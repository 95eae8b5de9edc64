/*
 * Plays the mornings of an office against a simulated USB printer: a list changes on disk, one
 * click prints it, and the barcodes are read back from the bytes that the printer got. Each call
 * of sitDown starts the program on the same design file, and print collects its labels in the
 * shared array and empties it. The steps build on each other, as corrections, the dropped list and
 * the saved design carry over to the next ones.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readEpl } from '../src/drivers/testing/readers/epl';
import { PRINTER_ROWS } from '../src/model/constants';
import { DataSourceRecord, PrintLogRecord } from '../src/model/records';
import { barcode, writeDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { printEnded, readBarcodesOf } from './printed';
import { argox, simulatedUsb } from './usb';

// An office prints the labels of today's orders each morning: whatever its lists, printer and people do, no box asks.

test('Each morning an office prints the orders of the day with one click', async () => {
  const usb = simulatedUsb(argox);
  const folder = testFolder();
  const path = join(folder, 'Orders.tqc');
  const writeList = (name: string, ...rows: string[]): string => {
    writeFileSync(join(folder, name), ['No,Name', ...rows].map((row) => `${row}\n`).join(''));
    return join(folder, name);
  };
  writeList('orders.csv', '1,Ann', '2,Bo');
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'orders.csv' } });
  // The design is saved with an outdated row, so "1;Ann" on a label proves that the list was read
  // anew for the print.
  const rows = { header: ['NO', 'NAME'], data: [{ NO: '0', NAME: 'Old' }], selectedRow: 0, dataSource };
  const label = { widthMeasure: '2', heightMeasure: '2', printerConfig: { [PRINTER_ROWS]: 'ALL' } };
  writeDesign(path, [barcode('{NO};{NAME}', -200, -200)], label, rows);
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  const printLog = PrintLogRecord({ enabled: true, path: '.', filename: 'log' });
  writeFileSync(path, JSON.stringify({ ...saved, printerId: 'Argox-USB-A1', printLog }));

  const labels: string[] = [];
  const takeLabels = async () => {
    for (const { bytes } of usb.takeTransfers('A1')) {
      // Transfers without a picture at the origin hold no label to read.
      if (!bytes.includes('GW0,0,')) continue;
      const { width, dots } = readEpl(bytes);
      // Four bytes for each dot, all white and opaque. A black dot clears the first three and
      // keeps the opacity: dot 5 clears bytes 20 to 22.
      const pixels = new Uint8Array(dots.length * 4).fill(255);
      for (const [i, dot] of dots.entries()) if (dot) pixels.fill(0, i * 4, i * 4 + 3);
      const [found] = await readBarcodesOf(pixels, width, dots.length / width);
      // A label without a readable barcode still counts, so the comparison fails with a word
      // instead of the wait running out.
      labels.push(found?.text ?? 'unreadable');
    }
  };
  const sitDown = async () => {
    const app = await startTavrel({ args: [path], env: usb.env });
    const window = await app.design('Orders');
    await window.seeNot('Loading...');
    await window.showTab('Print');
    /** The labels that come out of one click. */
    const print = async (count: number): Promise<string[]> => {
      await window.click('Print');
      const hasAll = async () => {
        await takeLabels();
        return labels.length >= count;
      };
      await until(hasAll, 'Labels are missing', () => labels.join());
      await printEnded(app);
      // Empties the shared array, so that the next print counts from zero.
      return labels.splice(0);
    };
    return { app, window, print };
  };
  const { window, print } = await sitDown();
  expect(await print(2)).toEqual(['1;Ann', '2;Bo']);

  writeList('orders.csv', '3,Cy', '4,Di');
  expect(await print(2)).toEqual(['3;Cy', '4;Di']);

  // A corrected name stays while the list grows.
  await window.showTab('Data');
  await window.click('2 Rows');
  await window.click('Edit');
  await window.see('Edit Imported Data');
  await window.click('Cy', { count: 2 });
  await window.type('Cyd');
  await window.press('Enter');
  await window.press('Escape');
  await window.press('Escape');
  await window.showTab('Print');
  writeList('orders.csv', '3,Cy', '4,Di', '5,Ed');
  expect(await print(3)).toEqual(['3;Cyd', '4;Di', '5;Ed']);

  await window.drop('#label', [writeList('orders 5 May.csv', '3,Cy')]);
  await window.see('The list comes without what was corrected: "Cyd".');
  expect(await print(1)).toEqual(['3;Cy']);

  usb.unplug('A1');
  await window.see('Argox CP-3140 is not connected. Print Preview prints in its place.');
  // The list changes while the printer is away, and the next print must have the new row.
  writeList('orders 5 May.csv', '6,Flo');
  usb.plugIn(argox);
  await window.seeNot('is not connected');
  expect(await print(1)).toEqual(['6;Flo']);
  await window.press('Ctrl+S');
  // The colleague opens the same file, so the save has to be complete before.
  await until(async () => readFileSync(path, 'utf8').includes('Flo'), 'Not saved');

  const colleague = await sitDown();
  expect(await colleague.print(1)).toEqual(['6;Flo']);
  // The prints gave 2 + 2 + 3 + 1 + 1 + 1 = 10 labels, the colleague's included, and the log has
  // one line more.
  expect(readFileSync(join(folder, 'log.csv'), 'utf8').trim().split('\n')).toHaveLength(11);
});
