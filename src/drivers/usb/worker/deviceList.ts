import type { Device } from 'usb';
import { UsbDeviceRecord } from '../deviceRecord';
import { printerInterface } from './deviceConnection';

/** The devices attached now. Each is asked for its names once, so that searches don't disturb its printing. */
export class DeviceList {
  private readonly records = new Map<string, UsbDeviceRecord>();
  private readonly failed = new Set<string>();

  constructor(private readonly devices: () => Device[]) {}

  async ofVendor(vid: number): Promise<readonly UsbDeviceRecord[]> {
    const devices = this.devices();
    this.forgetAllBut(new Set(devices.map(idOf)));
    const ofVendor = devices.filter((device) => device.deviceDescriptor.idVendor === vid);
    const records = await Promise.all(ofVendor.map((device) => this.recordOf(device)));
    return records.filter((record) => record !== null);
  }

  /** Fails when nothing is attached there any more. */
  device(id: string): Device {
    const device = this.devices().find((device) => idOf(device) === id);
    if (!device) throw new Error('NO_DEVICE');
    return device;
  }

  private async recordOf(device: Device): Promise<UsbDeviceRecord | null> {
    const id = idOf(device);
    const known = this.records.get(id);
    if (known) return known;
    try {
      const record = await readRecord(device);
      this.records.set(id, record);
      this.failed.delete(id);
      return record;
    } catch (error) {
      if (!this.failed.has(id)) console.warn(`USB device ${id} left out:`, error);
      this.failed.add(id);
      return null;
    }
  }

  private forgetAllBut(attached: ReadonlySet<string>): void {
    for (const id of this.records.keys()) if (!attached.has(id)) this.records.delete(id);
    for (const id of this.failed) if (!attached.has(id)) this.failed.delete(id);
  }
}

const idOf = ({ busNumber, deviceAddress, deviceDescriptor }: Device): string =>
  [busNumber, deviceAddress, deviceDescriptor.idVendor, deviceDescriptor.idProduct].join(':');

const readRecord = async (device: Device): Promise<UsbDeviceRecord> => {
  const { idVendor, idProduct, iManufacturer, iProduct, iSerialNumber } = device.deviceDescriptor;
  device.open();
  try {
    const text = (index: number): Promise<string> =>
      new Promise((resolve, reject) => {
        device.getStringDescriptor(index, (error, value) =>
          error ? reject(error) : resolve((value ?? '').replaceAll('\0', '').trim()),
        );
      });
    const manufacturerName = await text(iManufacturer);
    const productName = await text(iProduct);
    // Printers without a serial are told apart by the socket they are plugged into.
    const serial = (await text(iSerialNumber)) || [device.busNumber, ...(device.portNumbers ?? [])].join('.');
    return UsbDeviceRecord({
      id: idOf(device),
      vid: idVendor,
      pid: idProduct,
      interfaceId: printerInterface(device),
      manufacturerName,
      productName,
      serial,
      online: true,
    });
  } finally {
    device.close();
  }
};
