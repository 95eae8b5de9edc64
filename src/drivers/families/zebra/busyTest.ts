import type { PrintJobRecord } from '../../../model/records';
import type { PrinterBusyResult } from '../../contract';
import type { ZebraStatus } from './status';
import { jobSpeed } from './zpl';

/** A printer may hold what it prints in two seconds, but always a few labels. */
export const busyTest = (job: PrintJobRecord, { dpi, bufferSize }: ZebraStatus): PrinterBusyResult => {
  const labelInches = job.imageHeight / dpi;
  const labelsPerSecond = Number.parseInt(jobSpeed(job), 10) / labelInches;
  const bufferLimit = Math.max(4, Math.ceil(labelsPerSecond * 2));
  return { ts: Date.now(), isBusy: bufferSize > bufferLimit, bufferSize, bufferLimit, labelsPerSecond };
};
