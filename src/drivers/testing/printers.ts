/*
 * Pairs simulated USB devices with the printer records expected of them. Each device has its USB
 * ids and, where it is asked something, the exact request with its reply. Two requests are long,
 * so they are built first and then serve as keys in the table. The table follows the order of
 * usbSources, with two entries for Zebra, one for EPL and one for ZPL, so a new family needs its
 * entry at the matching place.
 */
import type { PrinterRecord } from '../../model/records';
import type { SimulatedDevice } from './simulatedUsb';

/**
 * Most expected ids end in the device's serial, and SATO's holds the USB ids in decimal as well:
 * vid 0x0828 and pid 1 give SATO-USB-2088-1-sato1. The TSC entry differs because its reply brings
 * a serial of its own: SERIAL=A77 gives TSC-USB-A77, though the device says tsc1. The record is
 * partial, so an entry can leave fields out, as GoDEX names busy but no error.
 */
export interface SimulatedPrinter {
  /**
   * A key in its answers is the whole request, control characters and line ends included, so a
   * change to a driver's request needs the same change here.
   */
  readonly device: SimulatedDevice;
  /** What the printer's record says of it. */
  readonly printer: Partial<PrinterRecord>;
}

/**
 * The printer writes the key, the value and a semicolon, so replies run together yet can be split:
 * TVDPI with 203 comes back as TVDPI=203; and the next key follows at once. The command is
 * inserted as it stands and must bring its own OUT if it needs one.
 */
const question = (key: string, command: string) => `OUT "${key}=";\r\n${command}\r\nOUT ";";\r\n`;

/**
 * Status and questions form one request, and the reply likewise has the status first and the three
 * values behind it. Each question already ends its line, so the lone line feed after it adds an
 * empty line that is part of the key.
 */
const tscRequest = [
  '\r\n~!E\r\n\x1b!S\x1b!D\r\n',
  question('TVDPI', 'OUT GETSETTING$("SYSTEM","INFORMATION","DPI");'),
  '\n',
  question('MODEL', 'OUT GETSETTING$("SYSTEM","INFORMATION","MODEL");'),
  '\n',
  question('SERIAL', 'OUT GETSETTING$("SYSTEM","INFORMATION","SERIAL");'),
  '\n',
].join('');

/**
 * The status is asked separately here and has its own key in the tovik entry. The empty first part
 * makes the text begin with a line end, and joining puts an empty line between questions but none
 * behind the last. Spaces after the commas and the extra "0" in some questions set them apart from
 * those of tscRequest. In the reply TOVIK=300v2 gives the name, not MODEL=X, and IP and MAC are
 * empty.
 */
const fourBRequest = [
  '',
  question('TOVIK', 'tovik-model'),
  question('DPI', 'OUT GETSETTING$("SYSTEM", "INFORMATION", "DPI", "0");'),
  question('MODEL', 'OUT GETSETTING$("SYSTEM", "INFORMATION", "MODEL", "0");'),
  question('CHECKSUM', 'OUT GETSETTING$("SYSTEM", "INFORMATION", "CHECKSUM", "0");'),
  question('IP', 'OUT GETSETTING$("CONFIG", "NET", "IP ADDRESS");'),
  question('MAC', 'OUT GETSETTING$("CONFIG", "NET", "MAC ADDRESS");'),
  question('SENSOR_GAP_INTENSION', 'OUT GETSETTING$("CONFIG", "SENSOR", "GAP INTENSION");'),
].join('\r\n');

