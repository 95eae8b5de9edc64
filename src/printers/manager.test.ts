/*
 * Tests the printer manager from outside: how it polls for printers, queues and cancels jobs, and
 * copes with printers that are busy, missing or silent. Fake printers, sources and a fake USB
 * transport stand around a real PrinterManager, and each test changes their fields to stage a
 * situation. Time is faked as well, so a test moves the clock itself and then compares counters,
 * collected lists and outcomes. Many expected numbers are therefore exact milliseconds or exact
 * counts of searches, and a changed interval in the manager shows up here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  ConnectionLost,
  type PrinterBusyResult,
  type PrinterSource,
  type SourcePrinter,
  type UsbTransport,
} from '../drivers/contract';
import { PrintCommandRecord, PrinterRecord, PrintJobRecord } from '../model/records';
import { PrinterManager } from './manager';
import { MockPrinter } from './preview/mockPrinter';

// Keeps what is logged during the staged failures out of the test output.
for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
beforeEach(() => {
  // Date is faked along with the timers, which lets outcomeOf measure exact times.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A label printer that prints into a list. */
class FakePrinter implements SourcePrinter {
  readonly name = 'Fake';
  readonly dpi = 203;
  readonly mfg = 'Fake';
  readonly prod = 'Fake';
  /**
   * Its serial is the key by which the transport knows the device. Two printers given the same
   * object count as one device.
   */
  readonly nativeDevice;
  readonly printed: PrintJobRecord[] = [];
  record: Partial<PrinterRecord> = {};
  /**
   * Replaced by tests to delay, fail or hang a label; by default it succeeds at once.
   */
  print: (job: PrintJobRecord) => Promise<unknown> = async () => {};
  /**
   * Left out by default, as it is optional; only the test of a printer just found ready sets it.
   */
  isBusy?: (job: PrintJobRecord) => PrinterBusyResult;

  constructor(readonly id: string) {
    this.nativeDevice = { serial: `serial of ${id}` };
  }

  toRecord(): PrinterRecord {
    // The test's record is spread last, so it can override even the id.
    return PrinterRecord({ id: this.id, name: this.name, ...this.record });
  }

  async printJob(job: PrintJobRecord): Promise<void> {
    await this.print(job);
    // Reached only if print resolved, so a label that failed or still hangs is not counted as
    // printed.
    this.printed.push(job);
  }
}

/**
 * Counts searches for the whole list apart from look-ups of one printer, because the tests must
 * tell polling from the check before a job. Only the search can be delayed or made to fail by a
 * field.
 */
class FakeSource implements PrinterSource {
  readonly idPrefixes = [];
  searches = 0;
  lookUps = 0;
  failure: Error | null = null;
  /** How long a search takes. */
  delay = 0;
  found: readonly SourcePrinter[];

  constructor(
    readonly name: string,
    ...found: SourcePrinter[]
  ) {
    this.found = found;
  }

  async printers(): Promise<readonly SourcePrinter[]> {
    this.searches++;
    if (this.delay) await new Promise((resolve) => setTimeout(resolve, this.delay));
    // Checked after the delay, so a failure set while a search is under way still hits that
    // search.
    if (this.failure) throw this.failure;
    return this.found;
  }

  async get(id: string): Promise<SourcePrinter> {
    this.lookUps++;
    const printer = this.found.find((candidate) => candidate.id === id);
    if (!printer) throw new Error(`could not find printer with id ${id}`);
    return printer;
  }
}

/**
 * Plays the USB layer. Tests call hang and answer to change a device's state and tell the manager;
 * the other methods are there for the manager to call.
 */
class FakeTransport implements UsbTransport {
  readonly silent = new Set<string>();
  stopped = 0;
  /** Ends what the device is busy with. */
  onTerminated = (_serial: string) => {};
  private onTimeout = (_serial: string) => {};
  private onSettled = (_serial: string) => {};

