/*
 * Finds GoDEX printers on USB and turns each device into a printer that the rest of the program
 * can use. The status is asked first, since the printer record is built with its busy and error
 * values. Model data then sets the name, the resolution and the capabilities, and a print job
 * becomes one buffer that goes out in a single write.
 */
import { wait } from '../../../lib/promises';
import type { SourcePrinter } from '../../contract';
import { familySource, STATUS_PATIENCE_MS } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, write, writeAndRead } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { godexCapabilities, godexCommands } from './capabilities';
import { GoDEXProcessJobToBuffer } from './job';
import { godexModel } from './model';
import { CUTTER_RECOVERY, type GoDEXState, godexState, STATUS_REQUEST } from './status';

const VENDOR_ID = 0x195f;
const STATUS_RETRIES = 50;

/** GoDEX printers, those sold by cab among them. */
export const GoDEXSource = familySource({
  name: 'GoDEX',
  idPrefixes: ['GoDEX-USB'],
  devices: () => findByVendorIdPromise(VENDOR_ID),
  printersOf: async (device) => GoDEXUsbPrinter(device, await statusPromise(device)),
});

const GoDEXUsbPrinter = (device: UsbDeviceRecord, { busy, error }: GoDEXState): SourcePrinter => {
  const model = godexModel(device);
  return usbPrinter({
    family: 'GoDEXUsbPrinter',
    device,
    id: `GoDEX-USB-${device.serial}`,
    name: `${model.mfg} ${model.name}`,
    dpi: model.dpi,
    mfg: model.mfg,
    prod: device.productName,
    record: { busy, error, defaultConfig: godexCapabilities(model) },
    commands: godexCommands,
    printJob: (job) => write(device, GoDEXProcessJobToBuffer(model, job), { rest: labelRests.ezpl }),
  });
};

/** Never fails: a printer that can't be asked may still print. */
const statusPromise = async (device: UsbDeviceRecord): Promise<GoDEXState> => {
  // Two limits end the polling of a silent printer: the deadline, and the count, which allows 51
  // requests with 50 waits between them.
  const end = Date.now() + STATUS_PATIENCE_MS;
  try {
    for (let left = STATUS_RETRIES; ; left--) {
      const reply = await writeAndRead(device, STATUS_REQUEST);
      if (reply.length > 0) return stateOf(device, reply);
      if (left === 0 || Date.now() > end) return { busy: false, error: 'Not Responding' };
      await wait(50);
    }
  } catch (error) {
    console.error('GoDEXStatus status error:', error);
    // A failed transfer leaves no error in the record, unlike a printer that stays silent, which
    // is shown as "Not Responding".
    return { busy: false, error: null };
  }
};

const stateOf = (device: UsbDeviceRecord, reply: Buffer): GoDEXState => {
  // cutterFailed is split off because it only triggers the recovery and is no part of the state.
  // The write isn't awaited, so the caller gets "Cutter Error" at once and a failed recovery is
  // merely logged.
  const { cutterFailed, ...state } = godexState(reply);
  // The printer needs it before anything else that it is sent.
  if (cutterFailed)
    write(device, CUTTER_RECOVERY).catch((error) => console.error('GoDEX cutter recovery:', error));
  return state;
};
