import { closeSync, fstatSync, openSync, renameSync, writeSync } from 'node:fs';
import { platform, release } from 'node:os';
import { join } from 'node:path';
import { format } from 'node:util';
import type { ConsoleLine } from '../../desktop/main/consoleText';
import type { MessageBoxOptions } from '../../desktop/types';
import { dev, getBuildNumber, getVersionPlatform, isStoreBuild, SUPPORT_EMAIL } from '../../lib/identity';
import { withoutSecrets } from './loggingSecrets';

type Level = ConsoleLine['level'];

const MAX_FILE_SIZE = 5 * 1024 * 1024;

/** One log file; the part before the last full one is kept beside it. */
export class LogFile {
  private file: number;
  private size: number;
  private lastTime = Date.now();

  constructor(private readonly path: string) {
    this.file = openSync(path, 'a');
    this.size = fstatSync(this.file).size;
  }

  /** Writes at once: a line must be there even when the program dies right after it. */
  write(level: Level, text: string, now = Date.now()): void {
    const elapsed = `    ${now - this.lastTime}`.slice(-4);
    this.lastTime = now;
    const line = `${new Date(now).toISOString()} ${level.padEnd(5)} ${elapsed} | ${text}\n`;
    try {
      if (this.size + line.length > MAX_FILE_SIZE) this.startAnew();
      this.size += writeSync(this.file, line);
    } catch {
      // A full disk must not end what the program was about to do. The console has the line.
    }
  }

  private startAnew(): void {
    renameSync(this.path, this.path.replace(/\.log$/, '.old.log'));
    const full = this.file;
    this.file = openSync(this.path, 'a');
    closeSync(full);
    this.size = 0;
  }
}

let windowsLog: LogFile | undefined;

/** Sends everything that the main process says on its console into main.log as well. */
export const setupLogger = (folder: string): void => {
  // A terminal that was closed must not end the program.
  for (const stream of [process.stdout, process.stderr])
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (!['EIO', 'EPIPE', 'ENOTCONN'].includes(error.code ?? '')) throw error;
    });
  try {
    const mainLog = new LogFile(join(folder, 'main.log'));
    windowsLog = new LogFile(join(folder, 'renderer.log'));
    for (const level of ['error', 'warn', 'info', 'debug'] as const) capture(level, mainLog);
    capture('log', mainLog);
  } catch (error) {
    console.warn(`logger using console because: ${(error as Error).message}`);
  }
};

const capture = (method: Level | 'log', log: LogFile): void => {
  const print = console[method].bind(console);
  console[method] = (...parts: unknown[]) => {
    const text = withoutSecrets(format(...parts));
    print(text);
    log.write(method === 'log' ? 'info' : method, text);
  };
};

/** What a window's page says on its console lands in renderer.log. */
export const logWindowLine = ({ level, text }: ConsoleLine): void => {
  if (!dev) windowsLog?.write(level, withoutSecrets(text));
};

/** Begins the log of this run. */
export const configureMainLog = (): void => {
  for (let line = 0; line < 3; line++) console.info('');
  const kind = isStoreBuild() ? 'App Store' : 'Direct';
  console.info(`----------- ${platform()} - ${release()} (${kind}) -----------`);
  console.info(`Starting Tavrel ${getVersionPlatform()} ${getBuildNumber()}`);
};

/** Parts of errors that no user needs to hear of. */
const harmless = [
  'has more than 20 characters',
  'Buffer.readInt16BE',
  '.exports.decodeSection',
  'write EIO',
  'write EPIPE',
  'write ENOTCONN',
];

/** Logs an error that nothing caught and shows it, unless it is harmless. The program runs on. */
export const reportUncaughtError = async (
  thrown: unknown,
  show: (box: MessageBoxOptions) => Promise<unknown>,
): Promise<void> => {
  const { message, stack } = thrown instanceof Error ? thrown : new Error(String(thrown));
  const text = JSON.stringify(`${message} ${stack}`);
  const box: MessageBoxOptions = {
    type: 'error',
    title: `Error in Tavrel Process - Please report to ${SUPPORT_EMAIL}`,
    message: `${getVersionPlatform()}-main (${getBuildNumber()}) ${text}`,
  };
  console.error(`Uncaught: ${JSON.stringify(box, null, 3)}`);
  if (harmless.some((part) => text.includes(part))) {
    console.info('Ignoring last error');
    return;
  }
  await show(box).catch((failure) => console.error('Dialog error: ', failure));
};
