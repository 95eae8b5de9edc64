import { afterEach, expect, test, vi } from 'vitest';
import { COLOR_MODE, COLOR_MODE_FULL } from '../../model/constants';
import type { PrintJobRecord } from '../../model/records';
import type { PrinterManager } from '../../printers/manager';
import { requestCallbacks, type WaitingRequest } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';
import { relayPrintJob } from './printRelay';

afterEach(() => requestCallbacks.clear());

/** Sends jobs through the relay and writes down what happens, in order. */
const start = (options: { failure?: string; pdfPath?: string } = {}) => {
  const log: string[] = [];
  const window = {
    name: '/a.tqc',
    send: (message: string, text: string) =>
      log.push(message === 'queueError' ? `queueError ${text}` : message),
  } as unknown as AppWindow;
  const manager = {
    queuePrintJob: async (job: PrintJobRecord) => {
      if (options.failure) throw new Error(options.failure);
      log.push(`print for ${job.window}`);
      return job;
    },
    preview: {
      suppressOpen: () => log.push('suppress'),
      allowOpen: () => log.push('allow'),
      pdfPath: () => options.pdfPath ?? null,
    },
  } as unknown as PrinterManager;
  const expectRequest = (wants: Partial<WaitingRequest>) => {
    const callback = vi.fn((answer) => log.push(`answer ${JSON.stringify(answer)}`));
    requestCallbacks.set('r', { callbackHandlesPrinting: false, returnsPdf: false, ...wants, callback });
    return callback;
  };
  const send = (job: object = {}) => relayPrintJob(window, JSON.stringify({ id: 'r', ...job }), manager);
  return { log, window, expectRequest, send };
};

test("a window's own job is printed in its name and finished", async () => {
  const { log, send } = start();
  await send();
  expect(log).toEqual(['print for /a.tqc', 'jobFinished']);
});

test('a request for a picture gets it, and nothing is printed', async () => {
  const { log, send, expectRequest } = start();
  const callback = expectRequest({ callbackHandlesPrinting: true });
  await send({ imageWidth: 3, imageHeight: 2, config: { [COLOR_MODE]: COLOR_MODE_FULL } });
  expect(callback).toHaveBeenCalledWith({ imageData: null, width: 3, height: 2, color: true });
  expect(log.at(-1)).toBe('jobFinished');
  expect(log).toHaveLength(2);
});

test('a request for a PDF gets it after the last label, and the next preview opens again', async () => {
  const { log, send, expectRequest } = start({ pdfPath: '/p.pdf' });
  expectRequest({ returnsPdf: true });
  await send({ moreLabelsToPrint: true });
  await send();
  const print = ['suppress', 'print for /a.tqc'];
  expect(log).toEqual([
    ...print,
    'jobFinished',
    ...print,
    'answer {"pdfPath":"/p.pdf"}',
    'allow',
    'jobFinished',
  ]);
});

test('a design that makes no PDF is a failure of the request, not of the print', async () => {
  const { log, send, expectRequest } = start();
  const callback = expectRequest({ returnsPdf: true });
  await send();
  expect(callback.mock.calls[0][0].error).toBeInstanceOf(Error);
  expect(log.slice(-2)).toEqual(['allow', 'jobFinished']);
});

test('a failure reaches the window in the words of the printer, and the request', async () => {
  const { log, send, expectRequest } = start({ failure: 'Printer busy' });
  const callback = expectRequest({ returnsPdf: true });
  await send();
  expect(callback.mock.calls[0][0].error).toEqual(new Error('Printer busy'));
  expect(log).toEqual(['suppress', 'allow', 'answer {"error":{}}', 'queueError Printer busy']);
});

test('without printers a job ends with a text, so that its window goes on', async () => {
  const { log, window } = start();
  await relayPrintJob(window, '{"id":"x"}', null);
  expect(log).toEqual(['queueError Printer unavailable to start job']);
});
