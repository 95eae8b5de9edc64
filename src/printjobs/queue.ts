import { registerPendingOperation } from '../actions/window/pendingOperations';
import { showErrorBox } from '../actions/window/windowDialogs';
import { readBytes, removeFiles, writeTemp } from '../desktop/window/files';
import { forgetOldest } from '../lib/forgetOldest';
import { extensionOf } from '../lib/paths';
import { wait } from '../lib/promises';
import { SerialQueue } from '../lib/serialQueue';
import { notify } from '../messages/window/messages';
import { JOB_HANDLES_MULTI_LABELS, MOCK_MODE, MOCK_MODE_SHEET } from '../model/constants';
import { labelForPrinter } from '../model/labelForPrinter';
import { buildPrintJob } from '../model/printJobBuilder';
import type { LabelConfigRecord, PrinterRecord, PrintJobRecord, PrintQueueRecord } from '../model/records';
import { copyJobs, repeaterOf, withItsCopies } from '../model/repeats';
import {
  type AppThunk,
  PRINTER_JOB_ASIDE_FAILED,
  PRINTER_JOB_CLEAR_ALL,
  PRINTER_JOB_ERROR,
  PRINTER_JOB_FINISHED,
  PRINTER_JOB_GIVEN_UP,
  PRINTER_JOB_QUEUED,
  PRINTER_JOB_SPOOLING,
  PRINTER_JOB_START_FROM_QUEUE,
} from '../model/store';
import { storePicture } from '../model/window/printJobTransfer';
import { finishPicture } from './finishPicture';
import { labelName, tellRepeated } from './labelName';
import { inPrinterQueue, passHeldPrinters, recoveredStops, type Stop, stopsOf } from './printerQueues';
import { logAgain, logPrintJob } from './printLog';
import { updatePartialJob } from './sheetPages';
import { drawingsEnded } from './unfinishedPrints';

// The window's print queue hands one job at a time to the main process. Whatever goes wrong stops it, until the
// user resumes or cancels.

/** The queue's error while the user has paused it. */
export const QUEUE_PAUSED = 'Printing Paused';

/** Null lets the queue run again at its next occasion. */
export const queueError = (error: string | Error | null, kind?: Stop['kind']) =>
  PRINTER_JOB_ERROR({ error: error === null ? null : String(error), kind });

/** How much of a print is rendered; null when none is, or to stop the one that is. */
export const setSpooling = (spoolingProgress: number | null, spoolingRemaining = 0) =>
  PRINTER_JOB_SPOOLING({ spoolingProgress, spoolingRemaining });

/** Takes every rendered label: onto its place on a sheet page, or to the printer as it is. */
export const jobQueued = (job: PrintJobRecord): AppThunk<Promise<void>> => {
  if (!isPlacedHere(job)) return queueJobNow(job);
  // Its copies may fill many pages.
  const isCancelled = watchCancelling();
  return updatePartialJob(job, (page) => queueJobNow(page, isCancelled));
};

/** Printers that take one picture a job get whole sheet pages, composed in the window. */
export const isPlacedHere = ({ printer, config }: Pick<PrintJobRecord, 'printer' | 'config'>): boolean =>
  config[MOCK_MODE] === MOCK_MODE_SHEET && !printer.defaultConfig[JOB_HANDLES_MULTI_LABELS];

export const queueJobNow =
  (job: PrintJobRecord, isCancelled = watchCancelling()): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const stored = isCancelled() ? job : await withStoredPicture(job);
    if (isCancelled()) return dropCancelled(stored);
    if (givenUp.has(job.id)) return dispatch(dropGivenUp([stored]));
    const [first, ...furtherCopies] = copyJobs(stored);
    dispatch(PRINTER_JOB_QUEUED({ job: first!, furtherCopies }));
    await dispatch(serviceQueue());
  };

/** Counts the user's, for jobs that are not in the queue yet. */
let cancellations = 0;

