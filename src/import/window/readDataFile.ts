import type { Values } from '../../lib/values';
import { unpackRows } from '../readers/packed';
import type { DataRows } from '../readers/rows';
import type { DataFileMessage, DataFileTask } from './dataFileWorker';

export interface ImportedData {
  readonly header: readonly string[];
  readonly data: DataRows;
  /** How the file was read, to be kept with its source. */
  readonly config: Values;
}

/** Reads a data file while the page goes on. Rejects with why that failed. */
export const readDataFile = (path: string, options: Values): Promise<ImportedData> => {
  const worker = new Worker(new URL('./dataFileWorker.ts', import.meta.url), { type: 'module' });
  const read = new Promise<ImportedData>((resolve, reject) => {
    let about: { readonly header: readonly string[]; readonly config: Values };
    const data: DataRows[number][] = [];
    worker.onmessage = ({ data: message }: MessageEvent<DataFileMessage>) => {
      if ('header' in message) about = message;
      else if ('text' in message) data.push(...unpackRows(about.header, message));
      else if ('failure' in message) reject(new Error(message.failure));
      else resolve({ ...about, data });
    };
    worker.onerror = (event) => {
      event.preventDefault();
      reject(new Error(event.message || 'The file is too large to be read.'));
    };
  });
  worker.postMessage({ path, options } satisfies DataFileTask);
  return read.finally(() => worker.terminate());
};
