import {
  ConnectionLost,
  NothingSent,
  type OnWait,
  type PrinterBusyResult,
  type PrinterSource,
  type SourcePrinter,
} from '../drivers/contract';
import { promiseWithTimeout, unlessAborted, wait } from '../lib/promises';
import { isEqual } from '../lib/values';
import { MOCK_TARGET_PRINTER } from '../model/constants';
import type { PrintCommandRecord, PrinterRecord, PrintJobRecord } from '../model/records';
import { splitCopies } from '../model/repeats';
import type { ManagedPrinters } from './groups';
import { JobQueue } from './jobQueue';
import { paperFault } from './paperNow';
import { PollLoop } from './pollLoop';
import type { MockPrinter } from './preview/mockPrinter';
import { MockSource } from './preview/mockSource';
import { PrinterSearch } from './printerSearch';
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

/** What whoever hands over a job wants to know of it, and to say. */
export interface JobFollower {
  /** Asked when its turn comes. */
  isWanted?(): boolean;
  readonly onWait?: OnWait;
  /** The printer gets nothing of the job before this has resolved. */
  onBegin?(): Promise<void>;
  /** Tells whether the printer has got all of the job. Not called when nobody can know it. */
  onEnd?(isOut: boolean): Promise<void>;
}

/** A job that waits or prints. */
interface OpenJob {
  readonly job: PrintJobRecord;
  /** Aborted when the user cancels it, or the program that asked for it takes it for lost. */
  readonly cancelling: AbortController;
  /** A label of it is on its way into the printer. */
  isWriting: boolean;
  readonly follower: JobFollower;
}

