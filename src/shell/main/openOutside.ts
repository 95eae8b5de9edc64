import { existsSync } from 'node:fs';
import { openExternal, showInFolder } from '../../desktop/main/openExternal';
import { extensionOf } from '../../lib/paths';

/** Files that the system would run instead of showing. Designs and data from others can name any file. */
const programs = new Set(
  [
    'exe com bat cmd msi msp scr pif cpl msc lnk url reg hta application appref-ms gadget inf ps1 psm1 vb vbs vbe',
    'js jse ws wsf wsc wsh jar py pyw pl rb php sh bash zsh ksh csh fish run appimage desktop',
    'app command tool workflow action scpt scptd applescript pkg mpkg dmg deb rpm',
  ].flatMap((line) => line.split(' ')),
);

const isProgram = (path: string): boolean => programs.has(extensionOf(path).slice(1).toLowerCase());

/** Opens an existing file with its program; a program is only shown in its folder. */
export const openFile = async (path: string): Promise<boolean> => {
  if (!existsSync(path)) return false;
  return isProgram(path) ? showInFolder(path) : openExternal(path);
};

/** Opens web and mail addresses and existing files, nothing else. */
export const openLink = async (link: string): Promise<boolean> =>
  /^(https?|mailto):/i.test(link) ? openExternal(link) : openFile(link);
