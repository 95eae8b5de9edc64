/*
 * Prints labels through the drivers of all families to simulated USB devices, reads the written
 * bytes back into a picture and settings, and compares these with what was asked. The devices are
 * plugged in and found once, before the tests, which fills the map of printers that the tests
 * share. Each row of the table of printouts names one printer and what to expect of it. The same
 * rows serve to check picture and settings, labels wider than the head, and the direction of
 * tuning.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import type { Values } from '../lib/values';
import {
  BROTHER_COLOR_MODE,
  BROTHER_COLOR_RED,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  DARKNESS,
  MM_IN_INCHES,
  SPEED,
  STOP_POSITION,
  THERMAL_MODE,
  THERMAL_MODE_TRANSFER,
} from '../model/constants';
import type { PrintJobRecord } from '../model/records';
import type { SourcePrinter } from './contract';
import { usbSources } from './sources';
import { jobWithDots } from './testing/jobs';
import { printersOfAllFamilies } from './testing/printers';
import type { PrintedLabel } from './testing/readers/printedLabel';
import { type PrintHead, readers } from './testing/readers/readers';
import type { SimulatedDevice } from './testing/simulatedUsb';
import { misprints, type Place, type Print, testLabel } from './testing/testLabel';
import { findAllFamilies, startSimulatedUsb } from './testing/usbWorkers';

vi.spyOn(console, 'info').mockImplementation(() => {});
/**
 * Shared by all tests here: what one print has written stays until it is taken.
 */
const usb = startSimulatedUsb();

/** Printers that speak another language than the one above of the same family. */
const kindred: readonly SimulatedDevice[] = [
  {
    serial: 'red1',
    vid: 0x04f9,
    pid: 2,
    product: 'QL-800',
    answers: { '\x1biS': `${'\0'.repeat(10)}\x3e\x0a${'\0'.repeat(13)}\x80${'\0'.repeat(6)}` },
  },
  {
    serial: 'hex1',
    vid: 0x0a5f,
    pid: 0x0121,
    answers: { '\n~HS~HI\n': '\x02S4M-200dpi,V53,8,8192KB\x03\r\n' },
  },
  {
    serial: 'hybrid1',
    vid: 0x0828,
    pid: 2,
    product: 'SATO WS4',
    answers: { '\x1bArg\r\n\x1b\x1binfo\r\n\x1b\x1bexit\r\n': 'WS408,1,203\r\n' },
  },
  { serial: 'twin1', vid: 0x0922, pid: 0x22, product: 'DYMO Twin Turbo' },
  { serial: 'tape1', vid: 0x0922, pid: 0x1002, product: 'DYMO Tape' },
];

/**
 * The width is no multiple of 8 on purpose of the rows below: where a printer takes whole bytes,
 * 301 dots become 304, which shows in the expected paper.
 */
const SIZE = [301, 203] as const;

/** What a design can ask of a printer. */
const SETTINGS = {
  tuneY: 3,
  [DARKNESS]: '7',
  [SPEED]: '2',
  [THERMAL_MODE]: THERMAL_MODE_TRANSFER,
  [CUT_MODE]: CUT_MODE_CUT_EACH,
  [STOP_POSITION]: 12,
};

/**
 * A whole row also goes to misprints, which is why it may carry members of Print and PrintHead.
 */
interface Printout extends Print, Partial<PrintHead> {
  readonly printer: string;
  /**
   * In dots; SIZE where it is left out.
   */
  readonly size?: readonly [number, number];
  /** Where the picture lies; and where with the settings above, on a continuous medium. */
  readonly plain: Place;
  /**
   * Differs from the plain place by what the tune does, and by what a continuous medium changes.
   */
  readonly set: Place;
  /**
   * Goes into both prints, and in the second wins over the settings above.
   */
  readonly config?: Values;
  /**
   * Only for the second print; 5 where it is left out.
   */
  readonly tuneX?: number;
  /**
   * Asked for in both prints and expected back from the second; 1 where it is left out.
   */
  readonly copies?: number;
  /** What the printer is told then. */
  readonly settings?: Readonly<Record<string, string>>;
}

const place = (paper: Place['paper'], at: Place['at']): Place => ({ paper, at });

/**
 * Places are the size of the paper and the picture's corner on it, which may be negative where the
 * printer can't reach the label's edge. A tune of 5 mostly shows as 5 dots in the corner, from [3,
 * 0] to [8, 0]. In ZPL the label is widened by twice the tune instead, so 301 becomes 311 and the
 * corner moves to 10, while the printer itself is told tuneY as ^LT.
 */
