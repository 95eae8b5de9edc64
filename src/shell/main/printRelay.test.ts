/*
 * Runs relayPrintJob against a stubbed window and printer manager, but with the real
 * requestCallbacks, so the answers come from real commands. The stubs write each call into one
 * shared log, and the tests compare that log to check the order of events across window, printer
 * and preview. A test that needs a command calls expectRequest before its first send, because the
 * jobs sent afterwards carry that command's id; without it they count as the window's own.
 */
import { expect, test, vi } from 'vitest';
import { MOCK_MODE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER } from '../../model/constants';
import { PrinterRecord, PrintJobRecord } from '../../model/records';
import type { JobFollower, PrinterManager } from '../../printers/manager';
import type { NewCommand } from '../../remote/main/command';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';
import { relayPrintJob } from './printRelay';

/** Sends jobs through the relay and writes down what happens, in order. */
const start = (options: { failure?: string; pdfPath?: string } = {}) => {
  const log: string[] = [];
  // Already resolved, so a print ends at once unless hang() has swapped in a pending promise
  // before the job is sent.
  const hanging = { promise: Promise.resolve(), resolve: () => {} };
  const hang = () => {
    hanging.promise = new Promise((resolve) => {
      hanging.resolve = resolve;
    });
  };
  const window = {
    name: '/a.tqc',
    bringIntoSight: () => log.push('in sight'),
    // Only the text of an error is kept; of other messages just the name, so isGivenUp goes
    // unchecked here.
    send: (message: string, { error }: { error: string }) =>
      log.push(message === 'queueError' ? `queueError ${error}` : message),
  } as unknown as AppWindow;
  const manager = {
    queuePrintJob: async (job: PrintJobRecord, follower: JobFollower) => {
      // Read anew for each job, so a test can change its options object between two sends. It
      // throws before onBegin, so the failed job never counts as begun.
      if (options.failure) throw new Error(options.failure);
      await follower.onBegin?.();
      log.push(`print for ${job.window}`);
      await hanging.promise;
      await follower.onEnd?.(true);
      return job;
    },
    cancelCommand: () => {
      log.push('cancelled');
      // Lets a hanging queuePrintJob return; otherwise the send that waits for it would never
      // settle.
      hanging.resolve();
    },
    preview: {
      suppressOpen: () => log.push('suppress'),
      allowOpen: () => log.push('allow'),
      pdfPath: () => options.pdfPath ?? null,
    },
  } as unknown as PrinterManager;
  let id: string = crypto.randomUUID();
  let isCommanded = false;
  const expectRequest = (asked: Partial<NewCommand> = {}) => {
    const command = requestCallbacks.begin({
      requestRef: id,
      sender: 'http',
      design: window.name,
      window: window.name,
      ...asked,
    });
    id = command.id;
    isCommanded = command.sender !== 'person';
    command.move('PRINT_FINISH');
    // A failed command resolves to its message instead of an object, so tests can await both
    // outcomes alike.
    const answer = command.ended.then((ended) => ('error' in ended ? ended.error.message : ended));
    return { command, answer };
  };
  const send = (job: object = {}) =>
    relayPrintJob(window, { ...PrintJobRecord({ id }), isCommanded, ...job }, manager);
  return { log, window, expectRequest, send, hang };
};

test("a window's own job is printed in its name and finished", async () => {
  const { log, send } = start();
  await send();
  expect(log).toEqual(['print for /a.tqc', 'jobFinished']);
});

// The name is taken from the window only at a job with isFirstLabel: the second job still prints
// as /a.tqc after the renaming, the third takes /b.tqc.
test('a print keeps its name when its design is saved under another one', async () => {
  const { log, send, window } = start();
  await send({ isFirstLabel: true, moreLabelsToPrint: true });
  window.name = '/b.tqc';
  await send();
  await send({ isFirstLabel: true });
  expect(log.filter((line) => line !== 'jobFinished')).toEqual([
    'print for /a.tqc',
    'print for /a.tqc',
    'print for /b.tqc',
  ]);
});

// Neither job reaches queuePrintJob, which would log a print, yet the window hears jobFinished for
// both and can go on.
test('a request for a picture gets it, and nothing of it is printed', async () => {
  const { log, send, expectRequest } = start();
  const { answer } = expectRequest({ wants: 'picture' });
  await send({ imageWidth: 3 });
  expect(await answer).toMatchObject({ picture: { imageWidth: 3 } });
  await send();
  expect(log).toEqual(['jobFinished', 'jobFinished']);
});

// The command is answered inside print, before the relay sends the window its last jobFinished;
// hence that order at the end of the log.
test('a request to print is answered once its last label is printed', async () => {
  const { log, send, expectRequest } = start();
  const answered = expectRequest().answer.then(() => log.push('answered'));
  await send({ moreLabelsToPrint: true });
  await send();
  await answered;
  expect(log).toEqual(['print for /a.tqc', 'jobFinished', 'print for /a.tqc', 'answered', 'jobFinished']);
});

