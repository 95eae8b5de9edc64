import { beforeEach, expect, test, vi } from 'vitest';
import { isPrinting } from '../model/busy';
import { JOB_HANDLES_COPIES } from '../model/constants';
import { changeOpenFile, getOpenFile } from '../model/openFile';
import { PrinterRecord, PrintJobRecord, PrintLogRecord } from '../model/records';
import { getStore, PRINT_LOG_UPDATE, PRINTER_ENUMERATE_SUCCESS, type Store } from '../model/store';
import { setScriptHost } from '../variables/scriptHost';
import { stopsOf } from './printerQueues';
import {
  clearQueue,
  failJob,
  finishJob,
  followLabels,
  printLast,
  QUEUE_PAUSED,
  queueError,
  queueJobNow,
  retryJob,
  serviceQueue,
  setSpooling,
} from './queue';

const sent = vi.hoisted((): string[] => []);
/** Of each job sent, the vectors that came with it for later ones. */
const sentAhead = vi.hoisted((): unknown[] => []);
vi.mock('../messages/window/messages', () => ({
  notify: (name: string, job?: PrintJobRecord) => {
    sent.push(job?.id ?? name);
    if (job) sentAhead.push(job.ahead?.map(({ svg }) => svg));
  },
  request: async (name: string) => void sent.push(name),
}));

const logged = vi.hoisted((): string[] => []);
vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  createFile: async (path: string) => {
    if (path.startsWith('/gone/')) throw new Error('There is no folder');
  },
  appendToFile: async (_path: string, lines: string) => void logged.push(lines),
}));

const job = (id: string) => PrintJobRecord({ id, printer: PrinterRecord({ id: 'P' }), svg: '<svg/>' });

setScriptHost({ existsSync: () => false, computerName: 'counter-2' });

let store: Store;
const queueAll = (...ids: string[]) => Promise.all(ids.map((id) => store.dispatch(queueJobNow(job(id)))));

beforeEach(() => {
  store = getStore({ frozen: true });
  sent.length = 0;
});

test('one job is with the printer at a time', async () => {
  await queueAll('1', '2');
  expect(sent).toEqual(['1']);
  await store.dispatch(finishJob(job('2')));
  expect(sent).toEqual(['1']);
  await store.dispatch(finishJob(job('1')));
  expect(sent).toEqual(['1', '2']);
});

test('labels for another printer do not wait until all of these are out', async () => {
  const other = { ...job('other'), printer: PrinterRecord({ id: 'Q' }) };
  await queueAll('1', '2', '3');
  await store.dispatch(queueJobNow(other));
  expect(sent).toEqual(['1', 'other']);
  await store.dispatch(finishJob(job('1')));
  await store.dispatch(finishJob(other));
  await store.dispatch(finishJob(job('2')));
  await store.dispatch(finishJob(job('3')));
  expect(sent).toEqual(['1', 'other', '2', '3']);
  expect(isPrinting(store.getState())).toBe(false);
});

test('a printer that gets labels one by one hears of each of the next ones once', async () => {
  sentAhead.length = 0;
  const printer = PrinterRecord({ id: 'P', defaultConfig: { [JOB_HANDLES_COPIES]: true } });
  const ids = ['1', '2', '3', 'next 1', 'next 2'];
  const ofPrint = (id: string) => ({ ...job(id), printer, svg: id, isFirstLabel: id.endsWith('1') });
  await Promise.all(ids.map((id) => store.dispatch(queueJobNow(ofPrint(id)))));
  for (const id of ids) await store.dispatch(finishJob(job(id)));
  expect(sentAhead).toEqual([['2', '3'], undefined, undefined, ['next 2'], undefined]);
});

test('a pause lets the current job end, and resuming prints none twice', async () => {
  await queueAll('1', '2', '3');
  store.dispatch(queueError(QUEUE_PAUSED));
  await store.dispatch(retryJob());
  expect(sent).toEqual(['1']);

  store.dispatch(queueError(QUEUE_PAUSED));
  await store.dispatch(finishJob(job('1')));
  expect(sent).toEqual(['1']);
  await store.dispatch(retryJob());
  expect(sent).toEqual(['1', '2']);

  // With nothing left to hold back, the pause ends by itself.
  await store.dispatch(finishJob(job('2')));
  store.dispatch(queueError(QUEUE_PAUSED));
  await store.dispatch(finishJob(job('3')));
  expect(store.getState().printQueue.error).toBeNull();
});

