/*
 * Runs the printer families' sources against simulated USB devices. One simulated bus serves all
 * tests, and the later cases count on the printers that the first test plugs in and leaves there.
 */
import { expect, test, vi } from 'vitest';
import { wait } from '../lib/promises';
import { BrotherSource } from './families/brother/brother';
import { ZebraSource } from './families/zebra/zebra';
import { printersOfAllFamilies } from './testing/printers';
import { findAllFamilies, startSimulatedUsb } from './testing/usbWorkers';

vi.spyOn(console, 'info').mockImplementation(() => {});
const usb = startSimulatedUsb();

test('each family lists its printer with name, resolution and state', async () => {
  for (const { device } of printersOfAllFamilies) usb.plugIn(device);
  const found = (await findAllFamilies()).flat();
  expect(found.map((printer) => printer.toRecord())).toMatchObject(
    printersOfAllFamilies.map(({ printer }) => printer),
  );
});

test.each([
  [ZebraSource, 0x0a5f, ['epl1', 'zebra1']],
  [BrotherSource, 0x04f9, ['brother1']],
])('a printer that says nothing leaves only itself out', async (source, vid, others) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  usb.plugIn({ serial: 'mute', vid, pid: 0x0120, product: 'QL' });
  vi.useFakeTimers({ toFake: ['Date'] });
  const search = source.printers();
  // The clock may jump only once the silent device has been sent something, so that the jump falls
  // into the wait for its answer.
  while (usb.takeTransfers('mute').length === 0) await wait(10);
  // 6500 ms is past STATUS_PATIENCE_MS (6000) but short of the 7500 ms after which the whole
  // search would fail.
  vi.setSystemTime(Date.now() + 6500);
  const serials = (await search).map(({ nativeDevice }) => nativeDevice?.serial);
  vi.useRealTimers();
  usb.unplug('mute');
  expect(serials).toEqual(others);
});
