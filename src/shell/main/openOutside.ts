import { access } from 'node:fs/promises';
import { openExternal, showInFolder } from '../../desktop/main/openExternal';
import { reach } from '../../desktop/main/reach';
import { isProgramFile } from '../../lib/programFiles';

/** Opens an existing file with its program; a program is only shown in its folder. */
export const openFile = async (path: string): Promise<boolean> => {
  const isThere = await reach(path, () => access(path)).then(
    () => true,
    () => false,
  );
  if (!isThere) return false;
  return isProgramFile(path) ? showInFolder(path) : openExternal(path);
};

/** Opens web and mail addresses, pages of the guide and existing files, nothing else. */
export const openLink = async (link: string): Promise<boolean> =>
  /^(https?|mailto|guide):/i.test(link) ? openExternal(link) : openFile(link);
