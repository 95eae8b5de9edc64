import type { PrinterBusyResult, PrinterSource, SourcePrinter } from '../drivers/contract';
import { promiseWithTimeout, wait } from '../lib/promises';
import { SerialQueue } from '../lib/serialQueue';
import { isEqual } from '../lib/values';
import { PRINTER_SOURCE_USB } from '../model/constants';
import type { PrintCommandRecord, PrinterRecord, PrintJobRecord } from '../model/records';
import { splitCopies } from './copies';
import { PollLoop } from './pollLoop';
import type { MockPrinter } from './preview/mockPrinter';
import { MockSource } from './preview/mockSource';
import { PrinterSearch, type UsbPrinters } from './printerSearch';
import { type PrinterUserSettings, withUserSettings } from './userSettings';

const LOOK_UP_TIMEOUT_MS = 5000;
const LOOK_UP_RETRIES = 5;
const LOOK_UP_RETRY_MS = 3000;
const BUSY_TESTS = 42;
const BUSY_RETRY_MS = 250;
/** How long a printer that was found ready may take further jobs without being looked up again. */
const READY_MS = 2000;
const MOST_WAITING_JOBS = 9_999_999;

interface FoundPrinter {
  readonly printer: SourcePrinter;
  readonly fromCache: boolean;
}

/** The single owner of all printers: lists them, and prints one job at a time for the whole application. */
export class PrinterManager {
  /** Hears the name of the printer family whose search fails, and nothing when all is well again. */
  onError: ((name?: string) => void) | null = null;
  errorMessage: string | null = null;

  private readonly search: PrinterSearch;
  private readonly poll = new PollLoop(
    () => this.search.all(),
    (printers) => this.handOutChanges(printers),
  );
  private pollCallback: ((printers: readonly PrinterRecord[]) => void) | null = null;
  private printerList: readonly PrinterRecord[] = [];
  private printerSettings: PrinterUserSettings = {};

  private readonly jobs = new SerialQueue(MOST_WAITING_JOBS);
  private current: PrintJobRecord | null = null;
  private ending = false;
  private readonly lastFound = new Map<string, SourcePrinter>();
  private readonly lastBusyTest = new Map<string, PrinterBusyResult>();

  constructor(readonly preview: MockPrinter) {
    this.search = new PrinterSearch(new MockSource(preview), {
      onResponseChange: () => this.updatePrinterState(),
      onFailure: (name) => {
        this.errorMessage = name;
        this.onError?.(name ?? undefined);
      },
    });
  }

  connectUsb(usb: UsbPrinters): void {
    this.search.connectUsb(usb);
  }

  setSourceEnabled(source: string, enabled: boolean): void {
    console.info(`setSourceEnabled source:${source} enabled:${enabled}`);
    if (source === PRINTER_SOURCE_USB) this.search.switchUsb(enabled);
  }

  setPrintSettings(settings: PrinterUserSettings | null | undefined): void {
    this.printerSettings = settings ?? {};
    this.updatePrinterState();
  }

  /** What a new window can show at once: before the first search has ended, only the preview printer. */
  initialRecords(): readonly PrinterRecord[] {
    const known = this.printerList.length > 0 ? this.printerList : [this.preview.toRecord()];
    return known.map((record) => this.remapSettings(record));
  }

  /** Hands out the printer list each time that it changes. */
  beginPollingChanges(callback: (printers: readonly PrinterRecord[]) => void): void {
    if (this.poll.start()) this.pollCallback = callback;
    else console.warn('PrinterManager did not begin polling because it polls already');
  }

  /** Calls back when no search runs any more. Jobs are not waited for. */
  stop(callback: () => void): void {
    this.poll.stop(callback);
  }

  /** The user's answer to a printer that does not respond. */
  resetPrinter(id: string): void {
    this.search.reset(id);
  }

  /** Prints after all jobs that came before. A failure's message is what the user sees. */
  queuePrintJob(job: PrintJobRecord, isWanted = () => true): Promise<PrintJobRecord> {
    return this.jobs.add(async () => (isWanted() ? this.startPrintJob(job) : job));
  }

  /** Whether all jobs wait for one whose printer does not respond. */
  get isStuck(): boolean {
    return this.current !== null && this.search.isNotResponding(this.current.printer.id);
  }

