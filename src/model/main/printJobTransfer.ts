import { readFile, rm } from 'node:fs/promises';
import { basename, dirname, resolve } from 'node:path';
import { folders } from '../../desktop/main/folders';
import { revivePrintJob } from '../printingRevival';
import type { PrintJobRecord } from '../records';

export { printCommandFromJSON } from '../printingRevival';

/** A window's print job with the picture that lies in its temporary file; the file is removed. */
export const printJobFromJSON = async (text: string): Promise<PrintJobRecord> => {
  const job = revivePrintJob(text);
  if (job.tempFile === null) return job;
  const path = resolve(job.tempFile);
  if (dirname(path) !== resolve(folders().temp) || !basename(path).startsWith('tmp-'))
    throw new Error(`The print job names a file that is none of ours: ${job.tempFile}`);
  const image = await readFile(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
  if (image)
    rm(path).catch((error) => console.warn(`printJobFromJSON: could not remove temp file ${path}: ${error}`));
  return { ...job, image };
};
