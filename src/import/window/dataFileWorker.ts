import { readBytes, stat } from '../../desktop/window/files';
import type { Values } from '../../lib/values';
import { getCSVFromFile } from '../readers/files';
import { type PackedRecords, packRecords } from '../readers/packed';
import { parseCSVString } from '../readers/rows';

// Reads one data file beside the page, and then ends with all the memory that this took.

export interface DataFileTask {
  readonly path: string;
  readonly options: Values;
}

export type DataFileMessage =
  | { readonly header: readonly string[]; readonly config: Values }
  | PackedRecords
  | { readonly end: true }
  | { readonly failure: string };

const say = (message: DataFileMessage, transfer: Transferable[] = []) => postMessage(message, { transfer });

/** The file's time and size tell later whether it has changed. */
const cacheKeyForFilePath = async (path: string): Promise<string> => {
  const found = await stat(path);
  if (!found) throw new Error(`There is no file ${path}.`);
  return JSON.stringify({ path, mtimeMs: String(found.mtimeMs), size: String(found.size) });
};

addEventListener('message', async ({ data: { path, options } }: MessageEvent<DataFileTask>) => {
  let cacheKey = '';
  const read = async (): Promise<Uint8Array> => {
    cacheKey = await cacheKeyForFilePath(path);
    const bytes = await readBytes(path);
    if (cacheKey !== (await cacheKeyForFilePath(path)))
      throw new Error(`Another program is writing ${path}.`);
    return bytes;
  };
  try {
    const { csvString, config = options } = await getCSVFromFile(path, options, { read });
    const { header, records } = parseCSVString(csvString, config);
    say({ header, config: { ...config, cacheKey } });
    for (const packed of packRecords(records)) say(packed, [packed.lengths.buffer]);
    say({ end: true });
  } catch (error) {
    say({ failure: (error as Error).message });
  }
});
