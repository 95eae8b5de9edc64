import { readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { reach } from '../../desktop/main/reach';
import { extensionOf } from '../../lib/paths';
import { PrintURLPrefix } from '../printLink';
import { readText } from '../receivedText';
import type { HandleURL } from './urlOpener';

export interface BatchFileHost {
  /** Whether the file holds anything that can be read; if not, the user has been told. */
  checkReadable(path: string): Promise<boolean>;
  showErrorBox(title: string, text: string): void;
}

/**
 * Prints the links of a batch file, one a line, up to the first that fails. Answers null for another kind of file
 * and false when the file can't be read.
 */
export const tryOpenBatchFileAtPath = async (
  handleURL: HandleURL,
  path: string,
  host: BatchFileHost,
): Promise<boolean | null> => {
  if (extensionOf(path) !== '.tqb') return null;
  if (!(await host.checkReadable(path))) return false;
  const hint = `Please check the file at ${path}.`;
  let text: string;
  try {
    text = readText(await reach(path, () => readFile(path)), 'Please save the file as UTF-8.');
  } catch (error) {
    host.showErrorBox('Batch file not printed.', `${(error as Error).message}\n\n${hint}`);
    return true;
  }
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (line === '') continue;
    if (!line.startsWith(PrintURLPrefix)) {
      host.showErrorBox(`Unsupported URI on line ${index + 1}.`, hint);
      break;
    }
    console.info(`tryOpenBatchFileAtPath: line ${index + 1}`);
    try {
      handleURL(line, { rethrow: true, folder: dirname(path) });
    } catch (error) {
      const [fault, ...details] = (error as Error).message.split('\n\n');
      const title = `Batch file stopped. Unable to process line ${index + 1}. ${fault}`;
      host.showErrorBox(title, [...details, hint].join('\n\n'));
      break;
    }
  }
  return true;
};
