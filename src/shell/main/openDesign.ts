import { showInFolder } from '../../desktop/main/openExternal';
import { baseName, folderOf } from '../../lib/paths';
import { isTemplate } from '../../model/designName';
import { type MainContext, showErrorBox } from './mainContext';
import { readingFault, realFile } from './readingFault';
import type { NewWindow } from './windowManager';
import { designPlace } from './windowPlaces';

interface OpenOptions extends Pick<NewWindow, 'activeBehavior' | 'isForRequest' | 'onShow'> {
  /** False opens the file as an untitled copy. Templates always open so. */
  readonly userFile?: boolean;
  /** What the copy names from its folder lies there. Null: it names all of it whole. */
  readonly folder?: string | null;
  /** The file itself, where it was just found and can be read. */
  readonly file?: string;
}

/** Opens the design in its window; answers false after the user has read why that can't be done. */
export const tryOpenDesignAtPath = async (
  context: MainContext,
  path: string,
  { userFile = true, folder = folderOf(path), file, ...window }: OpenOptions = {},
): Promise<boolean> => {
  if (!file && !(await checkReadable(context, path))) return false;
  const isOwn = userFile && !isTemplate(path);
  context.windowManager.newWindow({
    name: path,
    file: file ?? (await realFile(path)),
    title: isOwn ? baseName(path) : undefined,
    place: async () => {
      const place = await designPlace(context.settings, path);
      // A copy would cover its original.
      return place && !userFile ? { width: place.width, height: place.height } : place;
    },
    onNew: (opened) =>
      isOwn ? opened.send('openDesign', path) : opened.send('openTemporaryDesign', { path, folder }),
    ...window,
  });
  return true;
};

/** Whether the file holds anything that can be read; if not, the user is told why. */
export const checkReadable = async (context: MainContext, path: string): Promise<boolean> => {
  const fault = await readingFault(path);
  if (!fault) return true;
  await showErrorBox(context, fault.title, fault.text);
  if (fault.kind === 'refused') await showInFolder(path);
  return false;
};
