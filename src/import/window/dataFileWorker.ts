import { hashOf, readBytes, stat } from '../../desktop/window/files';
import { extensionOf } from '../../lib/paths';
import type { Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import { splitCsv } from '../readers/csv';
import { readRecords, UnreadableFile } from '../readers/files';
import { type PackedRecords, packRecords } from '../readers/packed';
import { dayPlacesOf, type FileContent, tableOf } from '../readers/rows';
import type { ReadingOptions } from '../readingOptions';
import { cacheKeyForFilePath } from './cacheKey';

// Reads one data file beside the page, and then ends with all the memory that this took.

export interface DataFileTask {
  readonly path: string;
  readonly options: ReadingOptions;
  /** The columns that the design has from the file as it was before. */
  readonly known: readonly string[];
  /** In which dates are written. */
  readonly locale: string;
}

export type DataFileMessage =
  | { readonly header: readonly string[]; readonly config: Values }
  | PackedRecords
  | { readonly end: true }
  | { readonly unreadable: string }
  | { readonly failure: string };

const say = (message: DataFileMessage, transfer: Transferable[] = []) => postMessage(message, { transfer });

/** The rows take several times as much, and the window has to hold them. */
const MOST_BYTES = 256 * 1024 * 1024;

/** The hash tells later whether another file has the time and size of this one. */
const readContent = async ({
  path,
  options,
  known,
  locale,
}: DataFileTask): Promise<FileContent & { readonly contentHash?: string }> => {
  if (extensionOf(path) === '.numbers')
    return { records: splitCsv(await request('numbersToCSV', path)), config: options };
  const found = await stat(path);
  if (found && found.size > MOST_BYTES) throw new Error(`${path} holds too much data.`);
  const bytes = await readBytes(path);
  const contentHash = await hashOf(bytes);
  return { ...(await readRecords(path, bytes, options, known, locale)), contentHash };
};

const read = async (task: DataFileTask): Promise<void> => {
  const { path, known } = task;
  const cacheKey = await cacheKeyForFilePath(path);
  if (!cacheKey) throw new Error(`There is no file ${path}.`);
  const checkUnchanged = async () => {
    if (cacheKey !== (await cacheKeyForFilePath(path)))
      throw new Error(`Another program is writing ${path}.`);
  };
  const content = await readContent(task).catch(async (error) => {
    await checkUnchanged();
    throw error;
  });
  await checkUnchanged();
  const { columnTitles, titlesInAllLetters, unitsLine } = task.options;
  const options = { ...content.config, columnTitles, titlesInAllLetters, unitsLine };
  const { header, titles, wholeTitles, units, records } = tableOf(content.records, options, known);
  rows = packRecords(records);
  const dayPlaces = dayPlacesOf(header, content);
  const found = { columnTitles: titles, wholeTitles, titlesInAllLetters, unitsLine: units };
  const { contentHash } = content;
  say({ header, config: { ...content.config, ...found, dayPlaces, cacheKey, contentHash } });
};

let rows: Iterator<PackedRecords, void> | undefined;

/** The page asks for one part after the other: many at once would keep it from drawing. */
const sayNext = (): void => {
  const { value } = rows!.next();
  if (value) say(value, [value.lengths.buffer]);
  else say({ end: true });
};

addEventListener('message', ({ data }: MessageEvent<DataFileTask | 'next'>) => {
  if (data === 'next') return sayNext();
  read(data).catch((error: Error) =>
    say(error instanceof UnreadableFile ? { unreadable: error.reason } : { failure: error.message }),
  );
});
