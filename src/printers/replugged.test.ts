/*
 * Prints one label through a PrinterManager and the real ArgoxSource while a simulated USB port
 * loses and regains the printer. The onBegin hook is where the tests pull the plug. What reached
 * the device is then counted from its recorded transfers, so the tests share that record and their
 * order matters.
 */
import { expect, test, vi } from 'vitest';
import { ArgoxSource } from '../drivers/families/argox/argox';
import { jobWithDots } from '../drivers/testing/jobs';
import { startSimulatedUsb } from '../drivers/testing/usbWorkers';
import { wait } from '../lib/promises';
import { PrinterRecord } from '../model/records';
import { PrinterManager } from './manager';
import { MockPrinter } from './preview/mockPrinter';

for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
const usb = startSimulatedUsb();

/**
 * The serial A1 recurs in the job's printer id and in the calls on usb, so change them together.
 */
const argox = { serial: 'A1', vid: 0x1664, pid: 1, product: 'CP-3140', answers: { '\r\nUS\r\n': '\x06' } };
const job = jobWithDots([8, 1], [], { printer: PrinterRecord({ id: 'Argox-USB-A1' }) });
const preview = new MockPrinter({
  getFont: () => null,
  openFile: () => {},
  printPage: async () => new Uint8Array(),
});
const manager = new PrinterManager(preview, [{ sources: [ArgoxSource] }]);
/**
 * Counting uses the transfers up: a label seen here is not counted by the next call.
 */
const labels = () => usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,')).length;

test('a label whose printer was unplugged after its status was read comes out once it is back', async () => {
  usb.plugIn(argox);
  const ends: boolean[] = [];
  const onBegin = async () => {
    usb.unplug('A1');
    // In another socket it has another address.
    void wait(300).then(() => usb.plugIn({ ...argox, port: 2 }));
  };
  await manager.queuePrintJob(job, { onBegin, onEnd: async (isOut) => void ends.push(isOut) });
  expect([labels(), ends]).toEqual([1, [true]]);
});

test('a label that was cut off in the middle is not sent again by itself', async () => {
  usb.plugIn(argox);
  const cutOff = async () => {
    while (labels() === 0) await wait(10);
    usb.unplug('A1');
  };
  const onBegin = async () => {
    // With its room limited, the printer can be unplugged while the label is still under way.
    usb.plugIn({ ...argox, room: 30 });
    void cutOff();
  };
  await expect(manager.queuePrintJob(job, { onBegin })).rejects.toThrow('The printer is no longer connected');
  usb.plugIn(argox);
  await ArgoxSource.printers();
  // The loop in cutOff has already taken the first, partial label, so one found here would be a
  // second sending.
  expect(labels()).toBe(0);
});
