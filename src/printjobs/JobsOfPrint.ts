import { wait } from '../lib/promises';
import { SerialQueue } from '../lib/serialQueue';
import type { PrintJobRecord } from '../model/records';
import { labelsOf } from '../model/repeats';
import { type Dispatch, type GetState, PRINTER_SET_PARTIAL_JOB } from '../model/store';
import { LabelLoss } from '../render/losses';
import type { OwnFileNames } from './ownFileNames';
import { dropCancelled, isPlacedHere, jobQueued } from './queue';

/** How many labels may be drawn and not yet finished: their pixels are what takes memory. */
const MOST_UNFINISHED = 5;
/** How many dots these may have together; two labels may always be on their way. */
const MOST_UNFINISHED_DOTS = 10_000_000;
const FULL_DISK_CHECK_MS = 250;

/**
 * The labels of one print on their way to the queue, in their order while several are being finished. The printer
 * must know of each whether it is the print's last, so the newest one waits for its successor, or for the end.
 */
export class JobsOfPrint {
  /** Each label that could not be drawn or finished, by name, with the reason. */
  readonly missing: string[] = [];
  /** What these say, without the labels' names. */
  readonly reasons = new Set<string>();
  /** The missing labels as a person reads them, who needs them all: each missing picture takes one line. */
  readonly lines = new Set<string>();
  /** The places in the plan of labels that are only missing for what their texts have lost. */
  readonly lackTexts: number[] = [];
  /** How many labels are on their way to the printer, copies included. */
  queued = 0;
  private readonly order = new SerialQueue();
  private readonly unfinished: Promise<void>[] = [];
  private newest: PrintJobRecord | null = null;

  constructor(
    private readonly dispatch: Dispatch,
    private readonly getState: GetState,
    private readonly isCancelled: () => boolean,
    private readonly fileNames: OwnFileNames,
  ) {}

  /** Resolves when there is room for the next label of so many dots. `name` says which one failed. */
  async add(name: string, job: Promise<PrintJobRecord>, dots: number): Promise<void> {
    const taken = this.order.add(async () => this.take(await job));
    this.unfinished.push(taken.catch((error: Error) => this.addFailure(name, error)));
    const room = Math.max(2, Math.min(MOST_UNFINISHED, Math.ceil(MOST_UNFINISHED_DOTS / dots)));
    if (this.unfinished.length >= room) await this.unfinished.shift();
  }

  /** `place`: of the label in the plan. `row`: from 1; 0 for a label of no row. */
  addFailure(name: string, error: Error, label?: { readonly place: number; readonly row: unknown }): void {
    console.error(`printLabels ${name} failed`, error);
    const text = `${name}: ${error.message}`;
    this.missing.push(text);
    this.reasons.add(error.message);
    const loss = error instanceof LabelLoss ? error : null;
    if (label && loss?.isOfText) this.lackTexts.push(label.place);
    const inShort = Number(label?.row) > 0 ? `Row ${label!.row}` : name;
    this.lines.add(loss?.picture ? `${inShort}: no picture "${loss.picture}"` : text);
  }

  /** Lets the last label end its page or document, whatever became of those after it. */
  async end(): Promise<void> {
    await Promise.all(this.unfinished);
    if (this.newest) await this.queue(this.newest, false);
    this.newest = null;
  }

  private async take(job: PrintJobRecord): Promise<void> {
    if (this.newest) await this.queue(this.newest, true);
    this.newest = this.fileNames.give(job);
  }

  /** Drops a label of a cancelled print, and the page that waits for further ones. */
  private drop(job: PrintJobRecord): void {
    dropCancelled(job);
    const { partialJob } = this.getState().printQueue;
    if (!partialJob || !isPlacedHere(job)) return;
    dropCancelled(partialJob);
    this.dispatch(PRINTER_SET_PARTIAL_JOB({ job: null }));
  }

  private async queue(job: PrintJobRecord, moreLabelsToPrint: boolean): Promise<void> {
    if (this.isCancelled()) return this.drop(job);
    const isFirstLabel = this.queued === 0;
    this.queued += labelsOf(job);
    const lacksOthers = !moreLabelsToPrint && this.missing.length > 0;
    await this.dispatch(jobQueued({ ...job, isFirstLabel, moreLabelsToPrint, lacksOthers }));
    // A picture that could not be written stays in the memory, which has no room for many.
    while (this.getState().printQueue.queue.at(-1)?.image && !this.isCancelled())
      await wait(FULL_DISK_CHECK_MS);
  }
}
