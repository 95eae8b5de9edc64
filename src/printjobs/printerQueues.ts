import type { Operation } from '../lib/promises';
import { SerialQueue } from '../lib/serialQueue';
import type { PrinterRecord, PrintJobRecord, PrintQueueRecord } from '../model/records';
import { type AppThunk, PRINTER_JOB_SET_ASIDE, PRINTER_JOB_TAKE_UP } from '../model/store';

// A printer that doesn't answer, or has no paper, holds up only its own labels.

const prints = new Map<string, SerialQueue>();

/** A printer gets the labels of one print after those of another. Other printers don't wait for them. */
export const inPrinterQueue = <T>({ id }: PrinterRecord, print: Operation<T>): Promise<T> => {
  const queue = prints.get(id) ?? new SerialQueue();
  prints.set(id, queue);
  return queue.add(print);
};

/** What stands still, and why. */
export interface Stop {
  readonly error: string;
  readonly kind: PrintQueueRecord['errorKind'];
  /** The label that failed, which holds up those for the same printer; null when nothing prints. */
  readonly job: PrintJobRecord | null;
}

export const stopsOf = ({ aside, error, errorKind: kind, job }: PrintQueueRecord): readonly Stop[] => [
  ...(error === null ? [] : [{ error, kind, job: kind === 'label' ? job : null }]),
  ...aside.flatMap(({ error, job }) => (error === null ? [] : [{ error, kind: 'label' as const, job }])),
];

export const holdsUp = ({ job }: Stop, printerId: string): boolean =>
  job === null || job.printer.id === printerId;

/**
 * Each printer has a label of its own under way: the last one that was sent steps aside for those that go elsewhere. It is
 * taken up again when none of these is left: first one that has failed, so that its reason shows.
 */
export const passHeldPrinters = (): AppThunk => (dispatch, getState) => {
  const { printers, printQueue } = getState();
  const { aside, error, errorKind, job, queue } = printQueue;
  const isSilent = ({ printer }: PrintJobRecord) => printerNow(printers, printer)?.notResponding === true;
  if (error !== null && errorKind !== 'label') return;
  const held = new Set([job, ...aside.map((one) => one.job)].map((one) => one?.printer.id));
  const next = queue.find((waiting) => !held.has(waiting.printer.id) && !isSilent(waiting));
  if (next && (job || next !== queue[0])) dispatch(PRINTER_JOB_SET_ASIDE({ next }));
  else if (!next && !job && aside.length > 0)
    dispatch(PRINTER_JOB_TAKE_UP({ job: (aside.find((one) => one.error !== null) ?? aside[0]!).job }));
};

const printerNow = (printers: readonly PrinterRecord[], { id }: PrinterRecord): PrinterRecord | undefined =>
  printers.find((printer) => printer.id === id);

/** Labels that failed for what their printer has told of itself, such as missing paper. */
const toldByPrinter = new WeakSet<PrintJobRecord>();

/** Those of them whose printer has none of it any more. */
export const recoveredStops = (
  printers: readonly PrinterRecord[],
  printQueue: PrintQueueRecord,
): readonly Stop[] =>
  stopsOf(printQueue).filter(({ error, job }) => {
    const printer = job && printerNow(printers, job.printer);
    if (!printer) return false;
    if (printer.error === error) toldByPrinter.add(job);
    return printer.error === null && !printer.notResponding && toldByPrinter.delete(job);
  });