  setTimeoutCallback(callback: (serial: string) => void): void {
    this.onTimeout = callback;
  }
  setSettledCallback(callback: (serial: string) => void): void {
    this.onSettled = callback;
  }
  isDeviceResponding(serial: string): boolean {
    return !this.silent.has(serial);
  }
  getNonRespondingDevices(): ReadonlySet<string> {
    // A copy, so the set handed out does not change when a device falls silent later.
    return new Set(this.silent);
  }
  terminateProcess(serial: string): void {
    // Does not call the settled callback, unlike answer. What a list shows after a reset must
    // therefore come from the manager itself.
    this.silent.delete(serial);
    this.onTerminated(serial);
  }
  stopAllProcesses(): void {
    this.silent.clear();
    this.stopped++;
  }

  hang(serial: string): void {
    // The state changes before the callback, so a manager that asks back during the call already
    // sees the device as silent.
    this.silent.add(serial);
    this.onTimeout(serial);
  }
  answer(serial: string): void {
    this.silent.delete(serial);
    this.onSettled(serial);
  }
}

/**
 * Puts all sources into one group that can be switched and has a transport. The type asks for at
 * least one source, so the first can be returned without a check.
 */
const setUp = (...sources: [FakeSource, ...FakeSource[]]) => {
  const transport = new FakeTransport();
  const manager = new PrinterManager(
    new MockPrinter({ getFont: () => null, openFile: () => {}, printPage: async () => new Uint8Array() }),
    [{ setting: 'PRINTER_SOURCE_USB', transport, sources }],
  );
  const lists: (readonly PrinterRecord[])[] = [];
  return {
    manager,
    transport,
    source: sources[0],
    lists,
    // Polling starts only when a test asks for it; many tests of jobs do without. Each list handed
    // out is kept, so its count shows how often something changed.
    begin: () => manager.beginPollingChanges((list) => lists.push(list)),
  };
};

/**
 * The printer's record holds little more than an id, so whatever else a printed job knows of its
 * printer was added by the manager.
 */
const jobFor = (id: string, values: Partial<PrintJobRecord> = {}): PrintJobRecord =>
  PrintJobRecord({ id: 'job', printer: PrinterRecord({ id }), ...values });

/** The job's end as text, and the time that it took. */
const outcomeOf = async (job: Promise<PrintJobRecord>) => {
  const start = Date.now();
  // Both ends are handled before the clock moves, so a rejection is never left without a handler.
  const outcome = job.then(
    () => 'printed',
    (error: Error) => error.message,
  );
  // Runs until no timer is left, so it suits only tests without polling, which would set new
  // timers again and again.
  await vi.runAllTimersAsync();
  return { outcome: await outcome, ms: Date.now() - start };
};

test('hands out the list when it changes, preview printer first, every two seconds anew', async () => {
  const printer = new FakePrinter('B-1');
  const source = new FakeSource('B', printer);
  const { begin, lists } = setUp(new FakeSource('A', new FakePrinter('A-1')), source);
  begin();
  await vi.advanceTimersByTimeAsync(0);
  // Two sources, yet one list: it is handed out when both have answered, in the order of the
  // sources.
  expect(lists.map((list) => list.map(({ id }) => id))).toEqual([['MockImage', 'A-1', 'B-1']]);
  await vi.advanceTimersByTimeAsync(4000);
  // Searches ran at 0, 2000 and 4000 ms, but the list came only once because nothing in it had
  // changed.
  expect([source.searches, lists.length]).toEqual([3, 1]);
  printer.record = { error: 'Paper out' };
  await vi.advanceTimersByTimeAsync(2000);
  expect(lists.at(-1)!.at(-1)!.error).toBe('Paper out');
});

