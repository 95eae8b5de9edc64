import type { Values } from '../lib/values';
import {
  IGNORE_JOB_HANDLES_COPIES,
  JOB_HANDLES_COPIES,
  JOB_HANDLES_MULTI_LABELS,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
} from '../model/constants';
import type { PrintJobRecord } from '../model/records';

/**
 * The jobs in which a job's copies reach its printer: one, or one a copy. `copies` then counts down the copies
 * still to print, this one included. `capabilities` is the `defaultConfig` of the printer's record.
 */
export function* splitCopies(job: PrintJobRecord, capabilities: Values): Generator<PrintJobRecord> {
  const { copies, config } = job;
  const handlesCopies = capabilities[JOB_HANDLES_COPIES] || capabilities[JOB_HANDLES_MULTI_LABELS];
  if (handlesCopies && !config[IGNORE_JOB_HANDLES_COPIES]) {
    yield config[MOCK_MODE] === MOCK_MODE_BATCH_PDF
      ? { ...job, isFirstLabel: true, moreLabelsToPrint: false }
      : job;
    return;
  }
  for (let i = 0; i < copies; i++)
    yield {
      ...job,
      copies: copies - i,
      isFirstLabel: job.isFirstLabel && i === 0,
      moreLabelsToPrint: job.moreLabelsToPrint || i < copies - 1,
    };
}
