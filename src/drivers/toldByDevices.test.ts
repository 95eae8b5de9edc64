/*
 * Checks what the SATO and DYMO sources tell of a printer when simulated devices give fixed
 * answers. Real worker processes read the devices from files, so plugging in the same serial again
 * changes what the next search meets.
 */
import { expect, test, vi } from 'vitest';
import { wait } from '../lib/promises';
import { DymoSource } from './families/dymo/dymo';
import { SATOSource } from './families/sato/sato';
import { STATUS_REQUEST } from './families/sato/status';
import { startSimulatedUsb } from './testing/usbWorkers';

for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
const usb = startSimulatedUsb();

const request = STATUS_REQUEST.toString('latin1');
const sato = { serial: 'S1', vid: 0x0828, pid: 1, product: 'CG4' };
const answer = `\x02  a${' '.repeat(22)}\x03\x02\0\x01${'\0'.repeat(28)}\x03`;

test('a printer keeps its resolution when it misses a question, and its place while another program has it', async () => {
  const found = async () => (await SATOSource.printers()).map((printer) => printer.toRecord());
  usb.plugIn({ ...sato, answers: { [request]: answer } });
  expect(await found()).toMatchObject([{ dpi: 300, error: null }]);
  // This answer names no resolution, so the 300 must come from the search before.
  usb.plugIn({ ...sato, answers: { [request]: 'x' } });
  expect(await found()).toMatchObject([{ dpi: 300, error: null }]);
  // The simulated device looks at this state only when an interface is claimed; a claim still held
  // would hide it.
  usb.plugIn({ ...sato, state: 'taken' });
  // It is ours for a second after each use.
  await wait(1200);
  expect(await found()).toMatchObject([{ dpi: 300, error: 'Another program is using the printer' }]);
});

test.each([
  [0x21, '\x01', null],
  [0x21, '\xa1', 'Paper out'],
  [0x21, '\xc1', 'Paper jam'],
  [0x1002, '\x40', null],
  [0x1002, '\0', 'No tape'],
  // Two rolls, one answer.
  [0x22, '\xa1', null],
])('a DYMO with product id %i that answers %j', async (pid, reply, error) => {
  // Each case gets its own serial, such as "33 161", so nothing remembered of another device can
  // answer for it.
  const serial = `${pid} ${reply.charCodeAt(0)}`;
  usb.plugIn({ serial, vid: 0x0922, pid, product: 'DYMO', answers: { '\x1bA\x02': reply } });
  const [printer] = await DymoSource.printers();
  usb.unplug(serial);
  expect(printer!.toRecord().error).toBe(error);
});