const printouts: readonly Printout[] = [
  {
    // A Brother leaves out what it can't reach: 34 rows at the top, 24 at the bottom, and the sides.
    printer: 'Brother-USB-brother1',
    size: [732, 203],
    tuneX: -5,
    plain: place([720, 145], [-20, -34]),
    set: place([720, 145], [-25, -34]),
    settings: {
      flags: '6',
      mediaType: '10',
      mediaWidth: '62',
      mediaLength: '12',
      autoCut: '64',
      cutEach: '1',
    },
  },
  {
    printer: 'Brother-USB-red1',
    size: [732, 203],
    config: { [BROTHER_COLOR_MODE]: BROTHER_COLOR_RED },
    tuneX: -5,
    ink: 2,
    plain: place([720, 145], [-20, -34]),
    set: place([720, 145], [-25, -34]),
    settings: { expanded: '9' },
  },
  {
    printer: 'TSC-USB-A77',
    plain: place([304, 203], [3, 0]),
    set: place([304, 203], [8, 0]),
    settings: {
      SIZE: '304 dot,203 dot',
      'SET RIBBON': 'ON',
      'SET CUTTER': '1',
      GAP: '0,0',
      SHIFT: '3',
      OFFSET: '1.5 mm',
      DENSITY: '7',
      SPEED: '2',
    },
  },
  {
    // Tunes are millimetres here.
    printer: 'cab1',
    plain: place([304, 221], [0, 18]),
    set: place([363, 256], [59, 53]),
    copies: 3,
    settings: { H: '75,7,T', S: 'e;0,0,20,23,25', C: 'C 1' },
  },
  {
    printer: 'Zebra-USB-epl1',
    plain: place([831, 203], [265, 0]),
    set: place([831, 203], [265, 0]),
    copies: 3,
    settings: { Q: '203,24', O: '' },
  },
  ...['Zebra-USB-zebra1', 'Zebra-USB-hex1', 'SATO-USB-2088-2-hybrid1'].map((printer) => ({
    printer,
    plain: place([301, 203], [0, 0]),
    set: place([311, 203], [10, 0]),
    copies: 3,
    settings: {
      '^MM': 'C',
      '~TA': '012',
      '^MN': 'N',
      '^MT': 'T',
      '^PR': '2,2',
      '~SD': '7',
      '^PQ': '3,1,0,Y',
      '^LL': '203',
      '^LT': '3',
    },
  })),
  {
    // Its pictures come in groups of eight rows.
    printer: 'SATO-USB-2088-1-sato1',
    plain: place([304, 208], [0, 5]),
    set: place([304, 208], [5, 5]),
    copies: 3,
    settings: { PH: '0', A1: '02030301', CS: '2', '#E': '7', A3: 'H+5V+3' },
  },
  {
    printer: 'Bixolon-USB-bixolon1',
    plain: place([1024, 203], [-28, 0]),
    set: place([1024, 203], [-23, 0]),
  },
  {
    printer: 'GoDEX-USB-godex1',
    plain: place([304, 203], [0, 0]),
    set: place([304, 203], [5, 0]),
    settings: {
      '^XSET,SENSING,': '2',
      '^Q': '17,0,0-',
      '~Q': '+3',
      '^H': '7',
      '^W': '25',
      '^S': '2',
      '^A': 'T',
      '^D': '1',
      '^E': '12',
      end: 'E',
    },
  },
  {
    // What lies beside a picture that has a half turn is on its right.
    printer: 'Phomemo-USB-phomemo1',
    plain: place([554, 203], [3, 0]),
    set: place([549, 203], [3, 0]),
    settings: { REFERENCE: '245,0', DENSITY: '6', SPEED: '4' },
  },
  {
    printer: 'Rollo-USB-rollo1',
    plain: place([304, 203], [0, 0]),
    set: place([304, 203], [5, 0]),
    settings: { GAP: '3 mm,0 mm', DENSITY: '7', SPEED: '2' },
  },
  {
    printer: 'Dymo-USB-dymo1',
    plain: place([672, 203], [0, 0]),
    set: place([672, 203], [5, 0]),
    settings: { label: '1', end: 'feed' },
  },
  ...['Left', 'Right'].map((roll, index) => ({
    printer: `Dymo-USB-${roll}-twin1`,
    config: { [DARKNESS]: '112.5%' },
    plain: place([672, 145], [0, -58]),
    set: place([672, 145], [5, -58]),
    settings: { density: 'g', roll: String(index + 1) },
  })),
  {
    printer: 'Dymo-USB-Tape-tape1',
    size: [41, 203],
    rowBytes: 8,
    plain: place([64, 316], [11, 0]),
    set: place([64, 316], [16, 0]),
    settings: { density: 'e' },
  },
  {
    printer: 'IDPRT-USB-idprt1',
    plain: place([304, 203], [3, 0]),
    set: place([304, 203], [3, 0]),
    settings: { SIZE: '39 mm, 26 mm', DENSITY: '7', SPEED: '2' },
  },
  {
    printer: 'Seiko-USB-seiko1',
    plain: place([434, 155], [130, -48]),
    set: place([434, 155], [135, -48]),
  },
  {
    printer: 'tovik-tovik1',
    plain: place([304, 203], [0, 0]),
    set: place([304, 203], [5, 0]),
    settings: { SHIFT: '3', OFFSET: '12 dot', DENSITY: '7', GAP: '0,0', SPEED: '2' },
  },
  {
    printer: 'Argox-USB-argox1',
    plain: place([301, 228], [0, 0]),
    set: place([301, 231], [-5, 0]),
    settings: { R: '0,28', O: '' },
  },
];

