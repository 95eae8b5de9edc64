import { expect, onTestFinished, test } from 'vitest';
import { readEpl } from '../src/drivers/readers/epl';
import type { PrintedLabel } from '../src/drivers/readers/printedLabel';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { until } from './helper';
import { labelOnScreen, strayDots } from './printed';
import { startServers } from './servers';

// What label printers get when other programs print.

/** 300 dots an inch. */
const argox = {
  serial: 'A1',
  vid: 0x1664,
  pid: 1,
  product: 'ARGOX CP-3140',
  answers: { '\r\nUS\r\n': '\x06' },
};
/** 203 dots an inch. */
const zebra = { serial: 'Z1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } };

const simulatedPrinters = () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  usb.plugIn(argox);
  usb.plugIn(zebra);
  const nextLabel = (serial: string): Promise<PrintedLabel> =>
    until(async () => {
      const job = usb.takeTransfers(serial).find(({ bytes }) => bytes.includes('GW0,0,'));
      return job && readEpl(job.bytes);
    }, 'Nothing printed');
  return { usb, nextLabel };
};

test('A design in full colour prints in one on a printer that has no other, whoever asks', async () => {
  const { usb, nextLabel } = simulatedPrinters();
  const { app, get } = await startServers({ env: usb.env });
  const fields = { design: 'Badge', rows: '1', printer: 'Argox-USB-A1', window: 'show' };
  expect(await (await get('print', fields)).json()).toEqual({ success: true });
  const label = await nextLabel('A1');
  const window = await app.design();
  const screen = await labelOnScreen(window, 1200, 900);
  // Behind the label follow the 25 dots that the printer leaves out before it begins.
  const printed = { width: label.width, height: 900, data: label.dots.subarray(0, 1200 * 900) };
  expect(strayDots(printed, screen)).toBe(0);

  await window.press('Ctrl+P');
  expect((await nextLabel('A1')).dots).toEqual(label.dots);
});
