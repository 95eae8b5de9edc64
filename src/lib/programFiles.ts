import { baseName } from './paths';

const extensions = new Set(
  [
    'exe com bat cmd msi msp scr pif cpl msc lnk url reg hta application appref-ms gadget inf ps1 psm1 vb vbs vbe',
    'js jse ws wsf wsc wsh jar py pyw pl rb php sh bash zsh ksh csh fish run appimage desktop',
    'app command tool workflow action scpt scptd applescript pkg mpkg dmg deb rpm',
  ].flatMap((line) => line.split(' ')),
);

/**
 * Whether the system would run the file instead of showing it. Designs and data from others can name any file.
 * Windows ignores blanks and points at a name's end, and takes what follows a colon for a part of the file.
 */
export const isProgramFile = (path: string): boolean => {
  const name = baseName(path)
    .replace(/:.*$/, '')
    .replace(/[. ]+$/, '');
  // A name that is nothing but an extension counts too: Windows runs ".cmd".
  const [, extension] = /\.([^.]+)$/.exec(name) ?? [];
  return extension !== undefined && extensions.has(extension.toLowerCase());
};
