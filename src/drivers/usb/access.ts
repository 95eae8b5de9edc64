import { wait } from '../../lib/promises';
import type { UsbDeviceRecord } from './deviceRecord';
import { USBManager } from './manager';
import { ENUMERATION_ID, type TransferOptions, type UsbFault } from './protocol';

// All that printer families know of USB. Calls for one device are served in the order in which they are made.

export type { TransferOptions } from './protocol';

const writesTaken = new Map<string, number>();

/** How many writes the device has taken so far. */
export const writesTakenBy = ({ serial }: UsbDeviceRecord): number => writesTaken.get(serial) ?? 0;

/** Resolves once the device has taken all bytes. */
export const write = async (
  device: UsbDeviceRecord,
  bytes: Uint8Array,
  options: TransferOptions | null = null,
): Promise<void> => {
  await USBManager.getInstance().call(device.serial, 'write', [device, bytes, options]);
  writesTaken.set(device.serial, writesTakenBy(device) + 1);
};

/**
 * Writes what must not be cut off, such as firmware: however long it takes, the device counts as responding and
 * its worker is not ended.
 */
export const writeUndisturbed = (
  device: UsbDeviceRecord,
  bytes: Uint8Array,
  options: TransferOptions | null = null,
): Promise<void> =>
  USBManager.getInstance().callUndisturbed(device.serial, 'write', [device, bytes, options]);

/** What the device sent, possibly nothing. */
export const read = async (
  device: UsbDeviceRecord,
  options: TransferOptions | null = null,
): Promise<Buffer> =>
  Buffer.from(await USBManager.getInstance().call(device.serial, 'read', [device, options]));

export const writeAndRead = async (
  device: UsbDeviceRecord,
  bytes: Uint8Array,
  options: TransferOptions | null = null,
): Promise<Buffer> => {
  await write(device, bytes, options);
  await wait(1);
  return read(device, options);
};

/** Why printers are missing, as far as the last search could tell. */
export const findUsbFault = (): Promise<UsbFault | null> =>
  USBManager.getInstance().call(ENUMERATION_ID, 'findFault', []);

export const findByVendorIdPromise = (vid: number): Promise<readonly UsbDeviceRecord[]> =>
  USBManager.getInstance().call(ENUMERATION_ID, 'findByVendorIdPromise', [vid]);

/** The devices of all vendors, in the order of the vendor ids. */
export const findByVendorIdsPromise = async (vids: readonly number[]): Promise<readonly UsbDeviceRecord[]> =>
  (await Promise.all(vids.map(findByVendorIdPromise))).flat();
