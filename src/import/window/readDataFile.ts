import { isEqual, type Values } from '../../lib/values';
import { UnreadableFile } from '../readers/files';
import { unpackRows } from '../readers/packed';
import type { DataRows } from '../readers/rows';
import type { DataFileMessage, DataFileTask } from './dataFileWorker';

export interface ImportedData {
  readonly header: readonly string[];
  readonly data: DataRows;
  /** How the file was read, to be kept with its source. */
  readonly config: Values;
}

/**
 * Reads a data file while the page goes on. Rejects with why that failed. Rows that are the same as before are the very
 * records, so that undo keeps no second copy of them.
 */
export const readDataFile = (
  task: DataFileTask,
  earlier: Pick<ImportedData, 'header' | 'data'>,
): Promise<ImportedData> => {
  const worker = new Worker(new URL('./dataFileWorker.ts', import.meta.url), { type: 'module' });
  const read = new Promise<ImportedData>((resolve, reject) => {
    let about: Pick<ImportedData, 'header' | 'config'>;
    const data: DataRows[number][] = [];
    let known: DataRows = [];
    worker.onmessage = ({ data: message }: MessageEvent<DataFileMessage>) => {
      if ('failure' in message) reject(new Error(message.failure));
      else if ('unreadable' in message) reject(new UnreadableFile(message.unreadable));
      else if ('end' in message) resolve({ ...about, data });
      else {
        // The next part is made while this one is unpacked.
        worker.postMessage('next');
        if ('header' in message) {
          about = message;
          if (isEqual(earlier.header, about.header)) known = earlier.data;
        } else {
          const end = data.length + message.lengths.length;
          data.push(...unpackRows(about.header, message, known.slice(data.length, end)));
        }
      }
    };
    worker.onerror = (event) => {
      event.preventDefault();
      reject(new UnreadableFile(event.message || 'It is too large.'));
    };
  });
  worker.postMessage(task);
  return read.finally(() => worker.terminate());
};
