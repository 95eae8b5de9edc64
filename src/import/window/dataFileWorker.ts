import { readBytes } from '../../desktop/window/files';
import type { Values } from '../../lib/values';
import { ERROR_SHOW_IMPORT_FILE_DIALOG, readRecords } from '../readers/files';
import { type PackedRecords, packRecords } from '../readers/packed';
import { tableOf } from '../readers/rows';
import type { ReadingOptions } from '../readingOptions';
import { cacheKeyForFilePath } from './cacheKey';

// Reads one data file beside the page, and then ends with all the memory that this took.

export interface DataFileTask {
  readonly path: string;
  readonly options: ReadingOptions;
  /** Whether the user waits for it: he can choose another file when this one can't be read. */
  readonly dialogOnFailure: boolean;
}

export type DataFileMessage =
  | { readonly header: readonly string[]; readonly config: Values }
  | PackedRecords
  | { readonly end: true }
  | { readonly failure: string };

const say = (message: DataFileMessage, transfer: Transferable[] = []) => postMessage(message, { transfer });

const readWhole = async (path: string): Promise<{ bytes: Uint8Array; cacheKey: string }> => {
  const cacheKey = await cacheKeyForFilePath(path);
  if (!cacheKey) throw new Error(`There is no file ${path}.`);
  const bytes = await readBytes(path);
  if (cacheKey !== (await cacheKeyForFilePath(path))) throw new Error(`Another program is writing ${path}.`);
  return { bytes, cacheKey };
};

const read = async ({ path, options, dialogOnFailure }: DataFileTask): Promise<void> => {
  const { bytes, cacheKey } = await readWhole(path).catch(({ message }: Error) => {
    throw new Error(dialogOnFailure ? `${ERROR_SHOW_IMPORT_FILE_DIALOG} Error:${message}` : message);
  });
  const content = await readRecords(path, bytes, options);
  const { header, records } = tableOf(content.records, content.config);
  rows = packRecords(records);
  say({ header, config: { ...content.config, cacheKey } });
};

let rows: Iterator<PackedRecords, void> | undefined;

/** The page asks for one part after the other: many at once would keep it from drawing. */
const sayNext = (): void => {
  const { value } = rows!.next();
  if (value) say(value, [value.lengths.buffer]);
  else say({ end: true });
};

addEventListener('message', ({ data }: MessageEvent<DataFileTask | 'next'>) => {
  if (data === 'next') sayNext();
  else read(data).catch((error: Error) => say({ failure: error.message }));
});
