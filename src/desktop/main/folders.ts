import { chmodSync, existsSync, lstatSync, mkdirSync, mkdtempSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Folders } from '../types';

/** TAVREL_DATA moves all of them into one folder. */
const applicationFolders = (): Pick<Folders, 'userData' | 'logs' | 'temp'> => {
  const own = process.env.TAVREL_DATA;
  if (own) return { userData: own, logs: join(own, 'logs'), temp: join(own, 'tavrel-temp') };

  const temp = temporaryFolder();
  const home = homedir();
  if (process.platform === 'win32') {
    const userData = join(process.env.APPDATA ?? join(home, 'AppData', 'Roaming'), 'Tavrel');
    return { userData, logs: join(userData, 'logs'), temp };
  }
  if (process.platform === 'darwin') {
    return {
      userData: join(home, 'Library', 'Application Support', 'Tavrel'),
      logs: join(home, 'Library', 'Logs', 'Tavrel'),
      temp,
    };
  }
  const userData = join(process.env.XDG_CONFIG_HOME || join(home, '.config'), 'Tavrel');
  return { userData, logs: join(userData, 'logs'), temp };
};

/** All users of a computer may share the system's folder for temporary files: each has one of his own there. */
export const temporaryFolder = (): string => {
  const user = process.getuid?.();
  if (user === undefined) return join(tmpdir(), 'tavrel-temp');
  const folder = join(tmpdir(), `tavrel-temp-${user}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // Somebody else may have taken the name, to read what lands there or to have another folder closed.
  const found = lstatSync(folder);
  if (!found.isDirectory() || found.uid !== user) return mkdtempSync(`${folder}-`);
  closeToOthers(folder);
  return folder;
};

/** Makes a folder that only its owner can look into. */
export const closeToOthers = (folder: string): void => {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (folder === process.env.TAVREL_DATA || process.platform === 'win32') return;
  try {
    chmodSync(folder, 0o700);
  } catch (error) {
    console.warn(`folders: ${(error as Error).message}`);
  }
};

let known: Folders | undefined;

/** The folders, created when missing: systems clear away temporary ones while the program runs. */
export const folders = (): Folders => {
  if (known && existsSync(known.temp)) return known;
  const own = applicationFolders();
  for (const folder of Object.values(own)) closeToOthers(folder);
  known = { ...own, documents: join(homedir(), 'Documents'), home: homedir() };
  return known;
};
