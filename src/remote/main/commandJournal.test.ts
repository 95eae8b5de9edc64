/*
 * Checks what the journal remembers of printed labels, both within one run and across restarts. A
 * restart is played by a second journal that opens the path the first one wrote to, after
 * written() has let the queued writes finish. The tests of wording alone never call open, so their
 * journals stay in memory and touch no disk. Print jobs find their command by an id equal to its
 * requestRef.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { MOCK_MODE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER } from '../../model/constants';
import { PrinterRecord, PrintJobRecord } from '../../model/records';
import { CommandJournal, outcomeOf } from './commandJournal';

/**
 * The path lies in a folder of its own, and no file is there yet: the first open meets ENOENT and
 * starts empty.
 */
const newFile = (): string => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-journal-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'Requests');
};
const printer = PrinterRecord({ id: 'USB' });

test('After a sudden end it is known of each command what has come out, and only what has not may print again', async () => {
  const path = newFile();
  const before = new CommandJournal();
  await before.open(path);
  /** Prints labels with so many copies; of the last one nobody knows when it is on its way. */
  const print = async (
    id: string,
    copies: readonly number[],
    end: 'all' | 'on its way' | 'paper' | 'told',
  ) => {
    // The one by hand has its entry from printByHand already; begin would replace it and lose the
    // plan.
    if (id !== 'by hand') before.begin({ requestRef: id, design: '/Shop.tqc' });
    for (const [at, count] of copies.entries()) {
      const isLast = at === copies.length - 1;
      const job = PrintJobRecord({
        id,
        copies: count,
        printer,
        isFirstLabel: at === 0,
        moreLabelsToPrint: !isLast,
      });
      await before.labelBegins(job);
      // Without labelEnds the last job stays 'printing', which gives "may have". With isOut false
      // it goes back to 'waiting' and its copies aren't counted.
      if (!isLast || end !== 'on its way') await before.labelEnds(job, !isLast || end === 'all');
    }
    if (end === 'told') before.tell(id);
  };
  await print('whole', [1, 2], 'all');
  // 1 + 2 labels are out when the last job begins, hence 3 and an unclear next one.
  await print('cut', [1, 2, 1], 'on its way');
  await print('first', [1], 'on its way');
  await print('paper', [1, 1], 'paper');
  await print('copies', [1, 200], 'on its way');
  // Rows 11 to 13 with 3 labels each make 9. After 3 + 1 labels row 11 is done and row 12 begun,
  // so rows 12-13 are left.
  before.printByHand('by hand', '/Shop.tqc', { labels: 9, rows: [[11, 13, 3]] });
  await print('by hand', [3, 1, 1], 'on its way');
  await print('told', [2, 1], 'told');
  await print('none', [], 'paper');
  await before.written();
  // Killed while it wrote.
  appendFileSync(path, '["half",17987');

  // The half line can't be parsed and is skipped. As the text lacks a final line break, open puts
  // one before the next entry, which would otherwise be lost with it.
  const after = new CommandJournal();
  const cutOff = await after.open(path);
  expect(cutOff.map((command) => `${command.requestRef}: ${outcomeOf(command)}`)).toEqual([
    'cut: 3 labels have come out, and the next one may have',
    'first: Its first label may have come out',
    'paper: 1 label has come out',
    'copies: 1 label has come out, and the next 200 may have',
    'by hand: Of 9 labels, 4 have come out, and the next one may have. Left: rows 12-13',
    'none: None of its labels has come out',
  ]);
  // 'told' is refused although it isn't listed as cut off, since 2 of its labels are out. 'none'
  // may print again: it still waits at 0 labels.
  const refused = ['whole', 'cut', 'first', 'paper', 'told', 'none', 'new'].map((id) =>
    after.printedEarlier(id),
  );
  expect(refused.map((outcome) => outcome !== null)).toEqual([true, true, true, true, true, false, false]);
  // The user has read it, and one of the senders has sent its command again.
  after.begin({ requestRef: 'none', design: '/Anew.tqc' });
  // Must leave out 'none', which has begun anew: a later line marking the old one as told would
  // hide the new command from the next run.
  after.forget(cutOff);
  await after.written();
  const next = await new CommandJournal().open(path);
  expect(next.map(({ design }) => design)).toEqual(['/Anew.tqc']);
});