test('a pause holds the labels that are still being drawn', async () => {
  store.dispatch(setSpooling(0.5, 5));
  await queueAll('1');
  store.dispatch(queueError(QUEUE_PAUSED));
  await store.dispatch(finishJob(job('1')));
  await queueAll('2');
  expect(sent).toEqual(['1']);
});

test('a failed job stops the queue, and is sent again', async () => {
  await queueAll('1', '2');
  store.dispatch(failJob('1', 'Printer busy'));
  await queueAll('3');
  expect(sent).toEqual(['1']);
  await store.dispatch(retryJob());
  await store.dispatch(finishJob(job('1')));
  expect(sent).toEqual(['1', '1', '2']);
});

test('copies that the printer can not make are jobs of their own, and none is sent twice', async () => {
  const copies = { copies: 3, isFirstLabel: true, variables: { 'TV:$COPY': 1, 'TV:$COPIES': 3 } };
  const printed: string[] = [];
  const printOne = async () => {
    const { copies, isFirstLabel, moreLabelsToPrint, variables } = store.getState().printQueue.job!;
    printed.push(
      `${copies}${isFirstLabel ? ' first' : ''}${moreLabelsToPrint ? ' more' : ''} ${variables!['TV:$COPY']}`,
    );
    await store.dispatch(finishJob(job('1')));
  };
  await store.dispatch(queueJobNow({ ...job('1'), ...copies }));
  await printOne();
  store.dispatch(failJob('1', 'The printer is no longer connected'));
  await store.dispatch(retryJob());
  await printOne();
  await printOne();
  expect(printed).toEqual(['1 first more 1', '1 more 2', '1 3']);
  expect(store.getState().printQueue.job).toBeNull();

  const printer = PrinterRecord({ id: 'Z', defaultConfig: { [JOB_HANDLES_COPIES]: true } });
  await store.dispatch(queueJobNow({ ...job('1'), ...copies, printer }));
  expect(store.getState().printQueue).toMatchObject({ queue: [], job: { copies: 3 } });
});

test('a printer that does not answer holds up no labels for others', async () => {
  const printers = (silent: boolean) => [
    PrinterRecord({ id: 'P', notResponding: silent }),
    PrinterRecord({ id: 'Q' }),
  ];
  const other = (id: string) => ({ ...job(id), printer: PrinterRecord({ id: 'Q' }) });
  const hear = async (silent: boolean) => {
    store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: printers(silent) }));
    await store.dispatch(serviceQueue());
  };
  await queueAll('1', '2');
  await store.dispatch(queueJobNow(other('3')));
  await store.dispatch(queueJobNow(other('4')));
  await hear(true);
  expect(sent).toEqual(['1', '3']);
  await store.dispatch(finishJob(other('3')));
  await store.dispatch(finishJob(other('4')));
  expect(sent).toEqual(['1', '3', '4']);
  expect(store.getState().printQueue.job?.id).toBe('1');

  // Its failure waits until the other label is done, and then stops the queue.
  await store.dispatch(queueJobNow(other('5')));
  store.dispatch(failJob('1', 'Printer busy'));
  expect(store.getState().printQueue).toMatchObject({ job: { id: '5' }, error: null });
  await store.dispatch(finishJob(other('5')));
  expect(store.getState().printQueue).toMatchObject({ job: { id: '1' }, error: 'Printer busy', aside: [] });
  await hear(false);
  await store.dispatch(retryJob());
  await store.dispatch(finishJob(job('1')));
  await store.dispatch(finishJob(job('2')));
  expect(sent).toEqual(['1', '3', '4', '5', '1', '2']);
  expect(isPrinting(store.getState())).toBe(false);
});