/** Tells whether the user has cancelled all since this call. */
export const watchCancelling = (): (() => boolean) => {
  const before = cancellations;
  return () => before !== cancellations;
};

/** A long queue has its pictures on the disk. One that can't be written stays with its job. */
const withStoredPicture = async (job: PrintJobRecord): Promise<PrintJobRecord> => {
  if (!job.image) return job;
  const data = new Uint8ClampedArray(job.image);
  const picture = { data, width: job.imageWidth, height: job.imageHeight };
  const { image, tempFile } = await finishPicture({ picture, treatment: null, isStored: true });
  return { ...job, image, tempFile };
};

// Writing the print log takes time: no second job may start meanwhile.
const starts = new SerialQueue();

/** Starts the first waiting job when nothing prints and nothing is wrong. Also called when the printers have changed. */
export const serviceQueue = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  starts.add(async () => {
    for (const stop of recoveredStops(getState().printers, getState().printQueue))
      await dispatch(tryAgain(stop));
    dispatch(passHeldPrinters());
    const { job, queue, error, spoolingProgress } = getState().printQueue;
    if (job) return;
    if (queue.length === 0) {
      // A pause also holds the labels that are still being drawn.
      if (error !== null && spoolingProgress === null) dispatch(queueError(null));
      dispatch(passHeldPrinters());
    } else if (error !== null) {
      console.warn('serviceQueue error, must be cleared before start');
    } else {
      await dispatch(startJobInQueue());
    }
  });

export const startJobInQueue = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const [job] = getState().printQueue.queue;
  if (!job) {
    console.warn('startJobInQueue no job in queue');
    return;
  }
  try {
    await dispatch(logPrintJob(job));
  } catch (error) {
    const { message } = error as Error;
    console.error(`startJobInQueue logPrintJob failed: ${message}`);
    dispatch(queueError(message, 'log'));
    return;
  }
  // The user may have cancelled it while its log entry was written.
  if (getState().printQueue.queue[0] !== job) return;
  dispatch(PRINTER_JOB_START_FROM_QUEUE());
  await dispatch(sendJob(job));
};

/** So many more than one are drawn in little more time. */
const MOST_AHEAD = 20;
const sentAhead = new WeakSet<PrintJobRecord>();

/**
 * The next labels of the same print, where each is a document of vectors, and where they haven't been sent ahead of an
 * earlier one. Those of the next print may be in other colours.
 */
const comingAfter = (job: PrintJobRecord, queue: readonly PrintJobRecord[]): PrintJobRecord['ahead'] => {
  if (!job.svg || repeaterOf(job) !== 'printer' || sentAhead.has(job)) return undefined;
  const next = queue.slice(0, MOST_AHEAD);
  const end = next.findIndex(({ isFirstLabel }) => isFirstLabel);
  const coming = next
    .slice(0, end < 0 ? undefined : end)
    .filter(({ svg, printer }) => svg && printer.id === job.printer.id);
  for (const one of coming) sentAhead.add(one);
  return coming.map(({ svg, imageWidth, imageHeight }) => ({ svg, imageWidth, imageHeight }));
};

const sendJob =
  (job: PrintJobRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = () => {
      const { aside, job: current } = getState().printQueue;
      return current === job || aside.some((one) => one.job === job);
    };
    try {
      const { image, imageWidth, imageHeight } = job;
      const tempFile = image ? await storePicture(image, imageWidth, imageHeight) : job.tempFile;
      // The user may have cancelled it meanwhile.
      if (!isWanted()) return;
      const ahead = comingAfter(job, getState().printQueue.queue);
      notify('startPrintJob', { ...job, image: null, tempFile, ahead });
    } catch (error) {
      console.error('sendJob', error);
      dispatch(failJob(job.id, (error as Error).message));
    }
  };

