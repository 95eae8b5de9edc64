import { expect, test, vi } from 'vitest';
import { PrintJobRecord } from '../model/records';
import { usbSources } from './sources';
import type { SimulatedDevice } from './testing/simulatedUsb';
import { startSimulatedUsb } from './testing/usbWorkers';

vi.spyOn(console, 'info').mockImplementation(() => {});
const usb = startSimulatedUsb();

interface Family {
  readonly device: SimulatedDevice;
  readonly printer: { id: string; name: string; dpi: number; error?: string };
}

const families: readonly Family[] = [
  {
    device: {
      serial: 'A1',
      vid: 0x1664,
      pid: 1,
      product: 'ARGOX CP-3140',
      answers: { '\r\nUS\r\n': '\x15\x07' },
    },
    printer: { id: 'Argox-USB-A1', name: 'Argox CP-3140', dpi: 300, error: 'Media out' },
  },
];

test.each(families)('$printer.name is listed and prints the picture', async ({ device, printer }) => {
  usb.plugIn(device);
  const found = (await Promise.all(usbSources.map((source) => source.printers()))).flat();
  expect(found.map((each) => each.toRecord())).toMatchObject([printer]);
  usb.takeTransfers(device.serial);
  const image = new Uint8Array(8 * 2 * 4);
  await found[0]!.printJob(PrintJobRecord({ image, imageWidth: 8, imageHeight: 2 }));
  console.log(usb.takeTransfers(device.serial).map((t) => t.bytes.toString('latin1')));
  usb.unplug(device.serial);
});
