import { resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { readEpl } from '../src/drivers/readers/epl';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, until } from './helper';
import { labelOnScreen, strayDots } from './printed';

const design = resolve(import.meta.dirname, '../examples/hello.tqc');

const argox = {
  serial: 'A1',
  vid: 0x1664,
  pid: 1,
  product: 'ARGOX CP-3140',
  answers: { '\r\nUS\r\n': '\x06' },
};

const simulatedUsb = () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  return usb;
};

test('A USB printer is listed when it is plugged in, and prints what the window shows, to the dot', async () => {
  const usb = simulatedUsb();
  const app = await startTavrel({ args: [design], env: usb.env });
  const window = await app.design();
  await window.seeNot('Loading...');
  usb.plugIn(argox);
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.press('Ctrl+P');
  const label = await until(async () => {
    const job = usb.takeTransfers('A1').find(({ bytes }) => bytes.includes('GW0,0,'));
    return job && readEpl(job.bytes);
  }, 'Nothing printed');
  const screen = await labelOnScreen(window, 788, 300);
  // Behind the label follow the 25 dots that the printer leaves out before it begins.
  const printed = { width: label.width, height: 300, data: label.dots.subarray(0, 788 * 300) };
  expect(strayDots(printed, screen)).toBe(0);
});

test('A printer that hangs is marked, can be reset, and keeps nothing running after the end', async () => {
  const usb = simulatedUsb();
  usb.plugIn(argox);
  const app = await startTavrel({ args: [design], env: usb.env });
  const window = await app.design();
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  usb.plugIn({ ...argox, state: 'hanging' });
  await window.click('Printer Not Responding');
  await window.click('Reset USB Communication');
  await window.seeNot('Printer Not Responding');

  usb.plugIn({ ...argox, state: 'frozen' });
  await until(async () => usb.isFrozen('A1'), 'Not frozen');
  const workers = [...app.log('main.log').matchAll(/USB Worker \w+ \((\d+)\) started/g)];
  const running = () => workers.filter(([, pid]) => isRunning(Number(pid))).length;
  expect(running()).toBe(2);
  app.process.kill('SIGTERM');
  await app.ended;
  expect(running()).toBe(0);
});

const isRunning = (pid: number): boolean => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};
