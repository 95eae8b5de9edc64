/*
 * Lists the USB devices with QL in their names as printers and prints labels on them. A device
 * must first answer with a whole status, from which come its resolution, media size, colours and
 * error. The same status object is kept for printing, where BrotherCommon needs it to lay out the
 * page.
 */
import { wait } from '../../../lib/promises';
import {
  BROTHER_COLOR_BLACK,
  BROTHER_COLOR_MODE,
  BROTHER_COLOR_RED,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  CUT_MODE_NONE,
  MM_IN_INCHES,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
} from '../../../model/constants';
import { UnprintableAreaRecord } from '../../../model/records';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { windowsBatches } from '../../usb/windowsBatches';
import { usbPrinter } from '../../usbPrinter';
import { BrotherCommon, unprintable } from './job';
import { type BrotherStatus, MEDIA_CONTINUOUS, statusPromise } from './status';

const VENDOR_ID = 0x04f9;
const SETTLE_MS = 250;

export const BrotherSource = familySource({
  name: 'BROTHER',
  idPrefixes: ['Brother-USB'],
  devices: async () => {
    const devices = await findByVendorIdPromise(VENDOR_ID);
    // The vendor id doesn't tell the kind of device, so one of the names must contain QL, in
    // capitals.
    return devices.filter((device) => `${device.productName} ${device.manufacturerName}`.includes('QL'));
  },
  // statusPromise rejects when no whole status arrives, so no printer is built without one.
  printersOf: async (device) => BrotherUsbPrinter(device, await statusPromise(device)),
});

/**
 * Jobs use the status read at listing time, so a page is laid out for the media that was loaded
 * then.
 */
const BrotherUsbPrinter = (device: UsbDeviceRecord, status: BrotherStatus): SourcePrinter => {
  const { dpi, error, model, mediaTypeByte, mediaLength, mediaWidth, mediaTwoColor } = status;
  // Continuous media has length 0, which becomes null here instead of a label without height. 62
  // mm become about 732.3 dots.
  const dots = (mm: number) => (mm === 0 ? null : (mm * dpi) / MM_IN_INCHES);
  return usbPrinter({
    family: 'BrotherUsbPrinter',
    device,
    id: `Brother-USB-${device.serial}`,
    name: `${device.manufacturerName || 'Brother'} ${model}`.replace('Brother Brother', 'Brother'),
    dpi,
    mfg: 'Brother',
    prod: device.productName,
    record: {
      error,
      unprintable: UnprintableAreaRecord(unprintable),
      continuous: mediaTypeByte === MEDIA_CONTINUOUS,
      mediaLengthDots: dots(mediaLength),
      mediaWidthDots: dots(mediaWidth),
      defaultConfig: {
        [THERMAL_MODE]: [THERMAL_MODE_DIRECT],
        [CUT_MODE]: [CUT_MODE_CUT_EACH, CUT_MODE_NONE],
        tuneableX: true,
        ...(mediaTwoColor && { [BROTHER_COLOR_MODE]: [BROTHER_COLOR_BLACK, BROTHER_COLOR_RED] }),
      },
    },
    printJob: async (job) => {
      // The write must end before the pause begins, so the job is done 250 ms after its last byte
      // was handed over.
      await write(device, BrotherCommon(job, status), { ...windowsBatches, rest: labelRests.brother });
      await wait(SETTLE_MS);
    },
  });
};