test('Who sends a command a second time learns what became of the first one', async () => {
  const journal = new CommandJournal();
  const again = (id: string) => journal.toldAgain(id);
  for (const requestRef of ['order', 'refused']) journal.begin({ requestRef, design: '/Shop.tqc' });
  const first = PrintJobRecord({ id: 'order', printer, isFirstLabel: true, moreLabelsToPrint: true });
  await journal.labelBegins(first);
  await journal.labelEnds(first, true);
  expect(again('order')).toBe('It is not finished yet. 1 label has come out');
  // Once the last job is out the progress is 'printed', and the answer no longer names a count.
  await journal.labelEnds({ ...first, moreLabelsToPrint: false }, true);
  journal.tell('refused');
  expect([again('order'), again('refused'), again('picture')]).toEqual([
    'All its labels have come out',
    'None of its labels has come out. To print them, send it with another requestRef',
    null,
  ]);
});

test.each([
  [
    'a printer of the system, which gets a document for each label',
    { [MOCK_TARGET_PRINTER]: 'Office' },
    '3 have come out, and the next one may have',
  ],
  [
    'a document, whose pages come out at the end',
    { [MOCK_TARGET_PRINTER]: 'Office', [MOCK_MODE]: MOCK_MODE_SHEET },
    'none has come out',
  ],
])('It is known what has come out of %s', async (_, config, outcome) => {
  const journal = new CommandJournal();
  journal.printByHand('p', '/Shop.tqc', { labels: 9, rows: [] });
  const preview = PrinterRecord({ id: 'MockImage' });
  for (let at = 0; at < 4; at++) {
    const job = PrintJobRecord({
      id: 'p',
      printer: preview,
      config,
      isFirstLabel: at === 0,
      moreLabelsToPrint: true,
    });
    await journal.labelBegins(job);
    // The fourth job is left on its way. For the document, jobs with more labels to come change
    // nothing, so it stays at none.
    if (at < 3) await journal.labelEnds(job, true);
  }
  expect(journal.outcome('p')).toBe(`Of 9 labels, ${outcome}`);
});

test('The journal keeps neither old commands nor more than it can read quickly', async () => {
  const path = newFile();
  const line = (number: number, since: number) =>
    `${JSON.stringify([`order-${number}`, since, 1, 'printed', false, null])}\n`;
  const day = 24 * 60 * 60_000;
  // Number 0 is 40 days old and falls to the limit of 30 days; number 1 falls to the limit of
  // 20,000 commands, which leaves 80,000 to 99,999.
  const lines = Array.from({ length: 100_000 }, (_, number) =>
    line(number, Date.now() - (number ? 0 : 40 * day)),
  );
  writeFileSync(path, lines.join(''));
  const journal = new CommandJournal();
  await journal.open(path);
  expect([0, 1, 99_999].map((number) => journal.printedEarlier(`order-${number}`) !== null)).toEqual([
    false,
    false,
    true,
  ]);
  // At some 53 characters a line the file is beyond 3,000,000, so this write replaces it with the
  // newest 20,000 entries, about 1,060,000 characters.
  journal.begin({ requestRef: 'last', design: '/Shop.tqc' });
  await journal.written();
  expect(statSync(path).size).toBeLessThan(2_000_000);
  expect(readFileSync(path, 'utf8')).toContain('"last"');
});

test('A label adds to the journal, and never writes it anew for itself, however long its references are', async () => {
  const path = newFile();
  // Lines of about 170 characters make 3,400,000 even for the 20,000 that are kept, so rewriting
  // can't bring the file below the usual limit.
  const references = Array.from({ length: 20_000 }, (_, number) => String(number).padStart(128, '-'));
  const lines = references.map((reference) =>
    JSON.stringify([reference, Date.now(), 1, 'printed', false, null]),
  );
  writeFileSync(path, `${lines.join('\n')}\n`);
  const journal = new CommandJournal();
  await journal.open(path);
  journal.begin({ requestRef: 'last', design: '/Shop.tqc' });
  await journal.written();
  // Taken after the rewrite that begin causes, which also raises the limit to twice the new
  // length. The label's line then fits and is appended to the same inode.
  const { ino, size } = statSync(path);
  await journal.labelBegins(PrintJobRecord({ id: 'last', printer }));
  expect(statSync(path).ino).toBe(ino);
  expect(statSync(path).size).toBeGreaterThan(size);
});
