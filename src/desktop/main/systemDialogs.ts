import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** From this version on, browsers leave their dialogs for files to the desktop. */
const PORTAL_VERSION = 3;

const question = [
  '--session',
  '--print-reply',
  '--reply-timeout=2000',
  '--dest=org.freedesktop.portal.Desktop',
  '/org/freedesktop/portal/desktop',
  'org.freedesktop.DBus.Properties.Get',
  'string:org.freedesktop.portal.FileChooser',
  'string:version',
];

let known: Promise<boolean> | undefined;

/**
 * Whether the browser opens the desktop's own dialog for files. On some Linux desktops it draws one itself, in which
 * a double click on a file cancels.
 */
export const hasSystemFileDialog = (): Promise<boolean> => {
  known ??= process.platform === 'linux' ? hasPortal() : Promise.resolve(true);
  return known;
};

const hasPortal = async (): Promise<boolean> => {
  try {
    const { stdout } = await promisify(execFile)('dbus-send', question);
    return Number(/uint32 (\d+)/.exec(stdout)?.[1]) >= PORTAL_VERSION;
  } catch {
    return false;
  }
};