test('a printer without paper holds up its own labels only, and goes on when it has some', async () => {
  const other = (id: string) => ({ ...job(id), printer: PrinterRecord({ id: 'Q' }) });
  const hear = async (error: string | null) => {
    const results = [PrinterRecord({ id: 'P', error }), PrinterRecord({ id: 'Q' })];
    store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results }));
    await store.dispatch(serviceQueue());
  };
  await hear(null);
  await queueAll('1', '2');
  await store.dispatch(queueJobNow(other('3')));
  await hear('Media out');
  store.dispatch(failJob('1', 'Media out'));
  await store.dispatch(serviceQueue());
  await store.dispatch(finishJob(other('3')));
  await store.dispatch(queueJobNow(other('4')));
  expect(sent).toEqual(['1', '3', '4']);
  expect(stopsOf(store.getState().printQueue)).toMatchObject([{ error: 'Media out', job: { id: '1' } }]);
  await hear(null);
  expect(sent).toEqual(['1', '3', '4', '1']);
  await store.dispatch(finishJob(other('4')));
  await store.dispatch(finishJob(job('1')));
  await store.dispatch(finishJob(job('2')));
  expect(sent).toEqual(['1', '3', '4', '1', '2']);
  expect(isPrinting(store.getState())).toBe(false);

  // Another fault waits for the user: nothing says that it is over.
  await queueAll('5');
  store.dispatch(failJob('5', 'The printer is no longer connected'));
  await hear(null);
  expect(sent).toHaveLength(6);
});

test.each([
  [{}, 'Print log path could not be resolved. Check the print log folder and filename settings.'],
  [
    { path: '/gone', filename: 'log' },
    'Print log write failed for "/gone/log.csv": Error: There is no folder',
  ],
])('a job that can not be logged to %j is not printed until it can', async (place, fault) => {
  const record = PrintLogRecord({ enabled: true, ...place });
  store.dispatch(PRINT_LOG_UPDATE({ printLog: record }));
  await queueAll('1', '2');
  expect(sent).toEqual([]);
  expect(stopsOf(store.getState().printQueue)).toEqual([{ error: fault, kind: 'log', job: null }]);
  store.dispatch(PRINT_LOG_UPDATE({ printLog: { ...record, enabled: false } }));
  await store.dispatch(retryJob());
  expect(sent).toEqual(['1']);
});

test('equal copies are one line of the print log, whoever repeats the label', async () => {
  const printLog = PrintLogRecord({ enabled: true, path: '/logs', filename: 'labels' });
  store.dispatch(PRINT_LOG_UPDATE({ printLog }));
  for (const repeats of [false, true]) {
    const printer = PrinterRecord({ id: 'P', defaultConfig: { [JOB_HANDLES_COPIES]: repeats } });
    await store.dispatch(queueJobNow({ ...job('1'), printer, copies: 3, totalCopies: 3 }));
    for (let copy = 0; copy < 3; copy++) await store.dispatch(finishJob(job('1')));
  }
  expect(sent).toHaveLength(4);
  expect(logged.splice(0)).toEqual(Array(2).fill(expect.stringMatching(/^[^\n]*,"3","\{\}"\n$/)));
});

test('"Print Last" repeats all copies of the last label, as often as it is asked for, and logs them in one line', async () => {
  const printLog = PrintLogRecord({ enabled: true, path: '/logs', filename: 'labels' });
  store.dispatch(PRINT_LOG_UPDATE({ printLog }));
  const printAll = async () => {
    let copies = 0;
    for (let next = store.getState().printQueue.job; next; next = store.getState().printQueue.job) {
      copies += next.copies;
      await store.dispatch(finishJob(next));
    }
    return copies;
  };
  for (const repeats of [false, true]) {
    const printer = PrinterRecord({ id: 'P', defaultConfig: { [JOB_HANDLES_COPIES]: repeats } });
    await queueAll('first');
    await store.dispatch(queueJobNow({ ...job('last'), printer, copies: 3, totalCopies: 3 }));
    expect(await printAll()).toBe(4);
    logged.length = 0;
    for (const _ of [1, 2]) {
      await store.dispatch(printLast());
      expect(await printAll()).toBe(3);
    }
    expect(logged.splice(0)).toEqual(Array(2).fill(expect.stringMatching(/^[^\n]*,"3","\{\}"\n$/)));
  }

  // Of a cancelled label, those count that have come out.
  await store.dispatch(queueJobNow({ ...job('5'), copies: 5, totalCopies: 5 }));
  for (const _ of [1, 2]) await store.dispatch(finishJob(job('5')));
  store.dispatch(clearQueue());
  await store.dispatch(printLast());
  expect(await printAll()).toBe(2);
});

