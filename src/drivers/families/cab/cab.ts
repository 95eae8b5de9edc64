/*
 * Lists the USB devices of one vendor as printers and prints on them. Each device has to answer a
 * status request before its printer is built, but the content of the answer isn't used, so the
 * record carries no error. Jobs are turned into bytes by processBuffer and written in one call.
 */
import { retryForMs } from '../../../lib/promises';
import type { Values } from '../../../lib/values';
import {
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  CUT_MODE_NONE,
  CUT_MODE_UNINSTALLED,
  DARKNESS,
  JOB_HANDLES_COPIES,
  SENSOR_MODE,
  SENSOR_MODE_DEFAULT,
  SENSOR_MODE_REFLECTIVE,
  SENSOR_MODE_SEE_THROUGH,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { joinBytes } from '../../raster';
import { findByVendorIdPromise, write, writeAndRead } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { CAB_DPI, processBuffer } from './job';

const VENDOR_ID = 0x0985;
const STATUS_REQUEST = joinBytes('\x1bs');

export const CabSource = familySource({
  name: 'cab',
  idPrefixes: ['Cab-USB'],
  devices: () => findByVendorIdPromise(VENDOR_ID),
  printersOf: async (device) => {
    // Awaited only to learn that the device answers. If it stays silent through the retries, this
    // rejects and no printer is built.
    await answerOf(device);
    return CabUsbPrinter(device);
  },
});

/**
 * The same choices are offered for each device, since none are read from it. Copies are declared
 * as the printer's task because the job text carries their number in its A command. Darkness runs
 * as text from '-10' to '9'.
 */
const capabilities: Values = {
  tuneableX: true,
  tuneableY: true,
  [JOB_HANDLES_COPIES]: true,
  [THERMAL_MODE]: [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
  [DARKNESS]: Array.from({ length: 20 }, (_, i) => String(i - 10)),
  [SENSOR_MODE]: [SENSOR_MODE_DEFAULT, SENSOR_MODE_REFLECTIVE, SENSOR_MODE_SEE_THROUGH],
  [CUT_MODE]: [CUT_MODE_UNINSTALLED, CUT_MODE_NONE, CUT_MODE_CUT_EACH],
};

const CabUsbPrinter = (device: UsbDeviceRecord): SourcePrinter =>
  usbPrinter({
    family: 'CabUsbPrinter',
    device,
    id: device.serial,
    name: `${device.manufacturerName} ${device.productName}`,
    dpi: CAB_DPI,
    mfg: device.manufacturerName,
    prod: device.productName,
    record: { defaultConfig: capabilities },
    printJob: (job) => write(device, processBuffer(job), { rest: labelRests.cab }),
  });

/** Whatever the printer answers, it can print. */
const answerOf = (device: UsbDeviceRecord): Promise<Buffer> =>
  retryForMs(
    { timeoutMs: 5500, delay: 200, name: 'cab status', failureMessage: 'could not get status' },
    () => writeAndRead(device, STATUS_REQUEST),
  );
