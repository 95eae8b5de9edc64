/*
 * Checks the labels of three makes of TSPL printers that are built on the shared silent family.
 * Each case compares the set-up commands, the first eight dots and the end of the job, and a last
 * test checks the limit of the print head's width.
 */
import { expect, test } from 'vitest';
import { DARKNESS, DEFAULT_DARKNESS, SPEED } from '../../../model/constants';
import { PrinterRecord } from '../../../model/records';
import { jobWithDots } from '../../testing/jobs';
import { IDPRTCommon } from '../idprt/idprt';
import { PhomemoCommon } from '../phomemo/phomemo';
import { RolloCommon } from '../rollo/rollo';

const printer = PrinterRecord({ defaultConfig: { [DEFAULT_DARKNESS]: '15' } });

test.each([
  [
    IDPRTCommon,
    { [DARKNESS]: '3' },
    'SIZE 51 mm, 31 mm|SET TEAR ON|SET CUTTER OFF|SET PEEL OFF|DIRECTION 0,0|GAP 3 mm,0 mm|OFFSET 0 mm|' +
      'DENSITY 3|SPEED 5|SETC AUTODOTTED OFF|CLS|BITMAP 0,0,50,240,0,',
    '..x.....',
  ],
  [
    PhomemoCommon,
    { tuneX: 7, [DARKNESS]: '3' },
    'SIZE 400 dot,240 dot|REFERENCE 195,0|DIRECTION 0,0|GAP 3 mm,0 mm|OFFSET 0 mm|DENSITY 6|SPEED 4|' +
      'SETC AUTODOTTED OFF|SETC PAUSEKEY ON|SETC WATERMARK OFF|CLS|BITMAP 0,0,50,240,0,',
    '..x.....',
  ],
  [
    RolloCommon,
    { tuneX: 1, [SPEED]: 2 },
    'SIZE 400 dot,240 dot|REFERENCE 0,0|DIRECTION 0,0|GAP 3 mm,0 mm|OFFSET 0 mm|DENSITY 6|SPEED 2|' +
      'SETC AUTODOTTED OFF|SETC PAUSEKEY ON|SETC WATERMARK OFF|CLS|BITMAP 0,0,50,240,0,',
    '....x...',
  ],
])('%o with %j', (build, config, header, firstDots) => {
  // The half turn brings the dot at 394, 239 to 397 - 1 - 394 = 2 in the first row. Phomemo's
  // tuneX leaves it there, while Rollo's moves it within the row.
  const job = jobWithDots([397, 240], [[394, 239]], { config, printer, continuous: true });
  const bytes = build(job);
  const text = header.replaceAll('|', '\r\n');
  expect(bytes.subarray(0, text.length).toString()).toBe(text);
  // Leading zeros must be put back before the dots are read; 0xdf becomes 11011111 and so ..x.....
  const bits = bytes[text.length]!.toString(2).padStart(8, '0');
  expect(bits.replaceAll('0', 'x').replaceAll('1', '.')).toBe(firstDots);
  // 397 dots take 50 bytes a row, so the picture fills 50 * 240 bytes.
  expect(bytes.subarray(text.length + 50 * 240).toString()).toBe('\r\nPRINT 1,1\r\n');
});

// 900 dots would need 113 bytes a row, but 800 / 8 = 100 is the limit.
test.each([IDPRTCommon, PhomemoCommon, RolloCommon])('%o prints 800 dots at most', (build) => {
  expect(build(jobWithDots([900, 1], [])).toString('latin1')).toContain('BITMAP 0,0,100,1,0,\xff');
});
