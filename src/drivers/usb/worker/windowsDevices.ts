import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { UsbDeviceRecord } from '../deviceRecord';

const run = promisify(execFile);

const PRINTER_INTERFACES = '{28d78fad-5a12-11d1-ae5b-0000f803a8c2}';
const REGISTRY_KEY = `HKLM\\SYSTEM\\CurrentControlSet\\Control\\DeviceClasses\\${PRINTER_INTERFACES}`;

/** The families ask one after another for their vendors: they share one look. */
const LOOK_AGAIN_MS = 1000;

/** The USB printers that Windows' own driver serves now. */
export const windowsDevices = (): (() => Promise<readonly UsbDeviceRecord[]>) => {
  const names = new Map<string, Promise<DeviceNames>>();
  let devices: Promise<readonly UsbDeviceRecord[]> = Promise.resolve([]);
  let lookedAt = 0;

  const look = async (): Promise<readonly UsbDeviceRecord[]> => {
    // The key is missing until the first printer is plugged in.
    const { stdout } = await run('reg', ['query', REGISTRY_KEY, '/s']).catch(() => ({ stdout: '' }));
    const attached = attachedPrinters(stdout);
    for (const id of names.keys()) if (!attached.some((device) => device.id === id)) names.delete(id);
    return Promise.all(
      attached.map(async (device) => {
        const own = names.get(device.id) ?? deviceNames(device.id);
        names.set(device.id, own);
        return { ...device, ...(await own) };
      }),
    );
  };

  return () => {
    if (Date.now() - lookedAt > LOOK_AGAIN_MS) {
      lookedAt = Date.now();
      devices = look();
    }
    return devices;
  };
};

/**
 * Reads what the registry tells of printer interfaces. It keeps those of printers that were unplugged; only
 * attached ones are linked.
 */
export const attachedPrinters = (registry: string): readonly UsbDeviceRecord[] => {
  const linked = registry
    .split(/\r?\n(?=HKEY_)/)
    .filter((key) => /\\#\\Control\r?\n/i.test(key) && /Linked\s+REG_DWORD\s+0x1\s/i.test(`${key}\n`))
    .map((key) => /##\?#(USB#[^\\\r\n]+)\\#\\Control/i.exec(key)?.[1])
    .filter((name) => name !== undefined);
  return linked.flatMap((name) => {
    const [, hardware = '', serial = ''] = name.split('#');
    const ids = /^VID_([0-9A-F]{4})&PID_([0-9A-F]{4})(?:&MI_([0-9A-F]{2}))?/i.exec(hardware);
    if (!ids) return [];
    const [vid, pid, interfaceId] = ids.slice(1).map((id) => Number.parseInt(id ?? '0', 16));
    return UsbDeviceRecord({
      id: `\\\\?\\${name}`,
      vid,
      pid,
      interfaceId,
      manufacturerName: '',
      productName: '',
      serial,
      online: true,
    });
  });
};

type DeviceNames = Pick<UsbDeviceRecord, 'manufacturerName' | 'productName'>;

/**
 * The names that the printer itself gives, which only Windows' device functions tell. The maker's stands before the
 * product's in the name of the printer that Windows finds behind the USB device.
 */
const deviceNames = async (id: string): Promise<DeviceNames> => {
  const [, hardware, serial] = id.replace('\\\\?\\', '').split('#');
  const property = (device: string, name: string) =>
    `(Get-PnpDeviceProperty -InstanceId ${device} -KeyName 'DEVPKEY_Device_${name}').Data`;
  const script = [
    `"$(${property('$env:USB_DEVICE', 'BusReportedDeviceDesc')})"`,
    `$printer = ${property('$env:USB_DEVICE', 'Children')} | Select-Object -First 1`,
    `if ($printer) { "$(${property('$printer', 'BusReportedDeviceDesc')})" }`,
  ].join('; ');
  try {
    const { stdout } = await run('powershell', ['-NoProfile', '-NonInteractive', '-Command', script], {
      env: { ...process.env, USB_DEVICE: `USB\\${hardware}\\${serial}` },
    });
    const [productName = '', printer = ''] = stdout.split(/\r?\n/).map((line) => line.trim());
    return { productName, manufacturerName: makerOf(printer, productName) };
  } catch (error) {
    console.warn(`No name for ${id}:`, error);
    return { productName: '', manufacturerName: '' };
  }
};

const makerOf = (printer: string, product: string): string => {
  if (!printer.endsWith(product)) return printer.split(' ')[0]!;
  return printer.slice(0, printer.length - product.length).trim() || printer.split(' ')[0]!;
};
