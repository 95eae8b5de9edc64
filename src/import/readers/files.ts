import type { Values } from '../../lib/values';
import { decodeText } from './text';

/** Begins the message of a failure after which the user should choose another file. */
export const ERROR_SHOW_IMPORT_FILE_DIALOG = 'ERROR_SHOW_IMPORT_FILE_DIALOG';
export const ERROR_NO_DATA = 'ERROR_NO_DATA';

/** What reading needs of the computer. Its failures are in words for the user. */
export interface Disk {
  readonly read: (path: string) => Promise<Uint8Array>;
}

export interface ReadText {
  readonly csvString: string;
  /** For a workbook: what to keep with the source in place of the options. */
  readonly config?: Values;
}

/** Reads a data file of any kind as CSV text. */
export const getCSVFromFile = async (path: string, options: Values, disk: Disk): Promise<ReadText> => {
  if (!path) {
    console.warn('getCSVFromFile filename null');
    throw new Error(`${ERROR_SHOW_IMPORT_FILE_DIALOG} filename is empty`);
  }
  const bytes = await disk.read(path).catch(({ message }: Error) => {
    const { dialogOnFailure = true } = options;
    console.log('importFile dialogOnFailure:', dialogOnFailure, 'error', message);
    throw new Error(dialogOnFailure ? `${ERROR_SHOW_IMPORT_FILE_DIALOG} Error:${message}` : message);
  });
  return { csvString: decodeText(bytes) };
};
