/*
 * Checks the exact bytes that TSCCommon builds for a label, and that TSCSource finds a simulated
 * USB printer whose answers arrive in separate replies. The label cases compare whole jobs as
 * text, with line ends shown as bars.
 */
import { expect, test, vi } from 'vitest';
import { wait } from '../../../lib/promises';
import {
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  DARKNESS,
  STOP_POSITION,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import { PrinterRecord } from '../../../model/records';
import { jobWithDots } from '../../testing/jobs';
import { printersOfAllFamilies } from '../../testing/printers';
import { startSimulatedUsb } from '../../testing/usbWorkers';
import { TSCCommon } from './job';
import { TSCSource } from './tsc';

vi.spyOn(console, 'info').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

const withRibbon = PrinterRecord({ defaultConfig: { [THERMAL_MODE]: [THERMAL_MODE_TRANSFER] } });

test.each([
  [
    { config: {} },
    'SIZE 16 dot,1 dot|SET RIBBON OFF|SET CUTTER OFF|REFERENCE 0,0|DIRECTION 1,0||SHIFT 0|OFFSET 0.0 mm|' +
      'DENSITY 7|SPEED 4|CLS|BITMAP 0,0,2,1,0,\xfd\xff|PRINT 1,1|',
  ],
  [
    {
      config: { tuneX: -1, tuneY: 2, [STOP_POSITION]: '8', [CUT_MODE]: CUT_MODE_CUT_EACH, [DARKNESS]: 0 },
      printer: withRibbon,
      continuous: true,
    },
    'SIZE 16 dot,1 dot|SET RIBBON ON|SET CUTTER 1|REFERENCE 0,0|DIRECTION 1,0|GAP 0,0|SHIFT 2|OFFSET 1.0 mm|' +
      'DENSITY 0|SPEED 4|CLS|BITMAP 0,0,2,1,0,\xfb\xff|PRINT 1,1|',
  ],
])('a label with %j', (values, text) => {
  // The inked dot at the left of a 10-dot row moves to dot 6 of 16, and a 0 bit prints, hence
  // 0xfd. With tuneX -1 it stands at dot 5, hence 0xfb.
  const job = jobWithDots([10, 1], [[0, 0]], values);
  expect(TSCCommon(job, 203).toString('latin1').replaceAll('\r\n', '|')).toBe(text);
});

test('the thermal mode of the design comes before that of the printer', () => {
  const job = jobWithDots([8, 1], [], {
    config: { [THERMAL_MODE]: THERMAL_MODE_DIRECT },
    printer: withRibbon,
  });
  expect(TSCCommon(job, 203).toString('latin1')).toContain('SET RIBBON OFF');
});

const usb = startSimulatedUsb();

test('a printer that answers in pieces is found by all that it said', async () => {
  const { device } = printersOfAllFamilies.find(({ printer }) => printer.id === 'TSC-USB-A77')!;
  const [request] = Object.keys(device.answers!);
  // Each answer starts with a status without errors, as parseStatus throws on a longer reply that
  // has none.
  const answering = (answer: string) =>
    usb.plugIn({ ...device, vid: 0x1fc9, pid: 0x2016, answers: { [request!]: `\x02@@@@\x03\r\n${answer}` } });
  answering('TVDPI=203;MODEL=Label;');
  const printers = TSCSource.printers();
  // askTwice writes its request twice, so two transfers show that the first attempt has asked
  // before the answer changes.
  for (let asked = 0; asked < 2; asked += usb.takeTransfers(device.serial).length) await wait(10);
  answering('SERIAL=A1B2;');
  // The serial comes from the second answer and the resolution from the first. The model is named
  // after the product id, not after the reported Label.
  expect((await printers).map((printer) => printer.toRecord())).toMatchObject([
    { id: 'xPrinter-USB-A1B2', name: 'xPrinter XP-370B', dpi: 203 },
  ]);
});
