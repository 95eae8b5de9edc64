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
    loggedCopies: i === 0 ? copies : 0,
    isFirstLabel: isFirstLabel && i === 0,
    moreLabelsToPrint: moreLabelsToPrint || i < copies - 1,
    variables: variables && { ...variables, [COPY]: i + 1 },
  }));
};