test.each([
  ['a printed job', 'P-1', async () => {}],
  ['a failed job', 'P-1', () => Promise.reject(new Error('Jam'))],
  [
    'a printer that throws at once',
    'P-1',
    () => {
      throw new Error('Jam');
    },
  ],
  ['a vanished printer', 'P-2', async () => {}],
])('searching rests while a job runs and goes on half a second after %s', async (_, id, print) => {
  const printer = new FakePrinter('P-1');
  const source = new FakeSource('P', printer);
  source.delay = 300;
  const { manager, begin, lists } = setUp(source);
  begin();
  // The job begins in the middle of a search, whose result is then dropped.
  await vi.advanceTimersByTimeAsync(100);
  printer.print = async () => {
    // Longer than several polling intervals, so a search that did not rest would be counted.
    await new Promise((resolve) => setTimeout(resolve, 10_000));
    return print();
  };
  // Some of these jobs are meant to fail; only the moment of their end matters here.
  const job = manager.queuePrintJob(jobFor(id)).catch(() => {});
  let ended = false;
  job.then(() => {
    ended = true;
  });
  // Small steps find the end to within 10 ms, which is why the next check waits 480 ms and not the
  // full 500.
  while (!ended) await vi.advanceTimersByTimeAsync(10);
  // The one search is that from before the job. It finished long ago, but its list was dropped.
  expect([source.searches, lists.length]).toEqual([1, 0]);
  await vi.advanceTimersByTimeAsync(480);
  expect(source.searches).toBe(1);
  // Now 800 ms have passed: the search began after 500 and took its 300.
  await vi.advanceTimersByTimeAsync(320);
  expect([source.searches, lists.length]).toEqual([2, 1]);
});

test('a stop waits for the search under way, drops its list and is final', async () => {
  const source = new FakeSource('P', new FakePrinter('P-1'));
  source.delay = 300;
  const { manager, begin, lists } = setUp(source);
  begin();
  await vi.advanceTimersByTimeAsync(100);
  const stopped = vi.fn();
  manager.stop(stopped);
  // Stopping ends the polling only; a job is still printed, even before the search has finished.
  await manager.queuePrintJob(jobFor('P-1'));
  expect(stopped).not.toHaveBeenCalled();
  // The clock reaches 300 ms, when the search ends and the callback is due.
  await vi.advanceTimersByTimeAsync(200);
  expect(stopped).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([source.searches, lists.length]).toEqual([1, 0]);
  // With no search under way, the callback comes before stop returns.
  manager.stop(stopped);
  expect(stopped).toHaveBeenCalledTimes(2);
});

// The last column is how long the manager keeps trying: not at all for an error, 42 times 250 ms
// (10.5 seconds) for a busy printer, and 5 times 3000 ms (15 seconds) for a missing one.
test.each<[string, Partial<PrinterRecord>, string, number]>([
  ['in error', { error: 'Out of paper' }, 'Out of paper', 0],
  ['busy for ever', { busy: true }, 'Printer busy', 42 * 250],
  ['missing', { id: 'X' }, 'Printer unavailable to start job', 5 * 3000],
])(
  'a printer that is %s fails its job with the reason, and the next job prints',
  async (_, record, text, ms) => {
    // In the missing case the printer is called X, so the source cannot find P-1.
    const broken = new FakePrinter(record.id ?? 'P-1');
    broken.record = record;
    const good = new FakePrinter('P-2');
    const { manager } = setUp(new FakeSource('P', broken, good));
    const failed = outcomeOf(manager.queuePrintJob(jobFor('P-1')));
    // Queued before the first job has failed, so it shows that the failure lets the queue go on.
    const next = manager.queuePrintJob(jobFor('P-2'));
    expect(await failed).toEqual({ outcome: text, ms });
    await next;
    expect(good.printed).toHaveLength(1);
    expect(broken.printed).toHaveLength(0);
  },
);

test('a busy printer gets its job once, as soon as it is free', async () => {
  const printer = new FakePrinter('P-1');
  printer.record = { busy: true };
  const source = new FakeSource('P', printer);
  const { manager } = setUp(source);
  setTimeout(() => {
    printer.record = {};
  }, 300);
  // Asked at 0 and 250 ms the printer is busy; it is free from 300 on, and the third look at 500
  // lets the job print.
  expect(await outcomeOf(manager.queuePrintJob(jobFor('P-1')))).toEqual({ outcome: 'printed', ms: 500 });
  expect([printer.printed.length, source.lookUps]).toEqual([1, 3]);
});

