import { notify } from '../messages/window/messages';
import { MOCK_TARGET_PRINTER } from '../model/constants';
import { isPreviewPrinter } from '../model/labelForPrinter';
import type { PrinterRecord } from '../model/records';
import { plannedPrint } from '../model/rowRuns';
import type { AppThunk, GetState } from '../model/store';
import { followDrawing } from './drawings';
import { JobRow } from './JobRow';
import { type LabelOptions, LabelRenderer } from './LabelRenderer';
import { PageOfLabels } from './PageOfLabels';
import { BarcodeFailure } from './PrintCanvas';
import { NotPrintable, type PlannedLabel, SHOWN_ROW } from './plan';
import type { LabelSource } from './preparedLabel';
import { beginAsked, queueError, setSpooling } from './queue';
import { takeNumbers } from './serialNumbers';

/** Each progress that is told is logged and drawn: ten a second are enough to watch. */
const PROGRESS_MS = 100;

export interface LabelsToPrint extends LabelSource, LabelOptions {
  readonly plan: readonly PlannedLabel[];
  /** Whether nothing more prints after a label that can't be drawn. */
  readonly stopsAtFailure: boolean;
  /** Aborted when nobody waits for further labels. */
  readonly signal?: AbortSignal;
}

/** What of a print is missing. */
export interface PrintFailures {
  /** A text for each label. */
  readonly texts: readonly string[];
  /** Whether the print queue has stopped for it, and so shows it. */
  readonly isShown: boolean;
  /** How many labels the print was to have. */
  readonly planned: number;
}

/** Draws the labels one after another and queues them. */
export const printLabels =
  (printer: PrinterRecord, labels: LabelsToPrint): AppThunk<Promise<PrintFailures>> =>
  async (dispatch, getState) => {
    if (!isIdle(getState)) throw new Error('Printing busy. Try again.');
    // With the count at once, the display's buttons don't move under the pointer.
    dispatch(setSpooling(0, labels.plan.length));
    if (labels.requestRef === undefined) dispatch(beginAsked());
    const jobs = new JobRow(dispatch, getState);
    const drawing = dispatch(drawAndQueue(jobs, printer, labels)).catch((error: Error) => {
      if (error instanceof NotPrintable) {
        dispatch(setSpooling(null));
        throw error;
      }
      jobs.addFailure('The design', error);
      return false;
    });
    const isShown = await followDrawing(drawing);
    // A failure that stopped the print queue stays in the progress display until the user has seen it.
    if (!isShown) dispatch(setSpooling(null));
    return { texts: jobs.failures, isShown, planned: labels.plan.length };
  };

/** Nothing is being drawn, or the user has cancelled what was. */
const isIdle = (getState: GetState): boolean => getState().printQueue.spoolingProgress === null;

/** Labels that were drawn are counted with the queue, the others here: none twice. */
const stopAt =
  (drawn: number, planned: number, jobs: JobRow, error: Error): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const tellRemaining = (held: number) =>
      isIdle(getState) || dispatch(setSpooling(drawn / planned, planned - drawn + held));
    tellRemaining(await jobs.held());
    dispatch(queueError(error));
    await jobs.end();
    tellRemaining(0);
  };

/** From 1; null for a label of no row. */
const rowOf = ({ placeOf }: LabelsToPrint, label: PlannedLabel): number | null => {
  const { row } = placeOf(label);
  return label.source !== SHOWN_ROW && typeof row === 'number' ? row : null;
};

/** Answers whether the print queue has stopped for a label that could not be drawn. */
const drawAndQueue =
  (jobs: JobRow, printer: PrinterRecord, labels: LabelsToPrint): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { plan, stopsAtFailure, requestRef, signal } = labels;
    const isOnPaper =
      !isPreviewPrinter(printer.id) || getState().labelConfig.printerConfig[MOCK_TARGET_PRINTER];
    // Whoever looks at a document misses it by himself.
    const printId = requestRef === undefined && isOnPaper ? `print-${crypto.randomUUID()}` : undefined;
    const planned = plannedPrint(
      plan.map((label) => ({ row: rowOf(labels, label), labels: label.jobCopies })),
    );
    if (printId) notify('printPlanned', { ...planned, id: printId });
    const renderer = await LabelRenderer.open(getState(), printer, labels, { ...labels, printId });
    const numbers = await dispatch(takeNumbers(renderer.design, plan, labels)).catch((error: Error) => {
      renderer.close();
      throw error;
    });
    renderer.design = numbers.design;
    const page = new PageOfLabels(renderer, jobs);
    let isStopped = false;
    let shownAt = performance.now();
    for (const [i, label] of plan.entries()) {
      if (signal?.aborted || isIdle(getState)) {
        console.warn('printLabels cancelling rendering because no more spooling');
        break;
      }
      if (performance.now() - shownAt > PROGRESS_MS) {
        dispatch(setSpooling(i / plan.length, plan.length - i));
        shownAt = performance.now();
      }
      const { row } = labels.placeOf(label);
      // Labels without a list are of row 0.
      const isOfOtherRow = plan.length > 1 && Number(row) > 0 && row !== i + 1;
      const name = `Label ${i + 1} of ${plan.length}${isOfOtherRow ? `, row ${row}` : ''}`;
      try {
        const taken = numbers.newOn(renderer.design, label);
        await page.add(name, { drawn: await renderer.draw(label, plan[i + 1]), numbers: taken });
      } catch (error) {
        jobs.addFailure(name, error as Error);
        if (printId) notify('printPlanned', { ...planned, rows: [], id: printId });
        if (!stopsAtFailure || (!requestRef && error instanceof BarcodeFailure)) continue;
        // Another program is told what failed; nobody may sit at the window to let it go on.
        isStopped = !requestRef;
        await page.end();
        if (isStopped) await dispatch(stopAt(i, plan.length, jobs, error as Error));
        break;
      }
    }
    try {
      await page.end();
      await jobs.end();
    } finally {
      // Whatever becomes of the last label: the numbers before it are on paper.
      await dispatch(numbers.end(renderer.design));
      renderer.close();
    }
    return isStopped;
  };
