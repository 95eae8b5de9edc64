import { expect, test, vi } from 'vitest';
import { PrinterRecord, type PrintJobRecord } from '../../model/records';
import type { JobFollower, PrinterManager } from '../../printers/manager';
import { commandJournal } from '../../remote/main/commandJournal';
import { requestCallbacks, type WaitingRequest } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';
import { relayPrintJob } from './printRelay';
import { UnprintedCommands } from './unprintedCommands';

/** Sends jobs through the relay and writes down what happens, in order. */
const start = (options: { failure?: string; pdfPath?: string } = {}) => {
  const log: string[] = [];
  const hanging = { promise: Promise.resolve(), resolve: () => {} };
  const hang = () => {
    hanging.promise = new Promise((resolve) => {
      hanging.resolve = resolve;
    });
  };
  const window = {
    name: '/a.tqc',
    unprinted: new UnprintedCommands(),
    bringIntoSight: () => log.push('in sight'),
    send: (message: string, { error }: { error: string }) =>
      log.push(message === 'queueError' ? `queueError ${error}` : message),
  } as unknown as AppWindow;
  const manager = {
    queuePrintJob: async (job: PrintJobRecord, follower: JobFollower) => {
      if (options.failure) throw new Error(options.failure);
      await follower.onBegin?.();
      log.push(`print for ${job.window}`);
      await hanging.promise;
      await follower.onEnd?.(true);
      return job;
    },
    cancelRequest: () => {
      log.push('cancelled');
      hanging.resolve();
    },
    preview: {
      suppressOpen: () => log.push('suppress'),
      allowOpen: () => log.push('allow'),
      pdfPath: () => options.pdfPath ?? null,
    },
  } as unknown as PrinterManager;
  const id = crypto.randomUUID();
  const expectRequest = (wants: Partial<WaitingRequest>) =>
    requestCallbacks.wait(id, {
      callbackHandlesPrinting: false,
      returnsPdf: false,
      window: window.name,
      ...wants,
    });
  const send = (job: object = {}) => relayPrintJob(window, JSON.stringify({ id, ...job }), manager);
  return { log, window, id, expectRequest, send, hang };
};

test("a window's own job is printed in its name and finished", async () => {
  const { log, send } = start();
  await send();
  expect(log).toEqual(['print for /a.tqc', 'jobFinished']);
});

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

test('a request for a picture gets it, and nothing of it is printed', async () => {
  const { log, send, expectRequest } = start();
  const answer = expectRequest({ callbackHandlesPrinting: true });
  await send({ imageWidth: 3 });
  expect(await answer).toMatchObject({ picture: { imageWidth: 3 } });
  await send();
  expect(log).toEqual(['jobFinished', 'jobFinished']);
});

test('a request to print is answered once its last label is printed', async () => {
  const { log, send, expectRequest } = start();
  const answer = expectRequest({}).then(() => log.push('answered'));
  await send({ moreLabelsToPrint: true });
  await send();
  await answer;
  expect(log).toEqual(['print for /a.tqc', 'jobFinished', 'print for /a.tqc', 'answered', 'jobFinished']);
});

test('a list that stops in the middle answers how many labels have come out', async () => {
  const options = { failure: '' };
  const { expectRequest, id, send } = start(options);
  commandJournal.begin({ requestRef: id, design: '/a.tqc' });
  const answer = expectRequest({});
  const printer = PrinterRecord({ id: 'P' });
  await send({ copies: 4, moreLabelsToPrint: true, printer });
  await send({ copies: 1, moreLabelsToPrint: true, printer });
  options.failure = 'Media out';
  void send({ copies: 1, printer });
  await expect(answer).rejects.toThrow('Media out. 5 labels have come out');
});

test('a request for a PDF gets it after the last label, and the next preview opens again', async () => {
  const { log, send, expectRequest } = start({ pdfPath: '/p.pdf' });
  const answer = expectRequest({ returnsPdf: true });
  answer.then(() => log.push('answered'));
  const label = ['suppress', 'print for /a.tqc'];
  await send({ moreLabelsToPrint: true });
  expect(log).toEqual([...label, 'jobFinished']);
  await send();
  expect(await answer).toEqual({ pdfPath: '/p.pdf' });
  expect(log.filter((line) => line !== 'answered')).toEqual([
    ...label,
    'jobFinished',
    ...label,
    'allow',
    'jobFinished',
  ]);
});

test('a design that makes no PDF has printed all the same', async () => {
  const { log, send, expectRequest } = start();
  const answer = expectRequest({ returnsPdf: true });
  await send();
  expect(await answer).toEqual({});
  expect(log.slice(-2)).toEqual(['allow', 'jobFinished']);
});

test('a failure reaches the window and the request, and what is left of that request does not print', async () => {
  const { log, send, expectRequest } = start({ failure: 'Printer busy' });
  const answer = expectRequest({ returnsPdf: true }).catch((error) => error);
  await send({ moreLabelsToPrint: true });
  expect(await answer).toEqual(new Error('Printer busy'));
  expect(log).toEqual(['suppress', 'allow', 'queueError Printer busy']);
  await send();
  expect(log.slice(3)).toEqual(['jobFinished']);
});

test('a request that fails while its printer hangs takes its label back', async () => {
  const { log, send, expectRequest, hang } = start();
  hang();
  const answer = expectRequest({}).catch(({ message }) => message);
  const sent = send();
  await vi.waitFor(() => expect(log).toEqual(['print for /a.tqc']));
  requestCallbacks.fail('/a.tqc', 'A printer does not respond.');
  expect(await answer).toBe('A printer does not respond.');
  await sent;
  expect(log.slice(1)).toEqual(['cancelled', 'jobFinished']);
});

test('without printers a job ends with a text, so that its window goes on', async () => {
  const { log, window } = start();
  await relayPrintJob(window, '{"id":"x"}', null);
  expect(log).toEqual(['in sight', 'queueError Printer unavailable to start job']);
});
