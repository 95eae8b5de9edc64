import sanitizeFilename from 'sanitize-filename';
import type { Values } from '../lib/values';
import { MOCK_SAVE_FILENAME } from './constants';
import { type LabelConfigRecord, type PrinterRecord, PrintJobRecord, type PrintQueueRecord } from './records';
import { resolveVariableString } from './references';

/**
 * In bytes: the 255 that file systems take, less what a file name is given later: a number when another label has the same
 * one, its ending, and what it carries while it is being written.
 */
const LONGEST_NAME = 255 - 31;

export interface PrintJobParts {
  readonly printer: PrinterRecord;
  /** RGBA, rows from the top; null when the label travels as SVG. */
  readonly image: Uint8Array | null;
  readonly imageWidth: number;
  readonly imageHeight: number;
  readonly svg: string | null;
  /** Nothing and 0 mean one. */
  readonly copies?: number | null;
  readonly labelConfig: Pick<
    LabelConfigRecord,
    'printerConfig' | 'metric' | 'roundPercent' | 'rotate' | 'userContinuous'
  >;
  readonly printQueue: Pick<PrintQueueRecord, 'spoolingProgress' | 'spoolingRemaining'>;
  /** The values printed on this label, system counters included. */
  readonly variables: Values;
  /** Set for a remote command: all its jobs carry this id. */
  readonly requestRef?: string | null;
}

/** One rendered label as the job that the main process prints. */
export const buildPrintJob = (parts: PrintJobParts): PrintJobRecord => {
  const copies = parts.copies || 1;
  return PrintJobRecord({
    id: parts.requestRef || crypto.randomUUID(),
    printer: parts.printer,
    image: parts.image,
    imageWidth: parts.imageWidth,
    imageHeight: parts.imageHeight,
    svg: parts.svg,
    config: jobConfig(parts),
    copies,
    totalCopies: copies,
    isFirstLabel: (parts.printQueue.spoolingProgress ?? 0) === 0,
    moreLabelsToPrint: (parts.printQueue.spoolingRemaining ?? 0) > 1,
    continuous: parts.labelConfig.userContinuous,
    variables: withoutTrivialCounters(parts.variables),
  });
};

const jobConfig = ({ labelConfig, variables }: PrintJobParts): Values => {
  const { printerConfig, metric, roundPercent, rotate } = labelConfig;
  const fileName = printerConfig[MOCK_SAVE_FILENAME] ?? null;
  return {
    ...printerConfig,
    metric,
    roundPercent,
    rotate,
    [MOCK_SAVE_FILENAME]: fileName === null ? null : safeFileName(resolveVariableString(fileName, variables)),
  };
};

// Twice, because what the first pass cuts off can leave a forbidden name: "AUX " becomes "AUX".
const safeFileName = (name: string): string => {
  const characters = Array.from(sanitizeFilename(sanitizeFilename(name)));
  while (new TextEncoder().encode(characters.join('')).length > LONGEST_NAME) characters.pop();
  return characters.join('');
};

/** A single label needs no "copy 1 of 1", a design without data no "row 0 of 0". */
const withoutTrivialCounters = (variables: Values): Values => {
  const kept = { ...variables };
  for (const key of ['TV:$ROW', 'TV:$ROWS']) if (kept[key] === 0) delete kept[key];
  if (kept['TV:$COPY'] === 1 && kept['TV:$COPIES'] === 1) {
    delete kept['TV:$COPY'];
    delete kept['TV:$COPIES'];
  }
  return kept;
};
