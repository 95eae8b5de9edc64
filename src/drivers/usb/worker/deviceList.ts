/*
 * Turns the attached devices that `devices` reports into records, and finds the device behind a
 * record's id again. A search first forgets what was unplugged, then asks the vendor's devices
 * that have no record yet for their strings, and last sets equal serials apart. Both maps go by
 * the id from `idOf`, so a device that comes back under another address is asked anew. Failed
 * devices are tried again at each search for their vendor.
 */
import type { Device } from 'usb';
import { UsbDeviceRecord } from '../deviceRecord';
import { isPrinter, printerInterface } from './deviceConnection';
import { ownSerials } from './ownSerials';

/** The devices attached now. Each is asked for its names once, so that searches don't disturb its printing. */
export class DeviceList {
  private readonly records = new Map<string, UsbDeviceRecord>();
  /** What could not be asked for its names, and why. */
  private readonly failed = new Map<string, string>();
  /**
   * Not emptied when devices are forgotten: a serial once seen twice keeps its suffix.
   */
  private readonly sharedSerials = new Set<string>();

  constructor(private readonly devices: () => Device[]) {}

  /** The user has no right to use a printer that is attached. */
  get isRefused(): boolean {
    return [...this.failed.values()].some((reason) => reason.includes('ACCESS'));
  }

  async ofVendor(vid: number): Promise<readonly UsbDeviceRecord[]> {
    const devices = this.devices();
    // Takes the devices of every vendor, because searches for different vendors share the maps.
    this.forgetAllBut(new Set(devices.map(idOf)));
    const ofVendor = devices.filter((device) => device.deviceDescriptor.idVendor === vid);
    const found = await Promise.all(
      ofVendor.map(async (device) => ({ device, record: await this.recordOf(device) })),
    );
    const named = found.flatMap(({ device, record }) =>
      record ? [{ record, serial: record.serial, socket: socketOf(device), address: addressOf(device) }] : [],
    );
    const serials = ownSerials(named, this.sharedSerials);
    // A copy, so the kept record still has the device's own serial to compare next time.
    return named.map(({ record }, index) => ({ ...record, serial: serials[index]! }));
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
      // An empty reason for what is no printer keeps `isRefused` from counting it, yet still
      // silences the next warning.
      this.failed.set(id, isPrinter(device) ? (error as Error).message : '');
      return null;
    }
  }

  private forgetAllBut(attached: ReadonlySet<string>): void {
    for (const id of this.records.keys()) if (!attached.has(id)) this.records.delete(id);
    for (const id of this.failed.keys()) if (!attached.has(id)) this.failed.delete(id);
  }
}

/**
 * Such as 1:7:2655:288 for bus 1, address 7, vendor 0x0a5f and product 0x0120.
 */
const idOf = ({ busNumber, deviceAddress, deviceDescriptor }: Device): string =>
  [busNumber, deviceAddress, deviceDescriptor.idVendor, deviceDescriptor.idProduct].join(':');

/**
 * Bus 1 with ports 2 and 3 gives 1.2.3; without known ports only the bus is left, and the address
 * has to decide.
 */
const socketOf = ({ busNumber, portNumbers }: Device): string =>
  [busNumber, ...(portNumbers ?? [])].join('.');

const addressOf = ({ deviceAddress }: Device): string => String(deviceAddress);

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
    // Without a serial it is still the same printer in another socket.
    const serial =
      (await text(iSerialNumber)) || [idVendor, idProduct].map((id) => id.toString(16)).join('.');
    // `printerInterface` needs the device open, so the record is made before `finally` closes it.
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