/**
 * By the printer's id. The family's name is kept because it selects the reader for what the
 * printer is sent.
 */
const printers = new Map<string, { printer: SourcePrinter; family: string }>();

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Everything must be plugged in before the search, which runs only once.
  for (const device of [...printersOfAllFamilies.map(({ device }) => device), ...kindred]) usb.plugIn(device);
  const found = await findAllFamilies();
  // The search's results must be in the order of usbSources, as only the index tells which family
  // has found a printer.
  usbSources.forEach(({ name }, index) => {
    for (const printer of found[index]!) printers.set(printer.id, { printer, family: name });
  });
});

// Fails for a printer that has no row as well as for a row without a printer, so a new device
// can't go untested. A device with two rolls counts as two printers.
test('the printers of all families are here', () => {
  expect([...printers.keys()].sort()).toEqual(printouts.map(({ printer }) => printer).sort());
});

/** What comes out of the printer. */
const print = async ({ printer: id, rowBytes }: Printout, job: PrintJobRecord): Promise<PrintedLabel> => {
  const { printer, family } = printers.get(id)!;
  const { serial } = printer.nativeDevice!;
  // Throws away what the search or an earlier print has written, so that only this job's bytes are
  // read.
  usb.takeTransfers(serial);
  // The job gets the record of the printer that was found, since drivers choose commands by its
  // name, id and defaults.
  await printer.printJob({ ...job, printer: printer.toRecord(), isFirstLabel: true });
  const written = usb.takeTransfers(serial).map(({ bytes }) => bytes);
  // Between their labels DYMO's newest printers are told where a job begins and ends.
  const label = Buffer.concat(written.filter((bytes) => !/^\x1bA.$/s.test(bytes.toString('latin1'))));
  // The reader gets the resolution from the driver's printer, but the bytes in a row from the
  // table, where a row has them.
  return readers[family]!(label, { dpi: printer.dpi, rowBytes });
};

test.each(printouts)('$printer prints the picture to the dot, and as the design asks', async (printout) => {
  const { size = SIZE, plain, set, config, tuneX = 5, copies = 1, settings = {} } = printout;
  const printTest = (values: Partial<PrintJobRecord>) =>
    print(printout, testLabel(size, { copies, ...values }));

  // First without the settings above, so that a fault in the picture shows apart from what tuning
  // does.
  expect(misprints(await printTest({ config }), size, plain, printout)).toEqual([]);
  // The row's own config comes last: a printer whose darkness is a percentage replaces the "7",
  // which it wouldn't understand.
  const label = await printTest({ continuous: true, config: { ...SETTINGS, tuneX, ...config } });
  expect(misprints(label, size, set, printout)).toEqual([]);
  // Compares only the settings that the row names; the label may have others.
  expect(label).toMatchObject({ copies, settings });
});

/** What heads of known width reach of a label that is too wide for them, and how many millimetres that is. */
const reaches: Readonly<Record<string, readonly [place: 'left' | 'middle' | 'right', mm: number]>> = {
  'Zebra-USB-epl1': ['middle', 103],
  'GoDEX-USB-godex1': ['left', 105],
  'Phomemo-USB-phomemo1': ['right', 100],
  'Rollo-USB-rollo1': ['left', 100],
  'Dymo-USB-dymo1': ['left', 56],
  'Dymo-USB-Left-twin1': ['left', 56],
  'Dymo-USB-Right-twin1': ['left', 56],
  'Dymo-USB-Tape-tape1': ['middle', 9],
  'IDPRT-USB-idprt1': ['right', 100],
  'Seiko-USB-seiko1': ['left', 54],
  'tovik-tovik1': ['left', 54],
};

