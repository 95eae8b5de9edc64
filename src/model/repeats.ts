import {
  IGNORE_JOB_HANDLES_COPIES,
  JOB_HANDLES_COPIES,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
} from './constants';
import { isPreviewPrinter, isSavingFiles } from './labelForPrinter';
import type { PrintJobRecord } from './records';
import { KIND_PREFIX_SYS, SYS_COPY } from './variableKinds';

// How a print job becomes as many labels as it has copies.

/**
 * Who makes the copies of a label: the printer, which gets it once with their number; the page, which holds them side by
 * side; the document, which has a page or a file for each; or the queue, in which each copy is a job of its own.
 */
export type Repeater = 'printer' | 'page' | 'document' | 'queue';

export const repeaterOf = ({ printer, config }: Pick<PrintJobRecord, 'printer' | 'config'>): Repeater => {
  const mode = config[MOCK_MODE];
  if (mode === MOCK_MODE_SHEET || mode === MOCK_MODE_BATCH_PDF) return 'page';
  if (!isPreviewPrinter(printer.id)) return printer.defaultConfig[JOB_HANDLES_COPIES] ? 'printer' : 'queue';
  return config[MOCK_TARGET_PRINTER] && !config[IGNORE_JOB_HANDLES_COPIES] ? 'printer' : 'document';
};

const COPY = `${KIND_PREFIX_SYS}:${SYS_COPY}`;

/**
 * The jobs of a window that print a label's copies: one for each copy where the printer can't repeat a label by itself, so
 * that a pause, a cancellation or a fault comes between two of them. They share the label's picture.
 */
export const copyJobs = (job: PrintJobRecord): readonly PrintJobRecord[] => {
  const { copies, variables } = job;
  if (copies <= 1 || repeaterOf(job) !== 'queue') return [job];
  return Array.from({ length: copies }, (_, i) => ({
    ...copyAt(job, i),
    copies: 1,
    totalCopies: 1,
    copy: { number: i + 1, of: copies },
    variables: variables && { ...variables, [COPY]: i + 1 },
  }));
};

/** The label of such a job that has come out, in as many copies as there are of it by then. */
export const withItsCopies = ({ copy, ...job }: PrintJobRecord): PrintJobRecord =>
  copy ? { ...job, copies: copy.number, totalCopies: copy.number } : job;

/**
 * The jobs in which a job's copies reach its printer: one, or one a copy. `copies` then counts down the copies
 * still to print, this one included.
 */
export function* splitCopies(job: PrintJobRecord): Generator<PrintJobRecord> {
  const { copies, config } = job;
  if (config[MOCK_MODE] === MOCK_MODE_BATCH_PDF)
    yield { ...job, isFirstLabel: true, moreLabelsToPrint: false };
  else if (['printer', 'page'].includes(repeaterOf(job))) yield job;
  else for (let i = 0; i < copies; i++) yield { ...copyAt(job, i), copies: copies - i };
}

const copyAt = (job: PrintJobRecord, i: number): PrintJobRecord => ({
  ...job,
  isFirstLabel: job.isFirstLabel && i === 0,
  moreLabelsToPrint: job.moreLabelsToPrint || i < job.copies - 1,
});

/** Whether all labels of the print come out together at the end. Printers of the system get a document for each. */
export const isOfDocument = (job: PrintJobRecord): boolean =>
  isPreviewPrinter(job.printer.id) && repeaterOf(job) !== 'printer' && !isSavingFiles(job.config[MOCK_MODE]);

/** Whether nothing of the job waits for later labels. */
export const endsDocument = (job: PrintJobRecord): boolean => !job.moreLabelsToPrint || !isOfDocument(job);

/** How many come out with the job. */
export const labelsOf = ({ copies, placed }: PrintJobRecord): number =>
  placed ? placed.reduce((sum, label) => sum + label.copies, 0) * copies : copies;
