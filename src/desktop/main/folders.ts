import { mkdirSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Folders } from '../types';

/** TAVREL_DATA moves all of them into one folder. */
const applicationFolders = (): Pick<Folders, 'userData' | 'logs' | 'temp'> => {
  const own = process.env.TAVREL_DATA;
  if (own) return { userData: own, logs: join(own, 'logs'), temp: join(own, 'tavrel-temp') };

  const temp = join(tmpdir(), 'tavrel-temp');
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

let known: Folders | undefined;

/** The folders, created when missing. */
export const folders = (): Folders => {
  if (known) return known;
  const own = applicationFolders();
  for (const folder of Object.values(own)) mkdirSync(folder, { recursive: true });
  known = { ...own, documents: join(homedir(), 'Documents'), home: homedir() };
  return known;
};
