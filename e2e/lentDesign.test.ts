import { copyFileSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { type SimulatedDevice, SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, until } from './helper';
import { printedPdfs } from './printed';

// A design on a colleague's computer, which has other printers.

/** An endless roll of 62 mm at 300 dots an inch. */
const brother: SimulatedDevice = {
  serial: 'B1',
  vid: 0x04f9,
  pid: 1,
  manufacturer: 'Brother',
  product: 'QL-820NWB',
  answers: { '\x1biS': `${'\0'.repeat(10)}\x3e\x0a${'\0'.repeat(20)}` },
};
/** Takes 4 inches at 203 dots an inch. */
const zebra: SimulatedDevice = { serial: 'Z1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } };
const rollo: SimulatedDevice = { serial: 'R1', vid: 0x09c5, pid: 1, product: 'X1038' };

test.each([
  ['no printer', [], [], 'Print Preview'],
  ['a roll that is narrower than the label', [brother], [], 'Print Preview'],
  ['the only printer that takes it', [zebra], [], 'Zebra TLP 2844 EPL'],
  ['two that are switched on later', [], [rollo, brother], 'Print Preview'],
])('A badge prints and stays as it is beside %s', async (_, there, later, chosen) => {
  const usb = new SimulatedUsb();
  const folder = mkdtempSync(join(tmpdir(), 'lent-'));
  onTestFinished(() => {
    usb.remove();
    rmSync(folder, { recursive: true, force: true });
  });
  for (const device of there) usb.plugIn(device);
  const path = join(folder, 'Badge.tqc');
  copyFileSync(resolve(import.meta.dirname, '../examples/Badge.tqc'), path);
  const lent = readFileSync(path, 'utf8');
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design('Badge');
  await window.seeNot('Loading...');
  const printer = () =>
    window.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Printer]')?.value);
  for (const device of later) {
    usb.plugIn(device);
    await window.click('[aria-label=Printer]');
    await window.see(device.product!);
    await window.press('Escape');
  }
  await until(async () => (await printer()) === chosen, `Not on ${chosen}`);
  await window.press('Ctrl+P');
  if (chosen === 'Print Preview') await printedPdfs(app);
  else
    await until(async () => usb.takeTransfers('Z1').some(({ bytes }) => bytes.includes('GW0,0,')), 'Nothing');
  expect(await window.evaluate(() => document.title)).toBe('Badge.tqc');
  expect(readFileSync(path, 'utf8')).toBe(lent);

  const { mtimeMs } = statSync(path);
  await window.press('Ctrl+S');
  await until(async () => statSync(path).mtimeMs > mtimeMs, 'Not saved');
  const [before, after] = [lent, readFileSync(path, 'utf8')].map((text) => JSON.parse(text));
  const kept = ({ printerId, labelConfig, canvasRecord }: typeof before) => {
    const { dpi, widthMeasure, heightMeasure, userContinuous, printerConfig } = labelConfig;
    const { COLOR_MODE } = printerConfig;
    const kinds = canvasRecord.variables.map(({ name, kind }: { name: string; kind: string }) => [
      name,
      kind,
    ]);
    return { printerId, dpi, widthMeasure, heightMeasure, userContinuous, COLOR_MODE, kinds };
  };
  expect(kept(after)).toEqual(kept(before));
});
