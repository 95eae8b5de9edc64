import { ERROR_NO_DATA, ERROR_SHOW_IMPORT_FILE_DIALOG } from '../../import/readers/files';
import { showErrorBox } from '../window/windowDialogs';

export interface ImportFailure {
  readonly title: string;
  readonly text: string;
}

/** The file could not be downloaded again, for a reason that people can read. */
export class DownloadFailure extends Error {}

/** What people read when an import fails; null for what only the log needs to know. */
export const importFailure = (error: Error): ImportFailure | null => {
  const { message } = error;
  if (error instanceof DownloadFailure) return { title: 'Import Error', text: message };
  if (message === ERROR_NO_DATA) return { title: 'No Data', text: 'Oops, there are no rows to load.' };
  if (!message.startsWith(ERROR_SHOW_IMPORT_FILE_DIALOG)) return null;
  const cause = message.slice(ERROR_SHOW_IMPORT_FILE_DIALOG.length);
  return { title: 'Import Error', text: `Unable to read the file. ${cause}` };
};

let isTelling = false;

/** For imports that nobody waits for. The next ones go on, and add no second box to one that is still open. */
export const tellFailureAside = async (cause: Error): Promise<void> => {
  const failure = importFailure(cause);
  if (!failure || isTelling) return;
  isTelling = true;
  try {
    await showErrorBox(failure.title, failure.text);
  } catch (error) {
    console.error('tellFailureAside:', error);
  }
  isTelling = false;
};
