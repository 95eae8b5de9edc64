import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { wait } from '../../lib/promises';

/** A page of the guide that lies beside the built program, such as "guide:texts". */
const GUIDE_PAGE = /^guide:([\w-]+)$/;

/** Opens a web or mail address, a file or a folder with the system's program for it; answers whether it did. */
export const openExternal = async (address: string): Promise<boolean> => {
  const page = GUIDE_PAGE.exec(address)?.[1];
  const urlOrPath = page ? join(import.meta.dirname, `../guide/${page}.html`) : address;
  if (!/^(https?|mailto):/i.test(urlOrPath) && !existsSync(urlOrPath)) return false;
  if (process.platform === 'win32') return run('rundll32.exe', ['url.dll,FileProtocolHandler', urlOrPath]);
  return run(process.platform === 'darwin' ? 'open' : 'xdg-open', [urlOrPath]);
};

/** Opens the file's folder, with the file selected where the system can do that. */
export const showInFolder = async (path: string): Promise<boolean> => {
  if (process.platform === 'darwin') return run('open', ['-R', path]);
  // The file manager reads its arguments as they are written: quoted as a whole, they lead it to another folder. It
  // ends with code 1 although it has shown the file.
  if (process.platform === 'win32')
    return run('explorer.exe', [`/select,"${resolve(path).replaceAll('"', '')}"`], {
      success: [0, 1],
      windowsVerbatimArguments: true,
    });
  return openExternal(dirname(path));
};

/** The argument list goes to the program as it is: no shell reads it. */
const run = async (
  command: string,
  args: readonly string[],
  { success = [0], windowsVerbatimArguments = false } = {},
): Promise<boolean> => {
  const child = spawn(command, args, { stdio: 'ignore', detached: true, windowsVerbatimArguments });
  child.unref();
  const ended = new Promise<boolean>((resolve) => {
    child.once('error', () => resolve(false));
    child.once('exit', (code) => resolve(success.includes(code ?? -1)));
  });
  // Some systems keep the opener running for as long as the program that shows the file.
  return Promise.race([ended, wait(3000).then(() => true)]);
};
