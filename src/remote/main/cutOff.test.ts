/*
 * Plays runs of the program that end suddenly, by loading the modules afresh while the file of
 * open prints stays. Commands of one run add their lines to that file, and the next run tells from
 * it what has come out. A run must be given the file before its commands begin, and its writes
 * must be awaited before the file is read.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { NewCommand } from './command';

/** What the program remembers when it starts again. */
const nextRun = async () => {
  // Drops what the modules hold in memory, so that only the file carries over. Command is imported
  // after this to share the new state of cutOff.ts.
  vi.resetModules();
  const { Command } = await import('./command');
  return { ...(await import('./cutOff')), Command };
};

let path = '';
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-open-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  path = join(folder, 'Requests');
});

const asked: Omit<NewCommand, 'requestRef'> = { sender: 'http', design: '/Shop.tqc', window: '', content: 7 };

test('After a sudden end it is known of each open command what has come out, and only what has not may print again', async () => {
  const before = await nextRun();
  await before.cutOffCommands(path);
  const begin = (requestRef: string, more: Partial<NewCommand> = {}) =>
    new before.Command({ ...asked, requestRef, ...more });
  /** Labels with so many copies; the last ones are still on their way. */
  const print = async (requestRef: string, copies: readonly number[], more?: Partial<NewCommand>) => {
    const command = begin(requestRef, more);
    // The last count is put on its way but never reported out: [1, 2, 1] leaves 3 labels out and 1
    // that may be.
    for (const [at, count] of copies.entries()) {
      await command.labelsOnWay(count);
      if (at < copies.length - 1) await command.labelsOut(count);
    }
    return command;
  };
  const whole = await print('whole', [1, 2]);
  await whole.labelsOut(2, true);
  await print('cut', [1, 2, 1]);
  await print('first', [1]);
  const paper = await print('paper', [1, 1]);
  // Takes back the label on its way: none of it came out, so the count stays at 1.
  await paper.labelsOut(0);
  await print('copies', [1, 200]);
  // Nine labels over rows 11 to 13 make three a row. Four out finish row 11 and only begin row 12,
  // so 12 is still left.
  const plan = { labels: 9, rows: [[11, 13, 3]] } as const;
  await print('by hand', [3, 1, 1], { sender: 'person', plan });
  (await print('told', [2, 1])).fail('Media out');
  begin('none');
  begin('picture', { wants: 'picture' });
  await before.openPrintsWritten();
  // Killed while it wrote.
  appendFileSync(path, '{"id":"half","labels":17987');

  const after = await nextRun();
  // The half line is no JSON, so readLine gives null and the lines before it still count.
  const cutOff = await after.cutOffCommands(path);
  expect(cutOff.map((command) => `${command.requestRef}: ${after.outcomeOf(command)}`)).toEqual([
    'cut: 3 labels have come out, and the next one may have',
    'first: Its first label may have come out',
    'paper: 1 label has come out',
    'copies: 1 label has come out, and the next 200 may have',
    'by hand: 4 of 9 labels have come out, and the next one may have. Left: rows 12-13',
    'none: None of its labels has come out',
  ]);
  // 'whole' and 'told' are not listed above, yet a repeat of them is refused because labels came
  // out. 'none' may print.
  const outcomes = ['whole', 'cut', 'told', 'none', 'new'].map((id) => after.cutOffOutcome(id, 7));
  expect(outcomes.map((outcome) => outcome !== null)).toEqual([true, true, true, false, false]);
  // Another parcel, under the number that the first one of each day has.
  expect(after.cutOffOutcome('cut', 8)).toBeNull();

  // The user has read it, and one of the senders has sent its command again.
  new after.Command({ ...asked, requestRef: 'none', design: '/Anew.tqc' });
  // Marks by id, not by reference, so the new command called 'none' stays open.
  after.cutOffsRead(cutOff);
  await after.openPrintsWritten();
  const next = await (await nextRun()).cutOffCommands(path);
  expect(next.map(({ design }) => design)).toEqual(['/Anew.tqc']);
});

test('What has ended and was answered is forgotten, but for an order that can go on', async () => {
  // Must come before the commands, so that the wait of ANSWER_MS runs on the fake clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const run = await nextRun();
  await run.cutOffCommands(path);
  for (const requestRef of ['conv-1', 'conv-2'])
    new run.Command({ ...asked, requestRef, sender: 'mqtt' }).callback({});
  await run.openPrintsWritten();
  expect(readFileSync(path, 'utf8')).toContain('conv-1');
  vi.advanceTimersByTime(60_000);
  await run.openPrintsWritten();
  expect(readFileSync(path, 'utf8')).toBe('');

  const order = new run.Command({ ...asked, requestRef: 'order', sender: 'order', design: null });
  await order.labelsOnWay(1);
  await order.labelsOut(1);
  order.callback({});
  // An order has no design, and this one is not fully printed, so keepNoLonger sets no timer to
  // forget it.
  vi.advanceTimersByTime(60_000);
  expect(run.outcomeOfOrder('order')).toEqual({ text: '1 label has come out', labelsOut: [1] });

  // Of four labels, the second one can't be drawn, and three are out: from the fourth on, one would come twice.
  const holed = new run.Command({ ...asked, requestRef: 'holed', sender: 'order', design: null });
  holed.leaveOut('Label 2 of 4: EAN-13 must be 12 or 13 digits.');
  await holed.labelsOut(3, true);
  holed.lastOut();
  expect(run.outcomeOfOrder('holed')).toEqual({
    text: 'Label 2 of 4: EAN-13 must be 12 or 13 digits. 3 labels have come out',
    labelsOut: [],
  });
});