/** Called with the job that the main process has printed, or given up before its printer had got anything of it. */
export const finishJob =
  (job: Pick<PrintJobRecord, 'id'>, isGivenUp = false): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { aside, job: current, lastJob, lastAsked } = getState().printQueue;
    const sent = [current, ...aside.map((one) => one.job)];
    dispatch(PRINTER_JOB_FINISHED({ job, isGivenUp }));
    const ended = sent.find((one) => one?.id === job.id);
    if (ended) listener?.onEnded([ended], isGivenUp);
    const isRepeated = ended && job.id === repeated.id;
    if (isRepeated && !getState().printQueue.queue.some(({ id }) => id === job.id))
      tellRepeated(repeated.name);
    if (isGivenUp) dispatch(giveUpLabels(job.id));
    const held = [lastJob, lastAsked, ...sent];
    removePictures(held.filter((one) => !isNeeded(one?.tempFile, getState().printQueue)));
    return dispatch(serviceQueue());
  };

/** Commands whose senders take what is left of them for lost: it would print twice when they send it again. */
const givenUp = new Set<string>();

/** Drops the labels of such a command that wait, and those that are still being drawn. */
export const giveUpLabels =
  (id: string): AppThunk =>
  (dispatch, getState) => {
    givenUp.add(id);
    forgetOldest(givenUp);
    const waiting = getState().printQueue.queue.filter((job) => job.id === id);
    if (waiting.length === 0) return;
    dispatch(PRINTER_JOB_GIVEN_UP({ id }));
    dispatch(dropGivenUp(waiting));
    void dispatch(serviceQueue());
  };

const dropGivenUp =
  (labels: readonly PrintJobRecord[]): AppThunk =>
  (_, getState) => {
    removePictures(labels.filter(({ tempFile }) => !isNeeded(tempFile, getState().printQueue)));
    listener?.onEnded(labels, true);
  };

/** Called when the main process could not print a job. One that the user has cancelled meanwhile stops nothing. */
export const failJob =
  (id: string, error: string): AppThunk =>
  (dispatch, getState) => {
    const { aside, job } = getState().printQueue;
    if (job?.id === id) dispatch(PRINTER_JOB_ERROR({ error, kind: 'label' }));
    else if (aside.some((one) => one.job.id === id)) dispatch(PRINTER_JOB_ASIDE_FAILED({ id, error }));
    else return console.warn(`failJob ${id} is not current: ${error}`);
    void dispatch(serviceQueue());
  };

/** The user's Resume. Jobs that failed are sent again; one that prints while the queue is paused is not. */
export const retryJob = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stops = stopsOf(getState().printQueue);
  for (const stop of stops) await dispatch(tryAgain(stop));
  return dispatch(serviceQueue());
};

export const tryAgain =
  ({ job }: Stop): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!job || getState().printQueue.job === job) dispatch(queueError(null));
    else dispatch(PRINTER_JOB_ASIDE_FAILED({ id: job.id, error: null }));
    if (job) await dispatch(sendJob(job));
  };

interface LabelListener {
  /**
   * Told which labels waited when the user cancelled them, and which keep their numbers all the same: the last ones that
   * printers got, and the one that can still be asked for again.
   */
  readonly onCancelled: (
    waiting: readonly PrintJobRecord[],
    kept: readonly (PrintJobRecord | null)[],
  ) => void;
  /** Told of each label that was still being drawn then. */
  readonly onDropped: (label: PrintJobRecord) => void;
  /** Told of labels that have printed, or that a program takes for lost and no printer has got. */
  readonly onEnded: (labels: readonly PrintJobRecord[], isGivenUp: boolean) => void;
}

let listener: LabelListener | null = null;

export const followLabels = (follower: LabelListener): void => {
  listener = follower;
};

/** Nothing of a cancelled print still comes. */
export const dropCancelled = (label: PrintJobRecord): void => {
  removePictures([label]);
  listener?.onDropped(label);
};

/** The user's Cancel: of all jobs, and of what is still being drawn. */
export const cancelPrinting = (): AppThunk => (dispatch) => {
  dispatch(clearQueue());
  dispatch(setSpooling(null));
};

