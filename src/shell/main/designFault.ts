import { readFile } from 'node:fs/promises';
import { appSavedRecordFromJSON, DesignTooLarge } from '../../model/designFile';
import { type FileFault, fileFault } from './readingFault';

/** Why no window could show the design; null when one can. */
export const designFault = async (path: string): Promise<FileFault | null> => {
  try {
    appSavedRecordFromJSON(await readFile(path, 'utf8'));
    return null;
  } catch (error) {
    return fileFault(path, error instanceof DesignTooLarge ? error.message : 'File Could Not Be Opened');
  }
};
