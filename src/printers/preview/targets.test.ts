/*
 * Runs labels through a real PrinterManager and MockPrinter up to the point where a finished
 * document is handed to a target, whose print function is a spy. Each test gets its own manager,
 * spy and list of accepted documents from setUp, while the data folder is shared by them all. The
 * tests follow the document's file too: it has to exist when print is called, stay while a refused
 * job can be tried again, and go once it is printed or cancelled.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { jobWithInk } from '../../drivers/testing/jobs';
import type { Values } from '../../lib/values';
import type { FinishedDocument, TargetPrinters } from '../groups';
import { PrinterManager } from '../manager';
import { MockPrinter } from './mockPrinter';
import { withDistinctNames } from './targets';

const folder = mkdtempSync(join(tmpdir(), 'targets-'));
process.env.TAVREL_DATA = folder;
afterAll(() => rmSync(folder, { recursive: true }));
for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

const setUp = () => {
  const printed: FinishedDocument[] = [];
  // A one-time refusal replaces this whole function for that call, so a refused document doesn't
  // get into `printed`.
  const print = vi.fn(async (_id: string, document: FinishedDocument) => {
    expect(existsSync(document.path)).toBe(true);
    printed.push(document);
  });
  const office: TargetPrinters = { kind: 'system', sources: [], list: () => [], print };
  const preview = new MockPrinter({
    getFont: () => null,
    openFile: () => expect.unreachable(),
    printPage: async () => new Uint8Array(),
    targets: [office],
  });
  const manager = new PrinterManager(preview);
  // label(1, 2) announces another label and label(2, 2) ends the run; label(1, 1) is first and
  // last at once. Entries of `config` win over the defaults, as 'Lab' does over 'Office'.
  const label = (number: number, of: number, config: Values = {}, copies = 1, window = 'Rack') =>
    manager.queuePrintJob(
      jobWithInk([40, 20], () => true, {
        window,
        printer: preview.toRecord(),
        config: { MOCK_TARGET_PRINTER: 'Office', metric: false, DPI_MODE: 20, ...config },
        isFirstLabel: number === 1,
        moreLabelsToPrint: number < of,
        copies,
        totalCopies: copies,
      }),
    );
  return { manager, print, printed, label };
};

const left = (printed: readonly FinishedDocument[]) => printed.filter(({ path }) => existsSync(path));

// Two labels of two copies each: [2, 2] means two documents that the printer repeats, [1] a single
// document printed once.
test.each<[string, Values, number[]]>([
  ['each label is a job of its own, whose copies the printer makes', {}, [2, 2]],
  ['all copies of all labels are rendered into one job', { IGNORE_JOB_HANDLES_COPIES: true }, [1]],
  ['sheets are one job', { MOCK_MODE: 'MOCK_MODE_SHEET', SHEET_SIZE_WIDTH: 4 }, [1]],
])('On a printer behind the preview printer %s', async (_, config, copies) => {
  const { label, printed } = setUp();
  await label(1, 2, config, 2);
  await label(2, 2, config, 2);
  expect(printed.map((document) => document.copies)).toEqual(copies);
  await vi.waitFor(() => expect(left(printed)).toEqual([]));
});

test('A document that waits for a busy printer holds up no other printer, and goes when the user cancels', async () => {
  const { manager, label, print, printed } = setUp();
  let waiting = (_reason: string | null) => {};
  print.mockImplementationOnce(async (_id, { onWait, signal }) => {
    waiting = onWait!;
    onWait!('Office is busy');
    await new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  });
  const held = label(1, 1);
  // This job must have taken the one-time print before the next is queued, or the other window's
  // label could be the one that waits.
  await vi.waitFor(() => expect(print).toHaveBeenCalled());
  await label(1, 1, { MOCK_TARGET_PRINTER: 'Lab' }, 1, 'Box');
  expect(printed).toHaveLength(1);
  manager.cancelPrintJob('Rack');
  // Resolves instead of rejecting: a cancelled job is no failure to its caller.
  await held;
  // A late report from the printer, after the cancel, must not set off another print.
  waiting(null);
  expect(printed).toHaveLength(1);
});

test('Printers of one name can be told apart, and none fills the screen', () => {
  const named = (id: string, name: string) => ({ id, name });
  const names = withDistinctNames([
    named('a', 'Etiketten'),
    { ...named('b', 'Etiketten'), ownName: 'Lager' },
    named('c', 'x'.repeat(60_000)),
  ]);
  // 79 letters and the ellipsis make 80. Cutting at 82 still reveals a name that is too long, but
  // keeps a failure's output short.
  expect(names.map(({ name }) => name.slice(0, 82))).toEqual([
    'Etiketten (a)',
    'Etiketten (Lager)',
    `${'x'.repeat(79)}…`,
  ]);
});

test('A document that its printer refuses waits for the next attempt, and goes when the user cancels', async () => {
  const { manager, label, print, printed } = setUp();
  const together = { IGNORE_JOB_HANDLES_COPIES: true };
  const refuse = () => print.mockRejectedValueOnce(new Error('Paper out'));
  await label(1, 2, together);
  refuse();
  await expect(label(2, 2, together)).rejects.toThrow('Paper out');
  const { path } = print.mock.lastCall![1];
  await label(2, 2, together);
  // The same path shows that the second attempt prints the kept document.
  expect(printed.map((document) => document.path)).toEqual([path]);

  refuse();
  await expect(label(1, 1)).rejects.toThrow('Paper out');
  const refused = print.mock.lastCall![1].path;
  expect(existsSync(refused)).toBe(true);
  manager.cancelPrintJob('Rack');
  await vi.waitFor(() => expect(existsSync(refused)).toBe(false));
});
