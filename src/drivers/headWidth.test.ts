/*
 * Checks when checkWidth lets a label pass that is wider than the head, and when it refuses it: by
 * where the ink lies, where the label begins, how the user has moved it, and who has read a
 * warning before.
 */
import { expect, test } from 'vitest';
import { PrinterRecord } from '../model/records';
import { checkWidth } from './headWidth';
import { jobWithDots } from './testing/jobs';

/** Ten dots a millimetre. */
const head = { dpi: 254, headDots: 1000 };

// At 254 dpi the 2.2 mm that an edge may lose are 22 dots, so ink may end at 1022. Column 1021
// just fits and 1022 doesn't. A tune of -400 brings column 1300 to 900, and a left of -250 puts
// column 100 at -150.
test.each([
  ['white beside the head', [0, 999], {}, true],
  ['ink in the strip that no printer reaches', [1021], {}, true],
  ['ink behind that', [1022], {}, false],
  ['ink that the user has moved onto the head', [1300], { tune: -400 }, true],
  ['ink at both sides, one of which always lies beside the head', [0, 1300], { tune: -400 }, false],
  ['ink that only the user has moved away', [950], { tune: 100 }, true],
  ['ink at the left of a label that is centred', [100], { left: -250 }, false],
  ['ink in the middle of one', [300, 1200], { left: -250 }, true],
])('a label that is wider than the head, with %s', (_, columns, place, prints) => {
  const dots = columns.map((x) => [x, 0] as const);
  const check = () => checkWidth(jobWithDots([1500, 1], dots), { ...head, ...place });
  if (prints) check();
  else expect(check).toThrow('This printer prints 100 mm (3.94 inches) across');
});

test('a person has read in the window what a printer leaves out that tells its width, a program has not', () => {
  // 125 bytes are the head's 1000 dots.
  const job = jobWithDots([1500, 1], [[1400, 0]], { printer: PrinterRecord({ maxWidthBytes: 125 }) });
  checkWidth(job, head);
  expect(() => checkWidth({ ...job, isCommanded: true }, head)).toThrow('make it narrower');
});

test("a carrier's page loses the frame beside the head, and is refused where more lies there", () => {
  const page = { labelSize: null, printer: PrinterRecord({ maxWidthBytes: 125 }) };
  // A page may lose 5 mm, here 50 dots: column 1049 is the last that passes.
  checkWidth(jobWithDots([1500, 1], [[1049, 0]], page), head);
  expect(() => checkWidth(jobWithDots([1500, 1], [[1050, 0]], page), head)).toThrow('make it narrower');
});