test('jobs run one at a time in their order, and a failed copy ends its job', async () => {
  const printer = new FakePrinter('P-1');
  const log: string[] = [];
  printer.print = async ({ id, copies }) => {
    log.push(`${id} ${copies} begins`);
    await new Promise((resolve) => setTimeout(resolve, 100));
    // The copies count down from 3, so this is the second label of the job.
    if (id === 'a' && copies === 2) throw new Error('Jam');
    log.push(`${id} ${copies} ends`);
  };
  const { manager } = setUp(new FakeSource('P', printer));
  const first = outcomeOf(manager.queuePrintJob(jobFor('P-1', { id: 'a', copies: 3 })));
  const second = manager.queuePrintJob(jobFor('P-1', { id: 'b' }));
  expect((await first).outcome).toBe('Jam');
  await second;
  // The second copy begins but never ends, and there is no third. Job b starts only after that.
  expect(log).toEqual(['a 3 begins', 'a 3 ends', 'a 2 begins', 'b 1 begins', 'b 1 ends']);
});

test('Whoever hands over a job learns whether it came out, and nothing when the connection broke in the middle', async () => {
  const printer = new FakePrinter('P-1');
  const { manager } = setUp(new FakeSource('P', printer));
  // A lost connection leaves open whether the label came out, so onEnd must not claim either.
  for (const [failure, expected] of [
    [null, ['begins', 'out']],
    [new Error('Jam'), ['begins', 'not out']],
    [new ConnectionLost('interrupted'), ['begins']],
  ] as const) {
    const log: string[] = [];
    printer.print = async () => {
      if (failure) throw failure;
    };
    const follower = {
      onBegin: async () => void log.push('begins'),
      onEnd: async (isOut: boolean) => void log.push(isOut ? 'out' : 'not out'),
    };
    await outcomeOf(manager.queuePrintJob(jobFor('P-1'), follower));
    expect(log).toEqual(expected);
  }
});

/** A printer whose first label gets stuck until it answers or its communication is reset. */
const stickyPrinter = (id: string, transport: FakeTransport) => {
  const printer = new FakePrinter(id);
  let takeRest = () => {};
  // The promise stays open until wakeUp resolves it or the transport terminates the device.
  // Starting a label replaces the hook of the whole transport, so one such printer a transport is
  // enough.
  printer.print = () =>
    new Promise((resolve, reject) => {
      takeRest = () => resolve(null);
      transport.onTerminated = () => reject(new Error('cut off'));
    });
  const wakeUp = () => {
    // Later labels print at once; only the one already begun has to be released by takeRest.
    printer.print = async () => {};
    takeRest();
    transport.answer(printer.nativeDevice.serial);
  };
  return { printer, wakeUp };
};

test('a label of another window goes in between those of a long print', async () => {
  const printer = new FakePrinter('Fake-1');
  const { manager } = setUp(new FakeSource('FAKE', printer));
  const print = (window: string, moreLabelsToPrint: boolean) =>
    manager.queuePrintJob(jobFor('Fake-1', { window, moreLabelsToPrint }));
  const first = print('A', true);
  // Queued while the first label of A is under way, so it stands ahead of the second, which is
  // added after the wait. The announcement of more labels reserves nothing.
  void print('B', false);
  // The window sends the next label when it hears that this one is printed.
  await first;
  await print('A', false);
  expect(printer.printed.map(({ window }) => window).join('')).toBe('ABA');
});

