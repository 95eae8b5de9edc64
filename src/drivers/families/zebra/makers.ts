import type { UsbDeviceRecord } from '../../usb/deviceRecord';

export const VENDOR_ZEBRA = 0x0a5f;
export const VENDOR_HP = 0x03f0;

interface Maker {
  readonly name: string;
  /** Which of the vendor's products are ZPL printers; all when missing. */
  readonly prints?: (pid: number) => boolean;
}

const makers: ReadonlyMap<number, Maker> = new Map<number, Maker>([
  [VENDOR_ZEBRA, { name: 'Zebra' }],
  [0x0c2e, { name: 'Honeywell', prints: (pid) => pid !== 0x0901 }],
  [0x0b0b, { name: 'Datamax-O`Neil' }],
  [VENDOR_HP, { name: 'HP', prints: (pid) => pid === 0x013c || pid === 0x0139 }],
  [0x08a6, { name: 'Toshiba' }],
  [0x1d90, { name: 'Citizen', prints: (pid) => pid !== 0x210e }],
]);

export const vendors: readonly number[] = [...makers.keys()];

/** Empty for a device that is no printer of this family. */
export const makerOf = ({ vid, pid }: UsbDeviceRecord): string => {
  const maker = makers.get(vid);
  return maker && (maker.prints?.(pid) ?? true) ? maker.name : '';
};
