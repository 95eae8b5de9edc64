import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { CMD_UPGRADE } from '../../../model/constants';
import { writeUndisturbed } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { firmwareOf, TovikFirmwareFilePath } from './firmware';

const QUIET_MS = 20_000;
const BATCH_BYTES = 100 * 1024;

/** Until when each device is busy with its new firmware, by serial. */
const quietUntil = new Map<string, number>();

/** A printer that takes new firmware must not be asked or sent anything. */
export const isUpgrading = (serial: string): boolean => Date.now() < (quietUntil.get(serial) ?? 0);

/** Runs the command that ends with the checksum of the wanted firmware, which may be an older one as well. */
export const upgradeFirmware = async (
  device: UsbDeviceRecord,
  model: string | null,
  command: string,
  folder = join(import.meta.dirname, 'printer-firmware'),
): Promise<null> => {
  const checksum = command.slice(`${CMD_UPGRADE}_`.length);
  if (!checksum) throw new Error('upgrade empty');
  const known = firmwareOf(model);
  if (known.length === 0) throw new Error('no firmwares');
  const firmware = known.find((each) => each.checksum === checksum);
  if (!firmware) throw new Error('no firmware found');
  const file = await readFirmware(join(folder, TovikFirmwareFilePath(firmware)));

  const end = Date.now() + QUIET_MS;
  quietUntil.set(device.serial, Number.POSITIVE_INFINITY);
  try {
    console.info(`Upgrading ${device.serial} to ${model} version ${firmware.version}`);
    await writeUndisturbed(device, file, { batchSize: BATCH_BYTES });
  } finally {
    quietUntil.set(device.serial, end);
  }
  return null;
};

const readFirmware = async (path: string): Promise<Buffer> => {
  const file = await readFile(path).catch((error: Error) => {
    throw new Error('could not find firmware file', { cause: error });
  });
  if (file.length === 0) throw new Error('could not find firmware file');
  return file;
};