test('a printer that does not respond holds up only its own jobs, which stay in their order', async () => {
  const { manager, transport, source } = setUp(new FakeSource('P'));
  const { printer, wakeUp } = stickyPrinter('P-1', transport);
  // Another printer by its id, but on the same device as the first, so it has to wait along with
  // it.
  const otherRoll = Object.assign(new FakePrinter('P-Right-1'), { nativeDevice: printer.nativeDevice });
  const healthy = new FakePrinter('P-2');
  source.found = [printer, otherRoll, healthy];
  manager.beginPollingChanges(() => {});
  await vi.advanceTimersByTimeAsync(0);

  const order: string[] = [];
  for (const id of ['P-1', 'P-2', 'P-Right-1', 'P-1', 'P-2'])
    void manager.queuePrintJob(jobFor(id)).then(() => order.push(id));
  await vi.advanceTimersByTimeAsync(4000);
  // Slow is not yet silent: until the transport reports the device, even the healthy printer's
  // jobs wait behind the label in hand.
  expect(order).toEqual([]);
  transport.hang(printer.nativeDevice.serial);
  await vi.advanceTimersByTimeAsync(1000);
  expect(order).toEqual(['P-2', 'P-2']);
  wakeUp();
  await vi.advanceTimersByTimeAsync(5000);
  // The released label comes first, then the others for that device as they were queued, although
  // two printers share it.
  expect(order).toEqual(['P-2', 'P-2', 'P-1', 'P-Right-1', 'P-1']);
});

/**
 * With the two ways of cancelling below, these four make eight cases. Cancelling happens at 100
 * ms; the last obstacle falls silent at 150, before the second step of the clock ends at 200.
 */
const obstacles: [string, (printer: FakePrinter, transport: FakeTransport) => void][] = [
  ['busy', (printer) => Object.assign(printer, { record: { busy: true } })],
  ['gone', (printer) => Object.assign(printer, { id: 'P-9' })],
  ['stuck before it is cancelled', (printer, transport) => transport.hang(printer.nativeDevice.serial)],
  [
    'stuck after it is cancelled',
    ({ nativeDevice }, transport) => void setTimeout(() => transport.hang(nativeDevice.serial), 150),
  ],
];
const ways: [string, (manager: PrinterManager) => void][] = [
  ['a window', (manager) => manager.cancelPrintJob('w')],
  ['a command', (manager) => manager.cancelCommand('r')],
];
test.each(ways.flatMap((way) => obstacles.map((obstacle) => [...way, ...obstacle] as const)))(
  'cancelling ends the jobs of %s with all that waits, whatever their printer does (%#), and nothing prints',
  async (_way, cancel, _obstacle, spoil) => {
    const { manager, transport, source } = setUp(new FakeSource('P'));
    const { printer } = stickyPrinter('P-1', transport);
    source.found = [printer, new FakePrinter('P-2')];
    manager.beginPollingChanges(() => {});
    await vi.advanceTimersByTimeAsync(0);

    spoil(printer, transport);
    // Two jobs with the same id and window, so both ways must find the one that runs and the one
    // that waits.
    const jobs = [1, 2].map(() => manager.queuePrintJob(jobFor('P-1', { id: 'r', window: 'w', copies: 3 })));
    const next = manager.queuePrintJob(jobFor('P-2', { window: 'other' }));
    await vi.advanceTimersByTimeAsync(100);
    cancel(manager);
    await vi.advanceTimersByTimeAsync(100);
    // Cancelled jobs resolve and do not reject, or this line would throw. The job of the other
    // window must get through as well.
    await Promise.all([...jobs, next]);
    expect(printer.printed).toEqual([]);
  },
);

test('a printer that prints again shows no error, although no search runs while it prints', async () => {
  const printer = new FakePrinter('Fake-1');
  printer.record = { error: 'Media out' };
  const { manager, lists, begin } = setUp(new FakeSource('FAKE', printer));
  begin();
  await vi.advanceTimersByTimeAsync(0);
  printer.record = {};
  // This label never ends, so no search can follow; the list without the error has to come from
  // the job's own look at the printer.
  printer.print = () => new Promise(() => {});
  void manager.queuePrintJob(jobFor('Fake-1'));
  await vi.advanceTimersByTimeAsync(0);
  expect(lists.map((list) => list.at(-1)!.error)).toEqual(['Media out', null]);
});

