/*
 * Lists the folders that hold fonts on each system and tells font files by their endings.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where this computer's fonts are installed, for all users and for this one. */
export const fontFolders = (): string[] => {
  const home = homedir();
  if (process.platform === 'win32')
    return [
      join(process.env.WINDIR ?? 'C:\\Windows', 'Fonts'),
      join(process.env.LOCALAPPDATA ?? join(home, 'AppData', 'Local'), 'Microsoft', 'Windows', 'Fonts'),
    ];
  if (process.platform === 'darwin')
    return ['/System/Library/Fonts', '/Library/Fonts', join(home, 'Library', 'Fonts')];
  // An XDG_DATA_HOME that is set but empty counts as missing, because of the || operator.
  return [
    '/usr/share/fonts',
    '/usr/local/share/fonts',
    join(home, '.fonts'),
    join(process.env.XDG_DATA_HOME || join(home, '.local', 'share'), 'fonts'),
  ];
};

/**
 * Takes Arial.TTF in capitals too, but not Arial.woff2.
 */
const FONT = /\.(ttf|otf|ttc|otc)$/i;

export const isFontFile = (path: string): boolean => FONT.test(path);
