import type { PrintJobRecord } from '../model/records';
import { repeaterOf } from '../model/repeats';
import { KIND_PREFIX_SYS, SYS_COPY } from '../model/variableKinds';

const COPY = `${KIND_PREFIX_SYS}:${SYS_COPY}`;

/**
 * The jobs that print a label's copies: one for each copy where the printer can't repeat a label by itself, so that a
 * pause, a cancellation or a fault comes between two of them. They share the label's picture.
 */
export const copyJobs = (job: PrintJobRecord): readonly PrintJobRecord[] => {
  const { copies, isFirstLabel, moreLabelsToPrint, variables } = job;
  if (copies <= 1 || repeaterOf(job) !== 'queue') return [job];
  return Array.from({ length: copies }, (_, i) => ({
    ...job,
    copies: 1,
    totalCopies: 1,
    copy: { number: i + 1, of: copies },
    isFirstLabel: isFirstLabel && i === 0,
    moreLabelsToPrint: moreLabelsToPrint || i < copies - 1,
    variables: variables && { ...variables, [COPY]: i + 1 },
  }));
};

/** The label of a job that has come out, in as many copies as there are of it by then. */
export const withItsCopies = ({ copy, ...job }: PrintJobRecord): PrintJobRecord =>
  copy ? { ...job, copies: copy.number, totalCopies: copy.number } : job;