/** A printer of each family, in the order in which they are listed. */
export const printersOfAllFamilies: readonly SimulatedPrinter[] = [
  {
    device: {
      serial: 'brother1',
      vid: 0x04f9,
      pid: 1,
      manufacturer: 'Brother',
      product: 'QL-820NWB',
      answers: { '\x1biS': `${'\0'.repeat(9)}\x10\x3e\x0a${'\0'.repeat(20)}` },
    },
    printer: { id: 'Brother-USB-brother1', name: 'Brother QL-820NWB', dpi: 300, error: 'Cover open' },
  },
  {
    device: {
      serial: 'tsc1',
      vid: 0x1203,
      pid: 1,
      product: 'TSC Printer',
      answers: { [tscRequest]: '\x02@@@A\x03\r\nTVDPI=203;MODEL=TSC TTP-247;SERIAL=A77;' },
    },
    printer: { id: 'TSC-USB-A77', name: 'TSC TTP-247', dpi: 203, error: 'Paper empty' },
  },
  {
    device: {
      serial: 'cab1',
      vid: 0x0985,
      pid: 1,
      manufacturer: 'cab',
      product: 'EOS2',
      answers: { '\x1bs': 'N-------N' },
    },
    printer: { id: 'cab1', name: 'cab EOS2', dpi: 300, error: null },
  },
  {
    device: { serial: 'epl1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } },
    printer: { id: 'Zebra-USB-epl1', name: 'Zebra TLP 2844 EPL', dpi: 203, error: null },
  },
  {
    device: {
      serial: 'zebra1',
      vid: 0x0a5f,
      pid: 0x0120,
      answers: {
        '\n~HS~HI\n':
          '\x02030,0,0,0812,000,0,0,0,000,0,0,0\x03\r\n\x02000,0,0,0,0,2,4,0,00000000,1,000\x03\r\n' +
          '\x021234,0\x03\r\n\x02ZD421-300dpi,V93,12,8192KB\x03\r\n',
      },
    },
    printer: { id: 'Zebra-USB-zebra1', name: 'Zebra ZD421', dpi: 300, error: null },
  },
  {
    device: {
      serial: 'sato1',
      vid: 0x0828,
      pid: 1,
      product: 'SATO CG4',
      answers: { '\x01MG\x05': `\x02  b${' '.repeat(22)}\x03\x02\0\x01${'\0'.repeat(28)}\x03` },
    },
    printer: { id: 'SATO-USB-2088-1-sato1', name: 'SATO CG4', dpi: 300, error: 'Head open' },
  },
  {
    device: {
      serial: 'bixolon1',
      vid: 0x1504,
      pid: 0x1d,
      manufacturer: 'Bixolon',
      product: 'SRP-350',
      answers: { '\x1da\x40': '\x20\0\x0a' },
    },
    printer: {
      id: 'Bixolon-USB-bixolon1',
      name: 'Bixolon SRP-350',
      dpi: 180,
      error: 'Cover open, Paper low, Paper out',
    },
  },
  {
    device: {
      serial: 'godex1',
      vid: 0x195f,
      pid: 1,
      product: 'Godex G530',
      answers: {
        '^XSET,WHENTOSENSING,0\r\n^XSET,BUZZER,0\r\n^XSET,IMMEDIATE,1\r\n~S,STATUS\r\n': '00,2\r\n',
      },
    },
    printer: { id: 'GoDEX-USB-godex1', name: 'GoDEX G530', dpi: 300, busy: true },
  },
  {
    device: { serial: 'phomemo1', vid: 0x0fe6, pid: 0x811e, product: 'Printer' },
    printer: { id: 'Phomemo-USB-phomemo1', name: 'Phomemo PM246', dpi: 203, error: null },
  },
  {
    device: { serial: 'rollo1', vid: 0x09c5, pid: 1, product: 'X1038 Rollo Printer' },
    printer: { id: 'Rollo-USB-rollo1', name: 'ROLLO X1038', dpi: 203, error: null },
  },
  {
    device: { serial: 'dymo1', vid: 0x0922, pid: 0x28, product: 'DYMO LabelWriter 550' },
    printer: { id: 'Dymo-USB-dymo1', name: 'DYMO LabelWriter 550', dpi: 300, error: null },
  },
  {
    device: { serial: 'idprt1', vid: 0x20d1, pid: 1, product: '\u0409 \u0409' },
    printer: { id: 'IDPRT-USB-idprt1', name: 'IDPRT IDPRT', dpi: 203, error: null },
  },
  {
    device: { serial: 'seiko1', vid: 0x0619, pid: 0x126 },
    printer: { id: 'Seiko-USB-seiko1', name: 'SII SLP 650', dpi: 300, error: null },
  },
  {
    device: {
      serial: 'tovik1',
      vid: 0x2d84,
      pid: 1,
      answers: {
        '\r\n~!E\r\n\x1b!S\x1b!D\r\n': '\x02`@@b\x03\r\n',
        [fourBRequest]: 'TOVIK=300v2;DPI=300;MODEL=X;CHECKSUM=090850DA;IP=;MAC=;SENSOR_GAP_INTENSION=1;',
      },
    },
    printer: { id: 'tovik-tovik1', name: 'tovik 300v2', dpi: 300, error: 'Paused, Printer open' },
  },
  {
    device: {
      serial: 'argox1',
      vid: 0x1664,
      pid: 1,
      product: 'ARGOX CP-3140',
      answers: { '\r\nUS\r\n': '\x15\x07' },
    },
    printer: { id: 'Argox-USB-argox1', name: 'Argox CP-3140', dpi: 300, error: 'Media out' },
  },
];