test('a printer just found ready takes the next job without a new search', async () => {
  const printer = new FakePrinter('P-1');
  const free = { isBusy: false, bufferSize: 1, bufferLimit: 2, labelsPerSecond: 1 };
  printer.isBusy = () => ({ ...free, ts: Date.now() });
  const source = new FakeSource('P', printer);
  const { manager } = setUp(source);
  // The jobs start at 0, 1900 and 2100 ms.
  for (const pause of [1900, 200, 0]) {
    await manager.queuePrintJob(jobFor('P-1'));
    await vi.advanceTimersByTimeAsync(pause);
  }
  // Three labels cost two look-ups, so one job relied on what an earlier one had found.
  expect([printer.printed.length, source.lookUps]).toEqual([3, 2]);
  // With the clock set back, it is not taken for ready until that time comes again.
  vi.setSystemTime(Date.now() - 3_600_000);
  await manager.queuePrintJob(jobFor('P-1'));
  expect(source.lookUps).toBe(3);
});

test('a device that does not respond is shown at once, and nothing is asked until it answers', async () => {
  const printer = new FakePrinter('P-1');
  const source = new FakeSource('P', printer);
  const { manager, transport, begin, lists } = setUp(source);
  const isShownSilent = () => lists.at(-1)!.at(-1)!.notResponding;
  begin();
  await vi.advanceTimersByTimeAsync(0);
  transport.hang('serial of P-1');
  // No time passes after the device falls silent, so the list must have come from the callback.
  // The preview printer at its head is not affected.
  expect([isShownSilent(), lists.at(-1)![0]!.notResponding]).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(10_000);
  // Five polling intervals go by without a search. The second list is the one that shows the
  // silence.
  expect([source.searches, lists.length]).toEqual([1, 2]);

  // A job waits for the printer instead of failing.
  source.found = [];
  const job = manager.queuePrintJob(jobFor('P-1'));
  // Four times the 15 seconds after which a job for a missing printer fails.
  await vi.advanceTimersByTimeAsync(60_000);
  source.found = [printer];
  transport.answer('serial of P-1');
  expect(isShownSilent()).toBe(false);
  await vi.advanceTimersByTimeAsync(6000);
  await job;

  transport.hang('serial of P-1');
  manager.resetPrinter('P-1');
  // The fake transport reports nothing when it ends a process, so this list comes from
  // resetPrinter.
  expect(isShownSilent()).toBe(false);
  const { searches } = source;
  await vi.advanceTimersByTimeAsync(2000);
  expect(source.searches).toBeGreaterThan(searches);
});

test('of two printers that do not respond, the second stays listed when the first is reset', async () => {
  const [first, second] = [new FakePrinter('P-1'), new FakePrinter('P-2')];
  const source = new FakeSource('P', first, second);
  const { manager, transport, begin, lists } = setUp(source);
  begin();
  await vi.advanceTimersByTimeAsync(0);
  for (const id of ['P-1', 'P-2']) transport.hang(`serial of ${id}`);
  // The second printer is no longer found by a search, yet it must not vanish from the list while
  // it is silent.
  source.found = [first];
  manager.resetPrinter('P-1');
  await vi.advanceTimersByTimeAsync(10_000);
  const listed = lists
    .at(-1)!
    .slice(1)
    .map(({ id, notResponding }) => [id, notResponding]);
  expect(listed).toEqual([
    ['P-1', false],
    ['P-2', true],
  ]);
});

