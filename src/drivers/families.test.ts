import { expect, test, vi } from 'vitest';
import { usbSources } from './sources';
import { printersOfAllFamilies } from './testing/printers';
import { startSimulatedUsb } from './testing/usbWorkers';

vi.spyOn(console, 'info').mockImplementation(() => {});
const usb = startSimulatedUsb();

test('each family lists its printer with name, resolution and state', async () => {
  for (const { device } of printersOfAllFamilies) usb.plugIn(device);
  const found = (await Promise.all(usbSources.map((source) => source.printers()))).flat();
  expect(found.map((printer) => printer.toRecord())).toMatchObject(
    printersOfAllFamilies.map(({ printer }) => printer),
  );
});