test('a list that stops in the middle answers how many labels have come out', async () => {
  const options = { failure: '' };
  const { expectRequest, send } = start(options);
  const { answer } = expectRequest();
  const printer = PrinterRecord({ id: 'P' });
  // Copies count as labels: 4 from this job and 1 from the next make the 5 in the answer. The
  // third job fails before it begins and adds none.
  await send({ copies: 4, moreLabelsToPrint: true, printer });
  await send({ copies: 1, moreLabelsToPrint: true, printer });
  options.failure = 'Media out';
  void send({ copies: 1, printer });
  expect(await answer).toBe('Media out. 5 labels have come out');
});

test.each([
  [
    'a printer of the system, which gets a document for each label',
    { [MOCK_TARGET_PRINTER]: 'Office' },
    '3 of 9 labels have come out',
  ],
  [
    'a document, whose pages come out at the end',
    { [MOCK_TARGET_PRINTER]: 'Office', [MOCK_MODE]: MOCK_MODE_SHEET },
    'None of its labels has come out',
  ],
])('it is known what has come out of %s', async (_, config, outcome) => {
  const { expectRequest, send } = start();
  const { command } = expectRequest({ sender: 'person', plan: { labels: 9, rows: [] } });
  const printer = PrinterRecord({ id: 'MockImage' });
  // All three jobs announce more labels. Printed one by one, each ends its own document and
  // counts, giving 3 of 9; as pages of one document none of them ends it, so nothing is counted
  // yet.
  for (let label = 0; label < 3; label++) await send({ printer, config, moreLabelsToPrint: true });
  expect(command.outcome).toBe(outcome);
});

test('a request for a PDF gets it after the last label, and the next preview opens again', async () => {
  const { log, send, expectRequest } = start({ pdfPath: '/p.pdf' });
  const { answer } = expectRequest({ wants: 'pdf' });
  const label = ['suppress', 'print for /a.tqc'];
  await send({ moreLabelsToPrint: true });
  expect(log).toEqual([...label, 'jobFinished']);
  await send();
  expect(await answer).toEqual({ pdfPath: '/p.pdf' });
  // Each label suppresses the preview anew, but only the last one allows it again, after the path
  // was read and the command answered.
  expect(log).toEqual([...label, 'jobFinished', ...label, 'allow', 'jobFinished']);
});

test('a design that makes no PDF has printed all the same', async () => {
  const { log, send, expectRequest } = start();
  const { answer } = expectRequest({ wants: 'pdf' });
  await send();
  expect(await answer).toEqual({});
  expect(log.slice(-2)).toEqual(['allow', 'jobFinished']);
});

test('a failure ends a request whose sender waits: nothing of it prints, and its window goes on', async () => {
  const { log, send, expectRequest } = start({ failure: 'Printer busy' });
  const { answer } = expectRequest({ wants: 'pdf' });
  await send({ moreLabelsToPrint: true });
  expect(await answer).toBe('Printer busy');
  await send();
  // The preview is allowed again although more labels were to come, since a throw leaves `ended`
  // true. Failing the command then takes its job back, and the second send finds the request over
  // and prints nothing.
  expect(log).toEqual(['suppress', 'allow', 'cancelled', 'jobFinished', 'jobFinished']);
});

test('a command whose sender does not wait keeps its labels until the printer goes on', async () => {
  const options = { failure: 'Media out' };
  const { log, send, expectRequest } = start(options);
  const { answer } = expectRequest({ sender: 'mqtt' });
  await send();
  // No jobFinished follows the error: the command stays open, so sending the same id again can
  // still complete it.
  expect(log).toEqual(['in sight', 'queueError Media out']);
  options.failure = '';
  await send();
  expect(await answer).toEqual({});
});

test('a request that fails while its printer hangs takes its label back', async () => {
  const { log, send, expectRequest, hang } = start();
  hang();
  const { command, answer } = expectRequest();
  const sent = send();
  // Waits until the job has begun. Failing the command earlier would not give the answer that a
  // label may have come out.
  await vi.waitFor(() => expect(log).toEqual(['print for /a.tqc']));
  command.fail('A printer does not respond.');
  expect(await answer).toBe('A printer does not respond. Its first label may have come out');
  await sent;
  expect(log.slice(1)).toEqual(['cancelled', 'jobFinished']);
});

// No command belongs to this id, so the error goes to the window as queueError, and jobFinished is
// left out.
test('without printers a job ends with a text, so that its window goes on', async () => {
  const { log, window } = start();
  await relayPrintJob(window, PrintJobRecord({ id: 'x' }), null);
  expect(log).toEqual(['in sight', 'queueError Printer unavailable to start job']);
});