test('a failing search is reported once by its name, several as USB, and once when all is well', async () => {
  const a = new FakeSource('A');
  const b = new FakeSource('B');
  const { manager, begin } = setUp(a, b);
  const told: (string | undefined)[] = [];
  manager.onError = (name) => told.push(name);
  begin();
  // One entry for each step of two seconds. The repeated failure and the repeated success are
  // there to show that neither is told again.
  for (const failing of [[a], [a], [a, b], [], []]) {
    for (const source of [a, b]) source.failure = failing.includes(source) ? new Error('no answer') : null;
    await vi.advanceTimersByTimeAsync(2000);
  }
  // A alone is named, both together are called USB, and undefined says that all is well.
  expect(told).toEqual(['A', 'USB', undefined]);
});

test('the settings of the user lie over every printer, and reach it with each label', async () => {
  const printer = new FakePrinter('P-1');
  printer.record = { defaultConfig: { DEFAULT_SPEED: '4', tuneableX: true } };
  const { manager, begin, lists } = setUp(new FakeSource('P', printer));
  begin();
  await vi.advanceTimersByTimeAsync(0);
  manager.setPrintSettings({
    'P-1': { NICKNAME: 'Ramp', DEFAULT_DARKNESS: '22' },
    MockImage: { SYSTEM_PRINTERS: { hp: {} } },
  });
  // The new settings reach the list without waiting for a search.
  const [preview, own] = lists.at(-1)!;
  expect(own).toMatchObject({
    nickname: 'Ramp',
    defaultConfig: { DEFAULT_SPEED: null, OWN_DEFAULTS: { DEFAULT_SPEED: '4' }, tuneableX: true },
  });
  // The preview printer gets its setting under another key than the one it was given.
  expect(preview!.defaultConfig.MOCK_TARGET_PRINTER_SETTINGS).toEqual({ hp: {} });
  await manager.queuePrintJob(jobFor('P-1'));
  // The job was made with a bare record, so the darkness can only have been added by the manager
  // on the way to the printer.
  expect(printer.printed[0]!.printer.defaultConfig).toMatchObject({ DEFAULT_DARKNESS: '22' });
});

test('USB printers can be switched off, also while one does not respond', async () => {
  const { manager, transport, begin, lists } = setUp(new FakeSource('P', new FakePrinter('P-1')));
  begin();
  await vi.advanceTimersByTimeAsync(0);
  transport.hang('serial of P-1');
  manager.setSourceEnabled('PRINTER_SOURCE_USB', false);
  await vi.advanceTimersByTimeAsync(2000);
  // All processes were stopped once, and only the preview printer is left in the list, not the
  // silent one.
  expect([transport.stopped, lists.at(-1)!.length]).toEqual([1, 1]);
});

test('commands go to their printer', async () => {
  // Seen as a SourcePrinter, it has the optional command, which the fake class does not declare
  // and the test adds later.
  const printer = new FakePrinter('P-1') as SourcePrinter;
  const { manager } = setUp(new FakeSource('P', printer));
  const command = PrintCommandRecord({ command: 'CMD_RESUME', printer: printer.toRecord() });
  // The printer exists but takes no commands yet, so the request fails.
  await expect(manager.runCommand(command)).rejects.toThrow('Printer unavailable for command');
  printer.command = async (given) => given.command;
  expect(await manager.runCommand(command)).toBe('CMD_RESUME');
});

test('the end waits for the label that is on its way, and nothing follows it', async () => {
  const printer = new FakePrinter('P-1');
  printer.print = () => new Promise((resolve) => setTimeout(resolve, 500));
  const { manager } = setUp(new FakeSource('P', printer));
  const jobs = [manager.queuePrintJob(jobFor('P-1', { copies: 3 })), manager.queuePrintJob(jobFor('P-1'))];
  // Handlers are attached before the jobs are ended, because both reject while the clock runs
  // below.
  const settled = Promise.allSettled(jobs);
  await vi.advanceTimersByTimeAsync(100);
  const ended = manager.endJobs();
  await vi.runAllTimersAsync();
  await ended;
  // The label begun at the start takes 500 ms and is finished, although the end was asked for at
  // 100.
  expect(printer.printed).toHaveLength(1);
  // The first job rejects although one of its three copies was printed; the second never began.
  expect((await settled).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
});
