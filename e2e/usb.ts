import { onTestFinished } from 'vitest';
import { type SimulatedDevice, SimulatedUsb } from '../src/drivers/testing/simulatedUsb';

/** A label printer with 300 dots an inch, ready to print. */
export const argox: SimulatedDevice = {
  serial: 'A1',
  vid: 0x1664,
  pid: 1,
  product: 'ARGOX CP-3140',
  answers: { '\r\nUS\r\n': '\x06' },
};
export const withoutPaper: SimulatedDevice = { ...argox, answers: { '\r\nUS\r\n': '\x15\x07' } };

/** One with 203 dots an inch. */
export const rollo: SimulatedDevice = {
  serial: 'R1',
  vid: 0x09c5,
  pid: 1,
  product: 'X1038 Rollo Printer',
};

/** USB with these devices, which are gone with the test. */
export const simulatedUsb = (...devices: readonly SimulatedDevice[]): SimulatedUsb => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  for (const device of devices) usb.plugIn(device);
  return usb;
};
