import { MOCK_MODE, MOCK_MODE_BATCH_PDF } from '../model/constants';
import type { PrintJobRecord } from '../model/records';
import { repeaterOf } from '../model/repeats';

/**
 * The jobs in which a job's copies reach its printer: one, or one a copy. `copies` then counts down the copies
 * still to print, this one included.
 */
export function* splitCopies(job: PrintJobRecord): Generator<PrintJobRecord> {
  const { copies, config } = job;
  if (['printer', 'page'].includes(repeaterOf(job))) {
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
