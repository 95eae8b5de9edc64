/*
 * Checks the GoDEX driver without a device: how a model is read from USB names, how a status reply
 * is understood, and which bytes a label becomes. The label tests feed small pictures to
 * GoDEXProcessJobToBuffer and compare the text of its commands and rows.
 */
import { expect, test, vi } from 'vitest';
import { CUT_MODE, CUT_MODE_CUT_EACH, CUT_MODE_NONE, STOP_POSITION } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { jobWithDots, jobWithInk } from '../../testing/jobs';
import { UsbDeviceRecord } from '../../usb/deviceRecord';
import { GoDEXProcessJobToBuffer } from './job';
import { type GoDEXModel, godexModel } from './model';
import { godexState } from './status';

vi.spyOn(console, 'error').mockImplementation(() => {});

test.each([
  ['Godex X530', '', 'X530', 'GoDEX', 300],
  ['Y2350', '', 'Y2350', 'GoDEX', 300],
  ['RT230', '', 'RT230', 'GoDEX', 300],
  ['RT823i', '', 'RT823i', 'GoDEX', 203],
  ['RT833i', '', 'RT833i', 'GoDEX', 300],
  ['RT863i', '', 'RT863i', 'GoDEX', 600],
  ['ZX1600', '', 'ZX1600', 'GoDEX', 600],
  ['X500', '', 'X500', 'GoDEX', 203],
  ['', 'CAB X1', 'X1', 'CAB', 203],
  ['X1', 'CAB', 'X1', 'CAB', 203],
  ['', 'Godex', '', 'GoDEX', 203],
])('a device named "%s" by "%s"', (productName, manufacturerName, name, mfg, dpi) => {
  expect(godexModel(UsbDeviceRecord({ productName, manufacturerName }))).toEqual({ name, mfg, dpi });
});

// A number other than 0 after the comma means busy. Text before the reply is passed over, and a
// reply without the full form, such as '7,0' or '00', reports no error.
test.each([
  ['00,0', false, null],
  ['00,2', true, null],
  ['x\r\n03,0\r\n', false, 'Ribbon Empty'],
  ['10,0', false, 'Cutter Error'],
  ['50,0', false, null],
  ['7,0', false, null],
  ['AB,0', false, 'Unknown'],
  ['00', false, null],
])('the status reply %j', (reply, busy, error) => {
  const state = godexState(Buffer.from(reply));
  expect(state).toEqual({ busy, error, cutterFailed: error === 'Cutter Error' });
});

const model = (name: string): GoDEXModel => ({ name, mfg: 'GoDEX', dpi: 203 });

const jobOf = (config: object, imageWidth = 8, values: Partial<PrintJobRecord> = {}) =>
  jobWithInk([imageWidth, 1], () => true, { config, ...values });

// An empty stop position counts as not set and gives way to a default that depends on model and
// cut mode, whereas 0 is a real choice and is kept.
test.each([
  ['X500', {}, '^D0', '^E11'],
  ['DT4', {}, '^D0', '^E16'],
  ['X500', { [CUT_MODE]: CUT_MODE_CUT_EACH }, '^D1', '^E27'],
  ['X500', { [CUT_MODE]: CUT_MODE_NONE, [STOP_POSITION]: '' }, '^D0', '^E40'],
  ['X500', { [STOP_POSITION]: 0 }, '^D0', '^E0'],
])('cutter and stop position of %s with %j', (name, config, cut, stop) => {
  const lines = GoDEXProcessJobToBuffer(model(name), jobOf(config)).toString('latin1').split('\r\n');
  // The first two lines are empty on labels and nine commands follow, which puts the cut command
  // at index 11.
  expect(lines.slice(11, 14)).toEqual([cut, stop, '~G']);
});

test('a whole label, on endless media and on labels', () => {
  const text = (values: Partial<PrintJobRecord>) =>
    GoDEXProcessJobToBuffer(model('X500'), jobOf({ tuneX: 5, tuneY: 4 }, 8, values)).toString('latin1');
  // Here a set bit is ink: eight full dots moved right by a tuneX of 5 keep three in the byte,
  // \x07. tuneY shows up in ~Q+4.
  const rest =
    '~Q+4\r\n^L\r\n^H10\r\n^W1\r\n^S3\r\n^AD\r\n^C1\r\n^R0\r\n^O0\r\n^D0\r\n^E11\r\n~G\r\nG\x01\x07\r\n\r\nE\r\n';
  expect(text({})).toBe(`\r\n\r\n${rest}`);
  expect(text({ continuous: true })).toBe(`^XSET,SENSING,2\r\n^Q0,0,0-\r\n${rest}`);
});

test('a row ends with the print head, and one too long for its length byte fails', () => {
  const label = jobWithDots([480, 1], [[431, 0]]);
  const rows = GoDEXProcessJobToBuffer(model('RT230'), label).toString('latin1').split('~G\r\n')[1]!;
  // \x36 announces 54 bytes, or 432 dots, so dot 431 is the last bit and the remaining 48 of the
  // 480 are cut off.
  expect(rows).toBe(`G\x36${'\0'.repeat(53)}\x01\r\n\r\nE\r\n`);
  const wide = { ...model('HD830'), dpi: 300 };
  // 2100 dots need 263 bytes, more than the 255 that one length byte can tell.
  expect(() => GoDEXProcessJobToBuffer(wide, jobOf({}, 2100))).toThrow('too wide');
});
