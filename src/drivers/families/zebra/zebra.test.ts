/*
 * Checks the printers of the Zebra family from the outside: the ZPL commands for a range of
 * settings, how status replies are read, when a printer counts as busy, and the exact bytes of
 * EPL2 labels. The status tests build on one sample reply, in which single fields are replaced to
 * bring about an error.
 */
import { expect, test } from 'vitest';
import {
  BLACK_MARK_OFFSET,
  CUT_MODE,
  CUT_MODE_CUT_BETWEEN_COPIES,
  CUT_MODE_CUT_EACH,
  CUT_MODE_CUT_LAST,
  DARKNESS,
  PRINT_MODE,
  PRINT_MODE_PEEL_OFF,
  SENSOR_MODE,
  SENSOR_MODE_REFLECTIVE,
  SPEED,
  STOP_POSITION,
  THERMAL_MODE,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import { PrinterRecord, type PrintJobRecord } from '../../../model/records';
import { jobWithDots, jobWithInk } from '../../testing/jobs';
import { wsHybridCapabilities } from '../sato/capabilities';
import { busyTest } from './busyTest';
import { EplCommon } from './epl';
import { errorFor, replyLines, zplStatus } from './status';
import { ZplCommon, zplCapabilities } from './zpl';

/**
 * A label of 800 by 2 dots, all inked; the second argument overrides fields of the job.
 */
const jobOf = (config: object, values: Partial<PrintJobRecord> = {}) =>
  jobWithInk([800, 2], () => true, { config, ...values });

const hp = PrinterRecord({ id: 'HP-USB-1' });
const withSensors = PrinterRecord({ defaultConfig: wsHybridCapabilities });

// Each case lists only the commands it is about. A tuneX of 7 widens the label by 14 dots and
// starts the picture at 14, while -7 widens it equally and starts at 0, so the picture's middle
// moves 7 dots from the label's either way. Stop positions end at 999 and are padded to three
// digits. The last cut waits while more labels follow.
test.each<[object, Partial<PrintJobRecord>, string[]]>([
  [
    {},
    {},
    ['^MMT', '~TA000', '^MNA', '^MTD', '^JMA^PR3,3', '~SD16', '^PQ1,0,0,Y', '^PW800', '^LT0^FO0,0^GFB'],
  ],
  [{ tuneX: 7, tuneY: -2 }, {}, ['^PW814', '^LT-2^FO14,0^GFB']],
  [{ tuneX: '-7', tuneY: '' }, {}, ['^PW814', '^LT0^FO0,0^GFB']],
  [{ [STOP_POSITION]: 1200 }, {}, ['~TA999']],
  [{ [STOP_POSITION]: -5 }, {}, ['~TA-005']],
  [{ [CUT_MODE]: CUT_MODE_CUT_LAST }, { copies: 3, moreLabelsToPrint: true }, ['^MMT', '^PQ3,0,0,Y', '^XB']],
  [{ [CUT_MODE]: CUT_MODE_CUT_LAST }, { copies: 3 }, ['^MMC', '^PQ3,3,0,Y']],
  [{ [CUT_MODE]: CUT_MODE_CUT_EACH }, { copies: 3 }, ['^MMC', '^PQ3,1,0,Y']],
  [{ [CUT_MODE]: CUT_MODE_CUT_BETWEEN_COPIES }, { copies: 4 }, ['^MMC', '^PQ4,4,0,Y']],
  [{ [BLACK_MARK_OFFSET]: 12 }, { printer: hp }, ['^MNM,12']],
  [{ [BLACK_MARK_OFFSET]: 0 }, { printer: hp }, ['^MNW']],
  [{ [SENSOR_MODE]: SENSOR_MODE_REFLECTIVE }, {}, ['^MNA']],
  [{ [SENSOR_MODE]: SENSOR_MODE_REFLECTIVE }, { printer: withSensors }, ['^MNM']],
  [{}, { continuous: true }, ['^MNN', '^LL2']],
  [{ [THERMAL_MODE]: THERMAL_MODE_TRANSFER, [PRINT_MODE]: PRINT_MODE_PEEL_OFF }, {}, ['^MTT', '^MMP']],
  // A design can't smuggle in commands.
  [{ [SPEED]: '3^XZ', [DARKNESS]: '9\n~JR' }, {}, ['^JMA^PR3,3', '~SD16']],
])('ZPL for %j and a job of %o', (config, values, commands) => {
  const text = Buffer.concat([...ZplCommon(jobOf(config, values))]).toString('latin1');
  // A command must start a line and end at a line end or a comma, so that a longer command with
  // the same start can't pass. The characters with a meaning in patterns are escaped first.
  for (const command of commands)
    expect(text).toMatch(new RegExp(`\\n${command.replace(/[\\^~]/g, '\\$&')}(\\n|,)`));
});

/**
 * zplStatus tells these lines apart by their number of fields: 12 in the first, 11 in the second.
 * The fifth field of the first, 005, is the number of waiting labels.
 */
const HOST =
  '\x02030,0,0,0812,005,0,0,0,000,0,0,0\x03\r\n\x02000,0,0,0,0,2,4,0,00000000,1,000\x03\r\n\x021234,0\x03\r\n';

// The third field is dots per millimetre: 8 * 25.4 gives 203, 12 gives 305, which is taken as 300,
// and 24 gives 610. The last printer has six fields, and a cutter counts only where there are
// exactly five.
test.each([
  ['ZTC GK420d-200dpi,V61.17.11Z,8,8176KB', { model: 'ZTC GK420d', dpi: 203, cutter: false }],
  ['GX430t-300dpi,V56,12,2104KB,CUTTER DETECTED', { model: 'GX430t', dpi: 300, cutter: true }],
  ['ZT411,V92,24,8192KB,CUTTER DETECTED,RFID', { model: 'ZT411', dpi: 610, cutter: false }],
])('a printer that identifies itself with %s', (identity, expected) => {
  const status = zplStatus(replyLines(Buffer.from(`${HOST}\x02${identity}\x03\r\n`)));
  expect(status).toMatchObject({ ...expected, bufferSize: 5 });
  // The choice of cut modes is missing altogether without a cutter.
  expect(zplCapabilities(status!)[CUT_MODE]?.length).toBe(expected.cutter ? 4 : undefined);
});

// The first case is paused as well, but the cause is reported rather than the pause. In the last
// one the ribbon field before the final 0 is set alone, which is no error, as both must be 1.
test.each([
  ['030,1,1,', '000,0,0,0,', 'Media out'],
  ['030,0,1,', '000,0,1,0,', 'Head open'],
  ['030,0,1,', '000,0,0,1,', 'Paused'],
  ['030,0,0,', '000,0,0,1,', null],
])('what keeps a printer from printing: %s %s', (first, second, error) => {
  const host = HOST.replace('030,0,0,', first).replace('000,0,0,0,0', `${second}0`);
  const reply = Buffer.from(`${host}\x02ZD420,V1,8,2104KB\x03\r\n`);
  expect(zplStatus(replyLines(reply))?.error).toBe(error);
});

test('a printer without a ribbon takes the jobs that need none', () => {
  // Both ribbon fields are 1 here, and the pause that comes with it gives way to the ribbon error.
  const host = HOST.replace('030,0,0,', '030,0,1,').replace('000,0,0,0,0', '000,0,0,1,1');
  const status = zplStatus(replyLines(Buffer.from(`${host}\x02ZD420,V1,8,2104KB\x03\r\n`)))!;
  // Without a mode the job counts as direct thermal, so the missing ribbon doesn't matter to it.
  const errorWith = (mode?: string) => errorFor(jobOf({ [THERMAL_MODE]: mode }), status);
  expect([errorWith(THERMAL_MODE_TRANSFER), errorWith()]).toEqual(['Ribbon out', null]);
});

test('a printer is busy with more than four labels, or with more than it prints in two seconds', () => {
  const status = { model: '', dpi: 203, cutter: false, printerWidthDots: 0 };
  const isBusy = (imageHeight: number, bufferSize: number) =>
    busyTest(jobOf({}, { imageHeight }), { ...status, bufferSize }).isBusy;
  // At speed 3, a label of 812 dots is 4 inches long, so two seconds print 1.5 labels and the
  // minimum of 4 applies. One of 203 dots is 1 inch long, which makes the limit 6. Reaching the
  // limit isn't busy yet.
  expect([isBusy(812, 4), isBusy(812, 5), isBusy(203, 6), isBusy(203, 7)]).toEqual([
    false,
    true,
    false,
    true,
  ]);
});

test('EPL2 labels stand in the middle of the printer, paper as set bits', () => {
  const printer = PrinterRecord({ maxWidthBytes: 447 / 8 });
  // The half turn moves the dot from 0 to 9, the second bit of the second byte. Cleared among set
  // bits, that is 0xbf.
  const bytes = EplCommon(jobWithDots([10, 1], [[0, 0]], { printer, copies: 3 }));
  expect(bytes.toString('latin1')).toBe(
    'Q1,24\nq447\nZT\nJF\nOD\nR218,0\nf100\nN\nGW0,0,2,1,\xff\xbf\nP3\n\n',
  );
});

test('an EPL2 printer that does not tell its width refuses no label', () => {
  // 1000 dots are 125 bytes a row, sent in full because the width check is left out.
  const bytes = EplCommon(jobWithInk([1000, 1], () => true));
  expect(bytes.includes('GW0,0,125,1,')).toBe(true);
});
