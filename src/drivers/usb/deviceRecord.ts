import { defineRecord } from '../../lib/record';

/** One attached USB device. */
export interface UsbDeviceRecord {
  /** Where the device is attached: on Windows the path of its printer interface, elsewhere bus and address. */
  readonly id: string;
  readonly vid: number;
  readonly pid: number;
  /** The interface that talks to the printer. */
  readonly interfaceId: number;
  readonly manufacturerName: string;
  readonly productName: string;
  /** Names the device in every search, and the worker process that serves it. */
  readonly serial: string;
  readonly online: boolean;
}
export const UsbDeviceRecord = defineRecord<UsbDeviceRecord>({
  id: 'NA',
  vid: -1,
  pid: -1,
  interfaceId: 0,
  manufacturerName: 'NA',
  productName: 'NA',
  serial: 'NA',
  online: false,
});

/** The same for all interfaces of a device: Windows numbers them at the end of their serials. */
export const deviceOfSerial = (serial: string): string => serial.replace(/&\d{4}$/, '');