/** How long the last label of a cancelled print is waited for: its picture may never come. */
const LAST_DRAWING_MS = 3000;

export const clearQueue = (): AppThunk => (dispatch, getState) => {
  const { aside, job, lastJob, lastAsked, queue } = getState().printQueue;
  cancellations++;
  notify('cancelPrintJobs');
  // Who saves now gets the numbers behind the last printed label into the file.
  void registerPendingOperation(Promise.race([drawingsEnded(), wait(LAST_DRAWING_MS)]));
  dispatch(PRINTER_JOB_CLEAR_ALL());
  const others = aside.map((one) => one.job);
  listener?.onCancelled(queue, [job ?? lastJob, lastAsked, ...others]);
  const dropped = [job, ...others, ...queue];
  removePictures(dropped.filter((one) => !isNeeded(one?.tempFile, getState().printQueue)));
};

/** What "Print Last" prints: told once it is out. The user may cancel it before. */
let repeated = { id: '', name: '' };

/** Prints the last label again that came out for the person at this window, with its copies. Of a sheet that is the whole page. */
export const printLast = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const isCancelled = watchCancelling();
  const last = getState().printQueue.lastAsked;
  if (!last) return showErrorBox('Not Printed', 'There is no label yet that could be printed again.');
  const { tempFile } = last;
  const copy = tempFile && (await writeTemp(await readBytes(tempFile), extensionOf(tempFile)));
  // The main process may still answer for a cancelled label of the same print.
  const id = crypto.randomUUID();
  repeated = { id, name: labelName(last, getState()) };
  logAgain(id, last);
  const again = {
    ...withItsCopies(last),
    id,
    tempFile: copy,
    isFirstLabel: true,
    moreLabelsToPrint: false,
    lacksOthers: false,
  };
  // In the middle of another print it would end the document of that.
  await inPrinterQueue(last.printer, () => dispatch(queueJobNow(again, isCancelled)));
};

const REMOVE_MS = 1000;

/** The copies of a label share their picture. */
const isNeeded = (
  file: string | null | undefined,
  { aside, job, lastJob, lastAsked, queue }: PrintQueueRecord,
): boolean =>
  [lastJob, lastAsked, job, ...aside.map((one) => one.job)].some((one) => one?.tempFile === file) ||
  queue.some(({ tempFile }) => tempFile === file);

/** Picture files that no job needs any more. They go together: one by one they would hold up the next labels. */
const unneeded = new Set<string>();

export const removePictures = (jobs: readonly (PrintJobRecord | null)[]): void => {
  const paths = jobs.map((job) => job?.tempFile).filter((path) => typeof path === 'string');
  if (paths.length > 0 && unneeded.size === 0) setTimeout(removeUnneeded, REMOVE_MS);
  for (const path of paths) unneeded.add(path);
};

const removeUnneeded = (): void => {
  removeFiles([...unneeded]).catch((error: Error) => console.warn(`removeUnneeded: ${error.message}`));
  unneeded.clear();
};

export interface SimpleJob {
  /** It need not be listed at this moment: its label waits for it. */
  readonly printer: PrinterRecord;
  /** RGBA, rows from the top. */
  readonly image: Uint8Array;
  readonly imageWidth: number;
  readonly imageHeight: number;
  readonly labelConfig?: LabelConfigRecord;
  readonly printQueue?: PrintQueueRecord;
  readonly copies?: number;
}

/** Prints a ready picture. */
export const queueSimpleJob =
  ({ printer, labelConfig, printQueue, ...picture }: SimpleJob): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const job = buildPrintJob({
      ...picture,
      printer,
      svg: null,
      labelConfig: labelForPrinter(labelConfig ?? state.labelConfig, printer),
      printQueue: printQueue ?? state.printQueue,
      variables: {},
    });
    await dispatch(jobQueued(job));
  };
