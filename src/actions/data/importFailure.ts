import { UnreadableFile } from '../../import/readers/files';

export interface ImportFailure {
  readonly title: string;
  readonly text: string;
}

/** The file could not be downloaded again, for a reason that people can read. */
export class DownloadFailure extends Error {}

/** The file was read, and holds no rows. */
export class NoRows extends Error {
  constructor() {
    super('ERROR_NO_DATA');
  }
}

/** The file is there, or was, and its disk doesn't give it. It may do so a moment later. */
export class FileOutOfReach extends Error {}

/** Nobody knows whether the rows still are what stands in their file. */
export class RowsOutdated extends Error {
  constructor(reason: string, readAt: number) {
    const time = new Date(readAt).toLocaleString([], { dateStyle: 'short', timeStyle: 'short' });
    super(`${reason} ${readAt > 0 ? `The rows are those of ${time}.` : 'The rows are older ones.'}`);
  }
}

/** What people read when an import fails; null for what only the log needs to know. */
export const importFailure = (error: Error): ImportFailure | null => {
  if (error instanceof DownloadFailure || error instanceof RowsOutdated)
    return { title: 'Import Error', text: error.message };
  if (error instanceof NoRows) return { title: 'No Data', text: 'Oops, there are no rows to load.' };
  if (error instanceof UnreadableFile)
    return { title: 'Import Error', text: `Unable to read the file. ${error.reason}` };
  return null;
};
