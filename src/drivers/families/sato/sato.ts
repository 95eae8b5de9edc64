import { retryOperation, wait } from '../../../lib/promises';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, read, write, writeAndRead } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { ZplCommon } from '../zebra/zpl';
import { IDENTIFICATION_REQUEST, satoCapabilities, satoCommands, wsHybridCapabilities } from './capabilities';
import { SATOCommon } from './job';
import { hybridStatus, isSatoStatus, type SATOStatus, STATUS_REQUEST, satoStatus } from './status';

const VENDOR_ID = 0x0828;

export const SATOSource = familySource({
  name: 'SATO',
  idPrefixes: ['SATO-USB'],
  devices: () => findByVendorIdPromise(VENDOR_ID),
  printersOf: async (device) =>
    SATOUsbPrinter(device, await retryOperation(() => statusPromise(device), 250, 16, 'statusPromise')),
});

const SATOUsbPrinter = (device: UsbDeviceRecord, status: SATOStatus): SourcePrinter => {
  const { vid, pid, serial, productName } = device;
  const { dpi, error, wsHybrid } = status;
  return usbPrinter({
    family: 'SATOUsbPrinter',
    device,
    id: `SATO-USB-${vid}-${pid}-${serial}`,
    name: satoName(status.model),
    dpi,
    mfg: 'SATO',
    prod: productName,
    record: { error, defaultConfig: wsHybrid ? wsHybridCapabilities : satoCapabilities },
    commands: satoCommands,
    printJob: async (job) => {
      const rest = wsHybrid ? labelRests.zpl : labelRests.sbpl;
      for (const block of wsHybrid ? ZplCommon(job) : [SATOCommon(job)]) await write(device, block, { rest });
    },
  });
};

/** Only hybrid printers leave the status request without an answer; they tell who they are in command mode. */
const statusPromise = async (device: UsbDeviceRecord): Promise<SATOStatus> => {
  const { productName } = device;
  const reply = await writeAndRead(device, STATUS_REQUEST);
  if (reply.length > 0) return lasting(device, satoStatus(productName, reply), isSatoStatus(reply));

  await write(device, IDENTIFICATION_REQUEST);
  let identification = await read(device);
  if (identification.length === 0) {
    await wait(100);
    identification = await read(device);
  }
  const status = hybridStatus(productName, identification);
  return lasting(device, status, status.wsHybrid);
};

/** What devices have said of themselves, by their place, which is another one when they are plugged in again. */
const told = new Map<string, SATOStatus>();

/** A printer that misses a question has the resolution and the language that it had. */
const lasting = ({ id, serial }: UsbDeviceRecord, status: SATOStatus, isTold: boolean): SATOStatus => {
  const key = `${id} ${serial}`;
  if (isTold) told.set(key, status);
  return { ...(told.get(key) ?? status), error: status.error };
};

/** Some models name themselves with a letter in place of their maker's name, others name the maker twice. */
const satoName = (model: string): string =>
  `SATO ${model}`
    .replace(' SATO Printer', '')
    .replace('\u0409 \u0409', 'SATO')
    .replace('SATO SATO', 'SATO')
    .replace('Unknown', '')
    .replace('\u0409', '')
    .trim();
