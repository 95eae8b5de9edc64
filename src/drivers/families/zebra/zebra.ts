/*
 * Finds ZPL and EPL2 printers by USB vendor and product, asks for their status and describes them
 * as printers. The product id decides the language, and with it the status, the settings, the
 * commands and the way a job is built. The status read at look-up stays with the printer and later
 * answers whether a job can print and whether the printer is busy. All waiting for a status shares
 * one deadline.
 */
import { wait } from '../../../lib/promises';
import type { SourcePrinter } from '../../contract';
import { familySource, STATUS_PATIENCE_MS } from '../../familySource';
import { labelRests } from '../../labelRests';
import { joinBytes } from '../../raster';
import { findByVendorIdsPromise, read, write, writeAndRead } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { windowsBatches } from '../../usb/windowsBatches';
import { usbPrinter } from '../../usbPrinter';
import { busyTest } from './busyTest';
import { EplCommon, eplCapabilities, eplCommands, eplStatus, isEplDevice } from './epl';
import { makerOf, VENDOR_HP, VENDOR_ZEBRA, vendors } from './makers';
import { errorFor, errorForAll, replyLines, type ZebraStatus, zplStatus } from './status';
import { ZplCommon, zplCapabilities, zplCommands } from './zpl';

const STATUS_RETRIES = 5;
const EMPTY_READS = 20;

/**
 * One write carries two questions: ~HS asks for the state of the printer and ~HI for its identity.
 */
const ZPL_STATUS_REQUEST = joinBytes('\n~HS~HI\n');
const EPL_STATUS_REQUEST = joinBytes('\nUQ\n');

/** Zebra's printers and those of other makers that speak ZPL II. */
export const ZebraSource = familySource({
  name: 'ZEBRA',
  idPrefixes: ['Zebra-USB', 'HP-USB'],
  lookUpTimeoutMs: 2500,
  // A vendor id can also cover devices that are no printers of this family; makerOf gives an empty
  // name for those, which drops them.
  devices: async () => (await findByVendorIdsPromise(vendors)).filter((device) => makerOf(device)),
  printersOf: async (device) => ZebraUsbPrinter(device, await statusPromise(device)),
});

const ZebraUsbPrinter = (device: UsbDeviceRecord, status: ZebraStatus): SourcePrinter => {
  const epl = isEplDevice(device);
  const isHp = device.vid === VENDOR_HP;
  const maker = makerOf(device);
  // The width goes into the record as unrounded bytes, 831 dots as 103.875, and EplCommon
  // multiplies it by 8 again.
  const { dpi, printerWidthDots } = status;
  return usbPrinter({
    family: 'ZebraUsbPrinter',
    device,
    id: `${isHp ? 'HP' : 'Zebra'}-USB-${device.serial}`,
    name: `${maker} ${isHp ? status.model.replace('BIXOLON ', '') : status.model}`,
    dpi,
    mfg: maker,
    prod: device.productName.replace('ZDesigner', 'Zebra'),
    record: {
      error: errorForAll(status),
      manufacturer: maker,
      maxWidthBytes: printerWidthDots / 8,
      defaultConfig: epl ? eplCapabilities : zplCapabilities(status),
    },
    commands: epl ? eplCommands : zplCommands,
    // The record's error leaves out a missing ribbon, which is reported here for the jobs that
    // need one.
    errorFor: (job) => errorFor(job, status),
    isBusy: (job) => busyTest(job, status),
    printJob: async (job) => {
      const options = { ...(isHp && windowsBatches), rest: epl ? labelRests.epl : labelRests.zpl };
      // A ZPL job can be several blocks, and each is awaited so that they reach the printer in
      // order.
      for (const block of epl ? [EplCommon(job)] : ZplCommon(job)) await write(device, block, options);
      await wait(100);
    },
  });
};

const statusPromise = async (device: UsbDeviceRecord): Promise<ZebraStatus> => {
  const end = Date.now() + STATUS_PATIENCE_MS;
  if (isEplDevice(device)) {
    // Only the exchange matters here, as the reply is dropped and the status comes from the table
    // of models.
    await replyTo(EPL_STATUS_REQUEST, device, end);
    return eplStatus(device);
  }
  const isZebra = device.vid === VENDOR_ZEBRA;
  const askAgain = () => write(device, ZPL_STATUS_REQUEST);
  // The loop ends only by returning a status or throwing: after six rounds without an identity, or
  // after the first failed round past the deadline.
  for (let retries = STATUS_RETRIES; ; retries--) {
    const reply = await replyTo(ZPL_STATUS_REQUEST, device, end);
    // A full answer has four lines, three for the state and one for the identity.
    const lines = replyLines(reply);
    // Some models answer fully only once they were asked several times.
    if (isZebra && retries === STATUS_RETRIES && lines.length !== 4)
      for (let i = 0; i < 3; i++) await askAgain();
    const status = zplStatus(lines);
    // The identity line is enough for a status; without the state lines the printer counts as free
    // of errors, with no labels waiting.
    if (status) return status;
    if (retries === 0 || Date.now() > end) throw new Error(`No ZPL status in ${reply.length} bytes`);
    if (isZebra) await askAgain();
    await wait(500);
  }
};

/**
 * Sends the request once and returns the first bytes that come, which may be only part of the
 * answer. After 20 further empty reads, 25 ms apart, or at the deadline, it returns an empty
 * buffer instead of throwing, so the caller has to check.
 */
const replyTo = async (request: Buffer, device: UsbDeviceRecord, end: number): Promise<Buffer> => {
  let reply = await writeAndRead(device, request);
  for (let left = EMPTY_READS; reply.length === 0 && left > 0 && Date.now() < end; left--) {
    await wait(25);
    reply = await read(device);
  }
  return reply;
};