test('the late failure of a cancelled job does not stop the next one', async () => {
  await queueAll('1');
  store.dispatch(clearQueue());
  await queueAll('2', '3');
  store.dispatch(failJob('1', 'The printer is no longer connected'));
  await store.dispatch(finishJob(job('2')));
  expect(sent).toEqual(['1', 'cancelPrintJobs', '2', '3']);
  store.dispatch(failJob('3', 'Printer busy'));
  expect(store.getState().printQueue.error).toBe('Printer busy');
});

test('what is under way on each printer keeps its numbers when the user cancels', async () => {
  const kept: unknown[] = [];
  followLabels({
    onCancelled: (_, labels) => kept.push(...labels.flatMap((label) => label?.id ?? [])),
    onDropped: () => {},
    onEnded: () => {},
  });
  await queueAll('1', '2');
  await store.dispatch(queueJobNow({ ...job('other'), printer: PrinterRecord({ id: 'Q' }) }));
  store.dispatch(clearQueue());
  expect(kept).toEqual(['other', '1']);
});

test('"Print Last" repeats the last label that came out for the person, not one of a program nor one that was cancelled', async () => {
  const first = { ...job('Eva'), svg: 'Eva', isFirstLabel: true };
  await store.dispatch(printLast());
  expect(sent.splice(0)).toEqual(['errorBox']);
  await store.dispatch(queueJobNow(first));
  await store.dispatch(finishJob(first));
  await store.dispatch(queueJobNow({ ...job('by a program'), isCommanded: true }));
  await store.dispatch(finishJob(job('by a program')));
  await store.dispatch(printLast());
  const again = store.getState().printQueue.job!;
  await store.dispatch(finishJob(again));
  expect(sent.splice(0)).toEqual(['Eva', 'by a program', again.id]);
  expect(again.svg).toBe('Eva');

  // The printer is out of paper, and the person gives up.
  await store.dispatch(queueJobNow({ ...job('Bob'), isFirstLabel: true }));
  await store.dispatch(queueJobNow({ ...job("Bob's second"), isFirstLabel: false }));
  store.dispatch(failJob('Bob', 'Media out'));
  store.dispatch(clearQueue());
  await store.dispatch(printLast());
  expect(store.getState().printQueue.job?.svg).toBe('Eva');
});

test('"Print Last" tells of its label once all copies are out, and not of one that the user cancels', async () => {
  const told = () => getOpenFile().notes.map(({ text }) => text);
  changeOpenFile({ notes: [] });
  await store.dispatch(queueJobNow({ ...job('1'), copies: 2, totalCopies: 2 }));
  for (const _ of [1, 2]) await store.dispatch(finishJob(job('1')));
  await store.dispatch(printLast());
  store.dispatch(clearQueue());
  await store.dispatch(printLast());
  await store.dispatch(finishJob(store.getState().printQueue.job!));
  expect(told()).toEqual([]);
  await store.dispatch(finishJob(store.getState().printQueue.job!));
  expect(told()).toEqual(['Printed again: Untitled']);
});

test('the late end of a cancelled label is not taken for that of "Print Last", which may fail', async () => {
  await queueAll('print', 'print');
  await store.dispatch(finishJob(job('print')));
  store.dispatch(clearQueue());
  await store.dispatch(printLast());
  await store.dispatch(finishJob(job('print')));
  store.dispatch(failJob(sent.at(-1)!, 'Media out'));
  expect(store.getState().printQueue.error).toBe('Media out');
});
