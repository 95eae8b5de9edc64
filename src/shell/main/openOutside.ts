import { existsSync } from 'node:fs';
import { openExternal, showInFolder } from '../../desktop/main/openExternal';
import { isProgramFile } from '../../lib/programFiles';

/** Opens an existing file with its program; a program is only shown in its folder. */
export const openFile = async (path: string): Promise<boolean> => {
  if (!existsSync(path)) return false;
  return isProgramFile(path) ? showInFolder(path) : openExternal(path);
};

/** Opens web and mail addresses, pages of the guide and existing files, nothing else. */
export const openLink = async (link: string): Promise<boolean> =>
  /^(https?|mailto|guide):/i.test(link) ? openExternal(link) : openFile(link);
