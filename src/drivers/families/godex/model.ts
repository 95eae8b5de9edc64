import type { UsbDeviceRecord } from '../../usb/deviceRecord';

/** What the names of a device tell of the printer. */
export interface GoDEXModel {
  readonly name: string;
  readonly mfg: 'GoDEX' | 'CAB';
  readonly dpi: number;
}

export const godexModel = ({ productName, manufacturerName }: UsbDeviceRecord): GoDEXModel => {
  // Without a product name, the maker's name holds both.
  const isCabModel = productName === '' && manufacturerName.startsWith('CAB ');
  const text = productName || (isCabModel ? manufacturerName.replace('CAB', '') : manufacturerName);
  const name = text.replaceAll('Godex', '').trim();
  return { name, mfg: isCabModel || manufacturerName === 'CAB' ? 'CAB' : 'GoDEX', dpi: dpiOf(name) };
};

const dpiOf = (name: string): number => {
  if (/^(RT86\d|ZX1600)/.test(name)) return 600;
  // A 3 inside a number, not one at its end: RT833i has 300 dpi, RT823i has 203.
  return /[\d/]3\d/.test(name) ? 300 : 203;
};

const widths: readonly [RegExp, number][] = [
  [/^(ZX|EZ2)/, 4.09],
  [/^EZ6/, 6.61],
  [/^HD8/, 8.64],
  [/^MX2/, 1.89],
  [/^MX3/, 2.8],
];

/** The width of the print head. */
export const printWidthIn = ({ name, dpi }: GoDEXModel): number => {
  if (/^[DR]T2/.test(name)) return dpi === 203 ? 2.12 : 2.24;
  const known = widths.find(([pattern]) => pattern.test(name));
  return known ? known[1] : dpi === 300 || dpi === 600 ? 4.16 : 4.25;
};

export const tearOffStopPositionDefault = ({ name, mfg }: GoDEXModel): number =>
  /^DT\d/.test(name) || mfg === 'CAB' ? 16 : 11;
