/*
 * Prints each example design on three simulated printers that differ in resolution, then on the
 * first one again. The transfers that reach a printer are decoded into dots, in which the barcodes
 * are read and the first ink is located. Positions are compared in inches, so a label that came
 * out scaled or shifted for one resolution fails the test.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { printersOfAllFamilies } from '../src/drivers/testing/printers';
import type { PrintedLabel } from '../src/drivers/testing/readers/printedLabel';
import { readTspl } from '../src/drivers/testing/readers/tspl';
import type { SimulatedDevice } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, testFolder, until } from './helper';
import { printEnded, readBarcodesOf } from './printed';
import { simulatedUsb } from './usb';

const tsc = printersOfAllFamilies.find(({ device }) => device.serial === 'tsc1')!.device;
/**
 * The first query that this printer answers is the one whose reply is replaced below with another
 * resolution, model and serial.
 */
const [question] = Object.keys(tsc.answers!) as [string];

/** A printer of that resolution, ready to print. */
const printerOf = (dpi: number): SimulatedDevice => ({
  ...tsc,
  serial: `T${dpi}`,
  answers: { [question]: `\x02@@@@\x03\r\nTVDPI=${dpi};MODEL=TSC T${dpi};SERIAL=T${dpi};` },
});

test.each(['Address label', 'Badge', 'Deli label', 'Product label', 'Shipping label', 'Spice jars', 'hello'])(
  '%s prints in its size on each printer that is chosen, and its barcodes can be read',
  async (name) => {
    const saved = JSON.parse(readFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), 'utf8'));
    const { labelConfig, canvasRecord } = saved;
    const printerConfig = { ...labelConfig.printerConfig, PRINTER_ROWS: '1' };
    const path = join(testFolder(), `${name}.tqc`);
    writeFileSync(path, JSON.stringify({ ...saved, labelConfig: { ...labelConfig, printerConfig } }));
    const usb = simulatedUsb(...[203, 300, 600].map(printerOf));
    const app = await startTavrel({ args: [path], env: usb.env });
    const window = await app.design();
    await window.seeNot('Loading...');

    const labels: PrintedLabel[] = [];
    const corners: Corner[] = [];
    // The return to 203 shows that nothing of the printers in between stays behind.
    for (const dpi of [203, 300, 600, 203]) {
      await window.click('[aria-label=Printer]');
      await window.click(`TSC T${dpi}`);
      await window.press('Ctrl+P');
      const label = await until(async () => {
        // Transfers without a bitmap hold no label, so the polling goes on until one has it.
        const job = usb.takeTransfers(`T${dpi}`).find(({ bytes }) => bytes.includes('BITMAP'));
        return job && readTspl(job.bytes);
      }, 'Nothing printed');
      labels.push(label);
      const barcodes = canvasRecord.objects.filter(
        ({ type }: { type: string }) => type === 'ELEMENT_BARCODE',
      );
      expect(await readBarcodesOf(pixelsOf(label), label.width, label.height)).toHaveLength(barcodes.length);
      // Barcodes end elsewhere: their bars are whole dots. A label's rows end with whole bytes, here at the left.
      const size = Number(labelConfig.widthMeasure) / (labelConfig.metric ? 25.4 : 1);
      const [left, top] = cornerOfInk(label);
      // The padding is taken off the left edge. A label 2 inches wide has 406 dots at 203 DPI, but
      // its rows take 51 bytes, or 408 dots, so 2/203 inch is subtracted.
      corners.push([left / dpi - (label.width / dpi - size), top / dpi]);
      await printEnded(app);
    }
    for (const [left, top] of corners) {
      // A hundredth of an inch is about 2 dots at 203 DPI and 6 at 600.
      expect(Math.abs(left - corners[0]![0])).toBeLessThan(0.01);
      expect(Math.abs(top - corners[0]![1])).toBeLessThan(0.01);
    }
    expect(Buffer.from(labels[3]!.dots).equals(labels[0]!.dots)).toBe(true);
  },
);

type Corner = readonly [left: number, top: number];

/**
 * Left and top may come from different dots: left is the smallest column with ink in any row, top
 * the row of the first ink. In rows of 8 dots, dot 19 is column 3 of row 2. A blank label gives
 * its width and -1.
 */
const cornerOfInk = ({ width, dots }: PrintedLabel): Corner => {
  let left = width;
  for (const [at, dot] of dots.entries()) if (dot) left = Math.min(left, at % width);
  return [left, Math.floor(dots.findIndex(Boolean) / width)];
};

/**
 * Spreads each dot over four bytes, as red, green, blue and alpha. Dot 5 fills bytes 20 to 23: the
 * first three are 0 if it is inked and 255 if not, and the last is always 255.
 */
const pixelsOf = ({ dots }: PrintedLabel): Uint8Array =>
  Uint8Array.from({ length: dots.length * 4 }, (_, at) => (at % 4 === 3 || !dots[at >> 2] ? 255 : 0));
