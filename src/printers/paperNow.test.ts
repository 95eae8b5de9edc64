/*
 * Checks when paperFault refuses a label for the paper in its printer. A table of cases sets the
 * paper known when the job was made against the paper there now, and a last test covers jobs that
 * another program commands. Jobs are built from a few dots, and the printers of withPaper have 100
 * dots an inch.
 */
import { expect, test } from 'vitest';
import { jobWithDots } from '../drivers/testing/jobs';
import { PrinterRecord } from '../model/records';
import { paperFault } from './paperNow';

/** At 100 dots an inch. */
const withPaper = (mediaWidthDots: number | null, mediaLengthDots: number | null = null) =>
  PrinterRecord({ id: 'Q', dpi: 100, mediaWidthDots, mediaLengthDots });

const wide = [
  [0, 0],
  [250, 90],
] as const;
/**
 * With 100 blank dots on the left, a label of 300 still needs 300 - 100 = 200, so a roll of 210
 * holds it and one of 100 doesn't.
 */
const small = [
  [100, 60],
  [180, 70],
] as const;

test.each([
  ['on the paper that it was made for', wide, withPaper(300), withPaper(300), null],
  ['after a narrower roll was put in', wide, withPaper(300), withPaper(100), 'larger'],
  ['after shorter labels were put in', wide, withPaper(300), withPaper(300, 50), 'larger'],
  ['whose margins are as wide as what the roll lacks', small, withPaper(300), withPaper(210), null],
  ['whose ink lies beside a much narrower roll', small, withPaper(300), withPaper(100), 'larger'],
  ['whose ink lies below shorter labels', small, withPaper(300), withPaper(300, 50), 'larger'],
  ['without any ink', [], withPaper(300), withPaper(100), null],
  ['that somebody prints too large, as he has read', wide, withPaper(100), withPaper(100), null],
  ['in a printer that does not tell its paper', wide, withPaper(null), withPaper(null), null],
] as const)('a label %s', (_, dots, known, now, fault) => {
  const job = jobWithDots([300, 100], dots, { printer: known });
  const expected = (text: string | null) => (text ? expect.stringContaining(text) : null);
  expect(paperFault(job, now)).toEqual(expected(fault));
});

// A command lifts the exemption for unchanged paper: 300 dots on a roll of 100 are refused
// although known and present paper agree.
test('another program is told of a label that is too large, as nobody has read it', () => {
  const job = { ...jobWithDots([300, 100], wide, { printer: withPaper(100) }), isCommanded: true };
  expect(paperFault(job, withPaper(100))).toContain('larger');
  // Some heads are wider than 8 inches.
  const page = {
    ...jobWithDots(
      [850, 100],
      [
        [0, 0],
        [849, 0],
      ],
    ),
    isCommanded: true,
  };
  // 850 dots are 8.5 inches here, but without any paper size there is nothing to compare them
  // with.
  expect(paperFault(page, withPaper(null))).toBeNull();
  // Where the label lies on a head, its driver knows.
  expect(paperFault(job, { ...withPaper(null, 200), maxWidthBytes: 10 })).toBeNull();
});
