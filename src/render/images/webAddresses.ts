import { stat } from '../../desktop/window/files';
import { request } from '../../messages/window/messages';

// The web address of a picture holds values of the label, and a stranger's design can name any file of this computer
// for its rows. They leave it only for designs whose file the user knows.

let dataFile: string | null = null;
let answer: Promise<boolean> | null = null;

/** The window's rows are those of this file now; null for a source that the user has set up. */
export const rowsCameFrom = (path: string | null, isAutomatic: boolean): void => {
  if (isAutomatic && path === dataFile) return;
  dataFile = path;
  answer = null;
};

/**
 * Asks the user once about rows from a file that was never chosen. Fails when their values must stay here. `file`: where the
 * rows are from, if not the window's.
 */
export const allowWebAddresses = async (file?: string): Promise<void> => {
  if (file !== undefined) {
    if (!(await request('allowOutput', { data: file }))) throw notSent(file);
    return;
  }
  // Where it names a file of another computer, the design brought the rows itself.
  if (dataFile === null || !(await stat(dataFile))) return;
  answer ??= request('allowOutput', { data: dataFile });
  const isAllowed = await answer.catch((error: Error) => {
    // Another program can't answer. The user may do so later.
    answer = null;
    throw error;
  });
  if (!isAllowed) throw notSent(dataFile);
};

const notSent = (file: string): Error => new Error(`Values of ${file} are not sent to web addresses.`);