  /** Prints nothing more. Resolves when the label under way is with its printer, which would wait for its rest. */
  endJobs(): Promise<void> {
    this.ending = true;
    return this.jobs.add(async () => {});
  }

  /** Drops the window's unfinished preview document. */
  cancelPrintJob(window: string): void {
    this.preview.reset(window);
  }

  async runCommand(command: PrintCommandRecord): Promise<unknown> {
    try {
      const { printer } = await this.get(command.printer.id);
      if (!printer.command) throw new Error(`${printer} has no commands`);
      return await printer.command(command);
    } catch (error) {
      console.error('PrinterManager runCommand', error);
      throw new Error('Printer unavailable for command');
    }
  }

  private async startPrintJob(job: PrintJobRecord): Promise<PrintJobRecord> {
    this.poll.hold();
    this.current = job;
    try {
      const { printer, record } = await this.readyPrinter(job);
      for (const part of splitCopies(job, record.defaultConfig)) {
        if (this.ending) throw new Error('Printing ends with the program');
        await printer.printJob(part);
      }
      return job;
    } finally {
      this.current = null;
      this.poll.release();
    }
  }

  /** The job's printer once it can take the job. */
  private async readyPrinter(job: PrintJobRecord) {
    for (let test = 1; test <= BUSY_TESTS; test++) {
      const { printer, record, isBusy } = await this.testPrinter(job);
      if (record.error) throw new Error(record.error);
      if (!isBusy) return { printer, record };
      await wait(BUSY_RETRY_MS);
    }
    throw new Error('Printer busy');
  }

  private async testPrinter(job: PrintJobRecord) {
    try {
      const { printer, fromCache } = await this.get(job.printer.id, LOOK_UP_RETRIES);
      const record = printer.toRecord();
      if (record.error || !printer.isBusy) return { printer, record, isBusy: record.busy };
      const test = printer.isBusy(job);
      if (!fromCache) this.lastBusyTest.set(printer.id, test);
      return { printer, record, isBusy: test.isBusy };
    } catch (error) {
      console.error('PrinterManager startPrintJob error', error);
      throw new Error('Printer unavailable to start job');
    }
  }

  private async get(id: string, retries = 0): Promise<FoundPrinter> {
    for (let left = retries; ; left--) {
      const ready = this.readyFromCache(id);
      if (ready) return { printer: ready, fromCache: true };
      try {
        const printer = await lookUp(id, this.search.sourcesFor(id));
        this.lastFound.set(id, printer);
        return { printer, fromCache: false };
      } catch (error) {
        await this.search.waitWhileNotResponding(id);
        if (left <= 0) throw error;
        console.warn(`PrinterManager.get retry:${left} because error:${error}`);
        await wait(LOOK_UP_RETRY_MS);
      }
    }
  }

  private readyFromCache(id: string): SourcePrinter | undefined {
    const test = this.lastBusyTest.get(id);
    if (!test || test.isBusy || test.bufferSize > test.bufferLimit) return undefined;
    return Date.now() - test.ts < READY_MS ? this.lastFound.get(id) : undefined;
  }

  private handOutChanges(found: readonly PrinterRecord[]): void {
    const printers = found.map((record) => this.remapSettings(record));
    if (isEqual(printers, this.printerList)) return;
    this.printerList = printers;
    this.pollCallback?.(printers);
  }

  /** Hands out the known printers with their settings and states of now. */
  private updatePrinterState(): void {
    if (this.printerList.length === 0) return;
    this.printerList = this.printerList.map((record) => this.remapSettings(record));
    this.pollCallback?.(this.printerList);
  }

  private remapSettings(record: PrinterRecord): PrinterRecord {
    const settled = withUserSettings(record, this.printerSettings[record.id]);
    return { ...settled, notResponding: this.search.isNotResponding(record.id) };
  }
}

/** The first source that has the printer gives it. */
const lookUp = (id: string, sources: readonly PrinterSource[]): Promise<SourcePrinter> => {
  const ask = () => Promise.any(sources.map((source) => source.get(id)));
  return promiseWithTimeout(LOOK_UP_TIMEOUT_MS, ask, 'Printer timeout');
};
