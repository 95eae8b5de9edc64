import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { printersOfAllFamilies } from '../src/drivers/testing/printers';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, until } from './helper';
import { obstacles } from './obstacles';

const examples = resolve(import.meta.dirname, '../examples');

const simulated = (serial: string) =>
  printersOfAllFamilies.find(({ device }) => device.serial === serial)!.device;

test('Darkness and speed are chosen by keys, arrive at the printer and stay with the design', async () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  usb.plugIn(simulated('zebra1'));
  const app = await startTavrel({ args: [join(examples, 'Address label.tqc')], env: usb.env });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  await design.click('[aria-label=Printer]');
  await design.type('zebra');
  await design.press('Enter');

  await design.click('Print Darkness: ');
  await design.press('ArrowDown');
  await design.press('Enter');
  await design.press('Shift+Tab');
  await design.press('Enter');
  await design.press('ArrowDown');
  await design.press('Enter');
  expect(await obstacles(design)).toEqual([]);
  await design.fill('Data Rows', '1');
  await design.press('Enter');
  const job = await until(async () => {
    const texts = usb.takeTransfers('zebra1').map(({ bytes }) => bytes.toString('latin1'));
    return texts.find((text) => text.includes('^PQ'));
  }, 'Nothing printed');
  expect(/~SD\d+/.exec(job)?.[0]).toBe('~SD17');
  expect(/\^PR\d+/.exec(job)?.[0]).toBe('^PR4');
});
