import { rowText } from '../actions/data/chosenRows';
import type { Operation } from '../lib/promises';
import { SerialQueue } from '../lib/serialQueue';
import { notify } from '../messages/window/messages';
import { MOCK_TARGET_PRINTER } from '../model/constants';
import { isPreviewPrinter, labelForPrinter } from '../model/labelForPrinter';
import { plannedPrint } from '../model/rowRuns';
import type { AppThunk } from '../model/store';
import { JobsOfPrint } from './JobsOfPrint';
import { LabelRenderer } from './LabelRenderer';
import { repeatedWasSeen } from './labelName';
import { numberInList, OwnFileNames } from './ownFileNames';
import { PageOfLabels } from './PageOfLabels';
import { type LabelOfPrint, NotPrintable, SHOWN_ROW } from './plan';
import { askers, type Print } from './print';
import { inPrinterQueue } from './printerQueues';
import { logAs } from './printLog';
import { isPlacedHere, setSpooling, watchCancelling } from './queue';
import { takeNumbers } from './serialNumbers';
import { followDrawing } from './unfinishedPrints';

/** Each progress that is told is logged and drawn: ten a second are enough to watch. */
const PROGRESS_MS = 100;

/** What has become of a print once its last label is drawn. */
export interface DrawnPrint
  extends Pick<JobsOfPrint, 'missing' | 'reasons' | 'lines' | 'queued' | 'lackTexts'> {
  /** How many labels the print was to have. */
  readonly planned: number;
}

interface Progress {
  readonly drawn: number;
  readonly planned: number;
  readonly isCancelled: () => boolean;
}

/** Of the labels that the person at the window has asked for, how many there are and how many are drawn. */
const progress = new Map<Print, Progress>();

const tellProgress = (): AppThunk => (dispatch) => {
  // A cancelled print may still wait for a picture: it is no longer anybody's.
  const wanted = [...progress.values()].filter(({ isCancelled }) => !isCancelled());
  const drawn = wanted.reduce((sum, one) => sum + one.drawn, 0);
  const planned = wanted.reduce((sum, one) => sum + one.planned, 0);
  dispatch(wanted.length === 0 ? setSpooling(null) : setSpooling(drawn / (planned || 1), planned - drawn));
};

/** The window composes one sheet of labels at a time. */
const sheets = new SerialQueue();

const afterEarlierPrints = <T>({ printer, design }: Print, draw: Operation<T>): Promise<T> => {
  const config = labelForPrinter(design.labelConfig, printer).printerConfig;
  return inPrinterQueue(printer, () => (isPlacedHere({ printer, config }) ? sheets.add(draw) : draw()));
};

/** Draws the labels one after another and queues them. One that can't be drawn is left out. */
export const printLabels =
  (print: Print, planning: Promise<readonly LabelOfPrint[]>): AppThunk<Promise<DrawnPrint>> =>
  async (dispatch, getState) => {
    const isCancelled = watchCancelling();
    const jobs = new JobsOfPrint(dispatch, getState, isCancelled, new OwnFileNames(numberInList(print)));
    const isAsked = !askers[print.asker].isUnattended;
    if (isAsked) {
      progress.set(print, { drawn: 0, planned: 0, isCancelled });
      dispatch(tellProgress());
    }
    const draw = async () => {
      const all = await planning;
      const { asDrawn } = print.wanted;
      const labels = asDrawn ? asDrawn.map((place) => all[place]!) : all;
      const tell = (drawn: number) => {
        if (!isAsked || isCancelled()) return;
        progress.set(print, { drawn, planned: labels.length, isCancelled });
        dispatch(tellProgress());
      };
      // With the count at once, the display's buttons don't move under the pointer.
      tell(0);
      if (isAsked) repeatedWasSeen();
      await dispatch(drawAndQueue(jobs, print, labels, { isCancelled, tell })).catch((error: Error) => {
        if (error instanceof NotPrintable) throw error;
        jobs.addFailure('The design', error);
      });
      const { missing, reasons, lines, lackTexts, queued } = jobs;
      return { missing, reasons, lines, planned: labels.length, queued, lackTexts };
    };
    try {
      // What can't be planned is told at once, and not when its turn comes.
      const drawing = Promise.all([afterEarlierPrints(print, draw), planning]);
      const [drawn] = await followDrawing(drawing, isCancelled);
      return drawn;
    } finally {
      progress.delete(print);
      dispatch(tellProgress());
    }
  };

interface Watch {
  /** By the user. */
  readonly isCancelled: () => boolean;
  readonly tell: (drawn: number) => void;
}

/** What people call a label: its row, and what stands there. */
const nameOf = ({ design, wanted }: Print, labels: readonly LabelOfPrint[], index: number): string => {
  const row = Number(labels[index]!.row);
  const text = wanted.values ? '' : rowText(design.dataImport, row - 1);
  // Labels without a list are of row 0.
  const isOfRow = labels.length > 1 && row > 0 && (text !== '' || row !== index + 1);
  const told = isOfRow ? `, row ${row}${text && `, "${text}"`}` : '';
  return `Label ${index + 1} of ${labels.length}${told}`;
};

/** From 1; null for a label of no row. */
const rowOf = ({ source, row }: LabelOfPrint): number | null =>
  source !== SHOWN_ROW && typeof row === 'number' ? row : null;

/**
 * Has it known after a sudden end which labels are left. Whoever looks at a document misses it by himself. What it gives is
 * called for each label that can't be drawn: from then on nobody knows of which rows the others are.
 */
const tellPlan = ({ id, asker, design, printer }: Print, labels: readonly LabelOfPrint[]): (() => void) => {
  const target = design.labelConfig.printerConfig[MOCK_TARGET_PRINTER];
  if (askers[asker].isUnattended || (isPreviewPrinter(printer.id) && !target)) return () => {};
  const planned = plannedPrint(labels.map((label) => ({ row: rowOf(label), labels: label.jobCopies })));
  notify('printPlanned', { ...planned, id });
  return () => notify('printPlanned', { ...planned, rows: [], id });
};

const drawAndQueue =
  (
    jobs: JobsOfPrint,
    print: Print,
    labels: readonly LabelOfPrint[],
    { isCancelled, tell }: Watch,
  ): AppThunk<Promise<void>> =>
  async (dispatch) => {
    logAs(print);
    const tellRowsUncertain = tellPlan(print, labels);
    const renderer = await LabelRenderer.open(print);
    const numbers = await dispatch(takeNumbers(print, renderer.design, labels)).catch((error: Error) => {
      renderer.close();
      throw error;
    });
    renderer.design = numbers.design;
    const page = new PageOfLabels(renderer, jobs);
    let shownAt = performance.now();
    for (const [i, label] of labels.entries()) {
      if (print.signal?.aborted || isCancelled()) {
        console.warn('printLabels cancelling rendering because no more spooling');
        break;
      }
      if (performance.now() - shownAt > PROGRESS_MS) {
        tell(i);
        shownAt = performance.now();
      }
      const name = nameOf(print, labels, i);
      try {
        const taken = numbers.newOn(renderer.design, label);
        await page.add(name, { drawn: await renderer.draw(label, labels[i + 1]), numbers: taken });
      } catch (error) {
        jobs.addFailure(name, error as Error, { place: i, row: label.row });
        tellRowsUncertain();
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
  };
