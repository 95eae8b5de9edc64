/*
 * Runs commands against the one shared requestCallbacks and checks when they end and what their
 * senders hear. Its maps outlive a test, and a reference that HTTP has had stays used, so the
 * tests share no reference. The first test moves a fake clock until windows and printers fall
 * silent; the others end their commands by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { PrinterRecord } from '../../model/records';
import { requestCallbacks } from './requestCallbacks';

afterEach(() => vi.useRealTimers());

const printer = PrinterRecord({ id: 'sound' });

const begin = (requestRef: string, window: string) => {
  const command = requestCallbacks.begin({ requestRef, sender: 'http', design: '/a.tqc', window });
  const outcome = command.ended.then((answer) => ('error' in answer ? answer.error.message : answer));
  return { command, outcome };
};

test('a request ends when its window shows no life, but not while that prints on a sound printer', async () => {
  // The first HTTP command makes the one interval that looks for silence, which is then kept. Made
  // on the real clock, it would not run when the fake one is moved.
  vi.useFakeTimers();
  const silent = begin('silent', '/silent.tqc');
  const [first, second] = [begin('first', '/busy.tqc'), begin('second', '/busy.tqc')];
  let finish = () => {};
  let stuck = false;
  const print = requestCallbacks.whilePrinting(
    '/busy.tqc',
    { id: second.command.id, printer },
    () => stuck,
    () => new Promise<void>((end) => (finish = end)),
  );
  // The silent window showed life at 0 s. At 120 s the limit is reached but not passed, so the
  // check at 125 s ends its command. The running print renews the busy window at each check.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(await silent.outcome).toMatch('does not answer');
  expect(requestCallbacks.isOver({ id: silent.command.id, isCommanded: true })).toBe(true);
  first.command.callback({});
  expect(await first.outcome).toEqual({});
  stuck = true;
  await vi.advanceTimersByTimeAsync(3 * 60_000);
  expect(await second.outcome).toMatch('printer does not respond');

  // Also while the window prints elsewhere.
  const printFor = (id: string, isStuck: boolean) =>
    void requestCallbacks.whilePrinting(
      '/shared.tqc',
      { id, printer: PrinterRecord({ id: `printer of ${id}` }) },
      () => isStuck,
      () => new Promise(() => {}),
    );
  // Judged by its stuck printer, not by its window: the other print keeps that alive, and by it
  // the command would go on waiting.
  const third = begin('third', '/shared.tqc');
  printFor(third.command.id, true);
  printFor('elsewhere', false);
  await vi.advanceTimersByTimeAsync(3 * 60_000);
  expect(await third.outcome).toMatch('printer does not respond');
  finish();
  await print;
});

test('a sender hears once for each reason that its labels wait, until more have come out', async () => {
  const command = requestCallbacks.begin({ requestRef: 'long', sender: 'mqtt', design: '/a', window: '/a' });
  const hear = () => command.standsFor('Media out');
  expect([hear(), hear()]).toEqual(['Media out. The labels wait in Tavrel.', null]);
  await command.labelsOnWay(1);
  await command.labelsOut(1);
  expect(hear()).toBe('Media out. 1 label has come out. The others wait in Tavrel.');
  command.callback({});
  expect(command.standsFor('Jammed')).toBeNull();
});

test('a command ends once, when its labels are out and its window has told which are missing', async () => {
  const { command, outcome } = begin('constructor', '/a.tqc');
  await command.labelsOut(59, true);
  command.lastOut();
  expect(requestCallbacks.get(command.id)).toBe(command);
  command.leaveOut('Label 3 of 60: too long');
  command.move('PRINT_FINISH');
  command.callback({});
  expect(await outcome).toBe('Label 3 of 60: too long. 59 labels have come out');
  expect(requestCallbacks.get(command.id)).toBeUndefined();
  // The command is no longer open, so the outcome comes without "It is not finished yet."
  expect(() => begin('constructor', '/a.tqc')).toThrow(
    expect.objectContaining({ outcome: '59 labels have come out' }),
  );
});
