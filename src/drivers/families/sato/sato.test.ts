/*
 * Checks how SATO status replies are read and which bytes a job turns into. Replies are built from
 * a text and a settings block, framed in either order, while jobs are made with ink in every dot
 * so that shifts and padding show up in the bytes.
 */
import { expect, test, vi } from 'vitest';
import {
  DARKNESS,
  SENSOR_MODE,
  SENSOR_MODE_REFLECTIVE,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DEFAULT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import { jobWithInk } from '../../testing/jobs';
import { SATOCommon } from './job';
import { hybridStatus, satoStatus } from './status';

// Unreadable replies are logged by the code under test, which would clutter the output.
vi.spyOn(console, 'error').mockImplementation(() => {});

/**
 * 25 characters, with the error code at index 2, where satoStatus looks for it.
 */
const text = `  c${' '.repeat(22)}`;
/**
 * 30 bytes; the 1 at index 1 means 300 dpi. Both blocks with their frames make the 59 bytes that a
 * reply needs.
 */
const settings = `\0\x01${'\0'.repeat(28)}`;

// The 40 bytes fail on length alone, while the 60 are long enough and fail on the missing frames.
test.each([
  ['the text first', `\x02${text}\x03\x02${settings}\x03`, 300, 'Paper end'],
  [
    'the settings first',
    `\x02${settings}\x03\x02${text.replace('c', '2')}\x03`,
    300,
    'Offline, press button',
  ],
  ['no error', `\x02${text.replace('c', 'a')}\x03\x02${settings.replace('\x01', '\0')}\x03`, 203, null],
  ['too few bytes', '\x02'.repeat(40), 203, null],
  ['other frames', 'x'.repeat(60), 203, null],
])('a status reply with %s', (_, reply, dpi, error) => {
  expect(satoStatus('CG4', Buffer.from(reply, 'latin1'))).toEqual({
    model: 'CG4',
    dpi,
    error,
    wsHybrid: false,
  });
});

test('a printer without a status is told by its identification', () => {
  expect(hybridStatus('SATO WS408', Buffer.from('WS408,1.0,300\r\n'))).toMatchObject({
    model: 'WS408',
    dpi: 300,
    wsHybrid: true,
  });
  expect(hybridStatus('', Buffer.alloc(0))).toMatchObject({ model: 'SATO', dpi: 203, wsHybrid: false });
});

const job = (config: object, imageWidth = 100, imageHeight = 20) =>
  jobWithInk([imageWidth, imageHeight], () => true, { config });

test('a picture stands at the right end of its rows, in groups of eight rows', () => {
  const bytes = SATOCommon(job({ tuneX: 3, tuneY: -2 }));
  const header = '\x02\x1bA\x1bA100200100\x1bCS3\x1b#E3\x1bA3H+3V-2\x1bV0000\x1bH0000\x1bGB013003';
  // 100 dots need 13 bytes, or 104 bits. The shift is 104 - 100 - 3 = 1, so one blank bit comes
  // first and three come last.
  const row = `7f${'ff'.repeat(11)}f8`;
  expect(bytes.toString('latin1', 0, header.length)).toBe(header);
  const picture = bytes.subarray(header.length, -'\x1bQ1\x1bZ\x03'.length);
  // 20 rows fill up to three groups of eight, which adds 4 blank rows of 13 bytes.
  expect(picture.toString('hex')).toBe(row.repeat(20) + '00'.repeat(13 * 4));
});

test('settings become commands, the default modes none', () => {
  // Drops the start byte and "A" in front, and the picture, the copies and the end behind.
  const commands = (config: object) =>
    SATOCommon(job(config, 8, 8))
      .toString('latin1')
      .split('\x1b')
      .slice(2, -3);
  expect(commands({ [THERMAL_MODE]: THERMAL_MODE_DEFAULT })[0]).toBe('A100080008');
  expect(
    commands({
      [THERMAL_MODE]: THERMAL_MODE_TRANSFER,
      [SENSOR_MODE]: SENSOR_MODE_REFLECTIVE,
      [SPEED]: '5',
      [DARKNESS]: '1',
    }),
  ).toEqual(['PH0', 'IG0', 'A100080008', 'CS5', '#E1', 'A3H+0V+0', 'V0000', 'H0000']);
});

test('a label beyond the fields of the language fails', () => {
  // 8000 dots fit the four digits of the width, but their 1000 bytes don't fit the three digits of
  // the row length.
  expect(() => SATOCommon(job({}, 8000, 1))).toThrow('too large');
});
