import { expect, test, vi } from 'vitest';
import type { PrinterRecord } from '../model/records';
import { usbSources } from './sources';
import type { SimulatedDevice } from './testing/simulatedUsb';
import { startSimulatedUsb } from './testing/usbWorkers';

vi.spyOn(console, 'info').mockImplementation(() => {});
const usb = startSimulatedUsb();

interface Family {
  readonly device: SimulatedDevice;
  /** What the printer's record says of it. */
  readonly printer: Partial<PrinterRecord>;
}

/** A printer of each family, in the order in which they are listed. */
const families: readonly Family[] = [
  {
    device: {
      serial: 'cab1',
      vid: 0x0985,
      pid: 1,
      manufacturer: 'cab',
      product: 'EOS2',
      answers: { '\x1bs': 'N-------N' },
    },
    printer: { id: 'cab1', name: 'cab EOS2', dpi: 300, error: null },
  },
  {
    device: { serial: 'epl1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } },
    printer: { id: 'Zebra-USB-epl1', name: 'Zebra TLP 2844 EPL', dpi: 203, error: null },
  },
  {
    device: {
      serial: 'zebra1',
      vid: 0x0a5f,
      pid: 0x0120,
      answers: {
        '\n~HS~HI\n':
          '\x02030,0,0,0812,000,0,0,0,000,0,0,0\x03\r\n\x02000,0,0,0,0,2,4,0,00000000,1,000\x03\r\n' +
          '\x021234,0\x03\r\n\x02ZD421-300dpi,V93,12,8192KB\x03\r\n',
      },
    },
    printer: { id: 'Zebra-USB-zebra1', name: 'Zebra ZD421', dpi: 300, error: null },
  },
  {
    device: {
      serial: 'sato1',
      vid: 0x0828,
      pid: 1,
      product: 'SATO CG4',
      answers: { '\x01MG\x05': `\x02  b${' '.repeat(22)}\x03\x02\0\x01${'\0'.repeat(28)}\x03` },
    },
    printer: { id: 'SATO-USB-2088-1-sato1', name: 'SATO CG4', dpi: 300, error: 'Head open' },
  },
  {
    device: {
      serial: 'godex1',
      vid: 0x195f,
      pid: 1,
      product: 'Godex G530',
      answers: {
        '^XSET,WHENTOSENSING,0\r\n^XSET,BUZZER,0\r\n^XSET,IMMEDIATE,1\r\n~S,STATUS\r\n': '00,2\r\n',
      },
    },
    printer: { id: 'GoDEX-USB-godex1', name: 'GoDEX G530', dpi: 300, busy: true },
  },
  {
    device: {
      serial: 'argox1',
      vid: 0x1664,
      pid: 1,
      product: 'ARGOX CP-3140',
      answers: { '\r\nUS\r\n': '\x15\x07' },
    },
    printer: { id: 'Argox-USB-argox1', name: 'Argox CP-3140', dpi: 300, error: 'Media out' },
  },
];

test('each family lists its printer with name, resolution and state', async () => {
  for (const { device } of families) usb.plugIn(device);
  const found = (await Promise.all(usbSources.map((source) => source.printers()))).flat();
  expect(found.map((printer) => printer.toRecord())).toMatchObject(families.map(({ printer }) => printer));
});