/**
 * The single owner of all printers: lists them, and prints one job at a time for the whole application, except beside
 * a printer that does not respond.
 */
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
  private endFirstSearch = () => {};
  private readonly firstSearch = new Promise<void>((done) => {
    this.endFirstSearch = done;
  });
  private printerSettings: PrinterUserSettings = {};

  private readonly jobs: JobQueue;
  private readonly openJobs = new Set<OpenJob>();
  /** Printers that print something else, and for which a document waits. */
  private readonly waitedFor = new Set<string>();
  private ending = false;
  private readonly lastFound = new Map<string, SourcePrinter>();
  private readonly lastBusyTest = new Map<string, PrinterBusyResult>();

  /** The preview printer is listed before all others. */
  constructor(
    readonly preview: MockPrinter,
    others: readonly ManagedPrinters[] = [],
  ) {
    this.search = new PrinterSearch([{ sources: [new MockSource(preview)] }, ...others], {
      onResponseChange: () => {
        this.updatePrinterState();
        this.giveUpCancelled();
        this.jobs.goOn();
      },
      onFailure: (name) => {
        this.errorMessage = name;
        this.onError?.(name ?? undefined);
      },
    });
    this.jobs = new JobQueue(
      {
        deviceOf: (id) => (this.isOfPreview(id) ? id : this.search.deviceOf(id)),
        isHeldUp: (id) => this.waitedFor.has(id) || this.search.isNotResponding(id),
      },
      MOST_WAITING_JOBS,
    );
  }

  setSourceEnabled(source: string, enabled: boolean): void {
    console.info(`setSourceEnabled source:${source} enabled:${enabled}`);
    this.search.switchGroup(source, enabled);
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

  /** Whether a printer is listed. Right after the start, that is known once the first search has ended. */
  async lists(id: string): Promise<boolean> {
    await this.firstSearch;
    return this.printerList.some((record) => record.id === id);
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

  /** Prints after all jobs that came before. A failure's message is what the user sees; to be cancelled is none. */
  async queuePrintJob(job: PrintJobRecord, follower: JobFollower = {}): Promise<PrintJobRecord> {
    const open: OpenJob = { job, cancelling: new AbortController(), isWriting: false, follower };
    const { signal } = open.cancelling;
    const print = async () => (follower.isWanted?.() === false ? undefined : this.startPrintJob(open));
    this.openJobs.add(open);
    try {
      await this.jobs.add(this.printerOf(job), print, signal);
    } catch (error) {
      if (!signal.aborted) throw error;
      console.info(`PrinterManager: cancelled ${job.id}`);
    } finally {
      this.openJobs.delete(open);
    }
    return job;
  }

  /** By which the queue knows the job's printer: each one behind the preview printer is one of its own there. */
  private printerOf({ printer, config }: PrintJobRecord): string {
    const target = this.isOfPreview(printer.id) && config[MOCK_TARGET_PRINTER];
    return target ? `${printer.id} ${target}` : printer.id;
  }

  private isOfPreview(id: string): boolean {
    return id.startsWith(this.preview.id);
  }

  /** While a document waits for its printer, others print and are searched for. */
  private takeWait({ job, follower }: OpenJob, reason: string | null): void {
    const printer = this.printerOf(job);
    if (reason === null) {
      this.waitedFor.delete(printer);
      this.poll.hold();
    } else {
      this.waitedFor.add(printer);
      this.poll.release();
      this.jobs.goOn();
    }
    follower.onWait?.(reason);
  }

  /** Whether the job can't be printed before its printer responds again. */
  isStuck({ printer }: PrintJobRecord): boolean {
    return this.search.isNotResponding(printer.id);
  }

  /** Prints nothing more. Resolves when the label under way is with its printer, which would wait for its rest. */
  endJobs(): Promise<void> {
    this.ending = true;
    return this.jobs.add(this.preview.id, async () => {});
  }

  /** Prints nothing more of the window, and drops its unfinished preview document. */
  cancelPrintJob(window: string): void {
    this.cancelJobs((job) => job.window === window);
    this.preview.reset(window);
  }

  /** Prints nothing more of a command: all its jobs have its id. */
  cancelCommand(id: string): void {
    this.cancelJobs((job) => job.id === id);
  }

  private cancelJobs(isMeant: (job: PrintJobRecord) => boolean): void {
    for (const { job, cancelling } of this.openJobs)
      if (isMeant(job)) cancelling.abort(new Error('Printing was cancelled'));
    this.giveUpCancelled();
  }

  /** A label that was cancelled would come out when its printer wakes up. */
  private giveUpCancelled(): void {
    for (const { job, cancelling, isWriting } of this.openJobs)
      if (isWriting && cancelling.signal.aborted && this.isStuck(job)) this.search.reset(job.printer.id);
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

  private async startPrintJob(open: OpenJob): Promise<void> {
    const { job, cancelling, follower } = open;
    const { signal } = cancelling;
    this.poll.hold();
    try {
      const { printer, record } = await unlessAborted(signal, this.readyPrinter(job, signal));
      const fault = paperFault(job, record);
      if (fault) throw new Error(fault);
      await follower.onBegin?.();
      try {
        let current = printer;
        for (const part of splitCopies({ ...job, printer: record }))
          current = await this.printPart(open, part, current);
      } catch (error) {
        if (!(error instanceof ConnectionLost)) await follower.onEnd?.(false);
        throw error;
      }
      await follower.onEnd?.(true);
    } finally {
      open.isWriting = false;
      this.poll.release();
    }
  }

  /** Sends it again to a printer whose cable was out before anything had reached it. Gives the printer found last. */
  private async printPart(open: OpenJob, part: PrintJobRecord, found: SourcePrinter): Promise<SourcePrinter> {
    const { signal } = open.cancelling;
    let printer = found;
    for (let left = LOOK_UP_RETRIES; ; left--) {
      if (this.ending) throw new Error('Printing ends with the program');
      signal.throwIfAborted();
      open.isWriting = true;
      try {
        await printer.printJob(part, signal, (reason) => this.takeWait(open, reason));
        return printer;
      } catch (error) {
        if (!(error instanceof NothingSent) || left <= 0) throw error;
        console.warn(`PrinterManager: ${printer} was gone before a label, which is sent again`);
      } finally {
        open.isWriting = false;
      }
      await wait(BUSY_RETRY_MS);
      // Plugged in again, it has another address.
      this.lastBusyTest.delete(found.id);
      ({ printer } = await unlessAborted(signal, this.readyPrinter(open.job, signal)));
    }
  }

  /** The job's printer once it can take the job. */
  private async readyPrinter(job: PrintJobRecord, signal: AbortSignal) {
    for (let test = 1; test <= BUSY_TESTS; test++) {
      const { printer, record, isBusy } = await this.testPrinter(job, signal);
      this.tellError(record);
      const error = printer.errorFor ? printer.errorFor(job) : record.error;
      if (error) throw new Error(error);
      if (!isBusy) return { printer, record };
      await wait(BUSY_RETRY_MS);
    }
    throw new Error('Printer busy');
  }

  private async testPrinter(job: PrintJobRecord, signal: AbortSignal) {
    try {
      const { printer, fromCache } = await this.get(job.printer.id, LOOK_UP_RETRIES, signal);
      const record = this.remapSettings(printer.toRecord());
      if (record.error || !printer.isBusy) return { printer, record, isBusy: record.busy };
      const test = printer.isBusy(job);
      if (!fromCache) this.lastBusyTest.set(printer.id, test);
      return { printer, record, isBusy: test.isBusy };
    } catch (error) {
      console.error('PrinterManager startPrintJob error', error);
      throw new Error('Printer unavailable to start job');
    }
  }

  private async get(id: string, retries = 0, signal?: AbortSignal): Promise<FoundPrinter> {
    for (let left = retries; ; left--) {
      signal?.throwIfAborted();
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
    // Also when the computer's clock was set back since.
    return Math.abs(Date.now() - test.ts) < READY_MS ? this.lastFound.get(id) : undefined;
  }

  private handOutChanges(found: readonly PrinterRecord[]): void {
    const printers = found.map((record) => this.remapSettings(record));
    const isChanged = !isEqual(printers, this.printerList);
    this.printerList = printers;
    this.endFirstSearch();
    if (isChanged) this.pollCallback?.(printers);
  }

  /** While labels print, no search tells that the paper is out, or back. */
  private tellError({ id, error }: PrinterRecord): void {
    if (!this.printerList.some((record) => record.id === id && record.error !== error)) return;
    this.printerList = this.printerList.map((record) => (record.id === id ? { ...record, error } : record));
    this.pollCallback?.(this.printerList);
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