// Rows without an entry above are skipped. The others print one dot near the left edge, in the
// middle and near the right edge, of which the head reaches just one.
test.each(printouts.filter(({ printer }) => reaches[printer]))(
  'Of a label of 250 mm, $printer prints what its head reaches, and refuses one with more on it',
  async (printout) => {
    const { printer } = printers.get(printout.printer)!;
    const [reached, across] = reaches[printout.printer]!;
    for (const [place, mm] of Object.entries({ left: 6, middle: 125, right: 244 })) {
      // At 203 dpi the 250 mm are 1998 dots, and the dots at 6, 125 and 244 mm lie in columns 48,
      // 999 and 1950.
      const [width, x] = [250, mm].map((length) => Math.round((length * printer.dpi) / MM_IN_INCHES));
      // As a program's job, because a person's isn't checked where the printer tells its width.
      const label = { ...jobWithDots([width!, 100], [[x!, 60]]), isCommanded: true };
      if (place === reached) expect(inkOf(await print(printout, label))).toHaveLength(1);
      else {
        await expect(print(printout, label)).rejects.toThrow(`prints ${across} mm`);
        // The refusal must come before the first byte, or the printer would be left with a part of
        // a label.
        expect(usb.takeTransfers(printer.nativeDevice!.serial)).toEqual([]);
      }
    }
  },
);

/** How far a step to the right, and one back from the edge that leaves the printer first, move the print. */
const otherSteps: Readonly<Record<string, readonly [across: number, along: number]>> = {
  // Takes millimetres.
  cab1: [12, 12],
  'Argox-USB-argox1': [-1, 1],
};

/** The same three dots around the middle of a label that is turned by 0, 90, 180 and 270 degrees. */
const turnedLabels = (
  [
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
  ] as const
).map(([cos, sin]) => {
  // The cosine is 0 for the quarter turns, which swap width and height.
  const [width, height] = cos ? ([181, 221] as const) : ([221, 181] as const);
  // Turns a point around the middle. Without a turn (-5, -10) lies at (85, 100) on the label of
  // 181 by 221; after 90 degrees it lies at (120, 85) on the one of 221 by 181.
  const turned = (x: number, y: number) =>
    [(width >> 1) + x * cos - y * sin, (height >> 1) + x * sin + y * cos] as const;
  // Three corners of a rectangle of 10 by 20 dots: no turn or mirroring maps them onto themselves.
  return jobWithDots([width, height], [turned(-5, -10), turned(5, -10), turned(-5, 10)]);
});

test.each(printouts)(
  'A step of tuning moves what $printer prints by a dot, however the label is turned',
  async (printout) => {
    // What a printer can't tune is expected to stay where it is.
    const { tuneableX, tuneableY } = printers.get(printout.printer)!.printer.toRecord().defaultConfig;
    // Where a step is a millimetre, one moves the print by 12 dots, though five move it by 59
    // because of rounding.
    const [across, along] = otherSteps[printout.printer] ?? [tuneableX ? 1 : 0, tuneableY ? 1 : 0];
    for (const label of turnedLabels) {
      const before = inkOf(await print(printout, label));
      // Makes sure that there is something to compare: two empty lists would be equal after any
      // step.
      expect(before).toHaveLength(3);
      // Both directions, as drivers may treat a negative tune differently, such as by widening the
      // label on the other side.
      for (const step of [1, -1]) {
        // tuneX is left out where the printer can't tune it, but tuneY is sent even then and must
        // have no effect.
        const config = { ...(tuneableX && { tuneX: step }), tuneY: step };
        const after = inkOf(await print(printout, { ...label, config }));
        // Moving all dots alike keeps their order, so the lists can be compared as they are.
        expect(after).toEqual(before.map(([x, y]) => [x + step * across, y + step * along]));
      }
    }
  },
);

/** Where the dots lie as seen from what stays in its place, whatever is told to the printer. */
const inkOf = ({ width, height, dots, settings }: PrintedLabel): (readonly [x: number, y: number])[] => {
  // These commands make the printer begin at the label's far end, so places count from the right
  // and from the bottom.
  const beginsAtEnd = settings.DIRECTION === '0,0' || settings.Z === 'T';
  // The middle is what stays in place here. A step of 1 widens 181 dots to 183 and moves a dot
  // from column 85 to 87: from -5.5 to -4.5 as seen from the middle, which is one dot.
  const isCentred = settings['^PW'] !== undefined;
  const left = beginsAtEnd ? width : isCentred ? width / 2 : 0;
  // A shift that the printer makes itself isn't in the picture and has to be added. The first
  // command found counts; of "H+5V+3" it is the part after the V, which gives 3.
  const told = settings.SHIFT ?? settings['^LT'] ?? settings['~Q'] ?? settings.A3?.split('V')[1] ?? 0;
  // Dots are numbered row by row: with a width of 181, number 1000 is column 95 of row 5.
  return [...dots.keys()]
    .filter((at) => dots[at])
    .map((at) => [at % width, Math.floor(at / width)] as const)
    .map(([x, y]) => [x - left, (beginsAtEnd ? height - y : y) + Number(told)]);
};
