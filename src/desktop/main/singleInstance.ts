import { createHash } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createConnection, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { wait } from '../../lib/promises';
import { temporaryFolder } from './folders';
import { beginOf, isAlive } from './processes';

/** What a start of the program was given. */
export interface Start {
  readonly cwd: string;
  readonly argv: readonly string[];
}

/** How long a start waits for a program that runs and doesn't answer. */
const PATIENCE_MS = 20_000;
/** A start that was killed while it took a lock away is long gone by then. */
const REMOVAL_MS = 5000;

/** Makes this start the one that runs, or hands its arguments to the one that does and gives null. */
export const singleInstance = async (
  dataDir: string,
  onArgs: (start: Start) => void,
): Promise<Server | null> => {
  const address = addressFor(dataDir);
  const lock = lockOf(dataDir);
  const end = Date.now() + PATIENCE_MS;
  do {
    if (await handOver(address, end)) return null;
    const isOwner = process.platform === 'win32' || takeLock(lock);
    const server = isOwner && (await listen(address, onArgs));
    if (server) return server;
    await wait(20 + Math.random() * 30);
  } while (Date.now() < end);
  throw new Error('it runs already and does not answer. End it, or start the computer again.');
};

const lockOf = (dataDir: string): string => join(dataDir, 'instance.lock');

/** Whether a program has the folder. On Windows only a start can tell. */
export const isRunning = (dataDir: string): boolean => isHeld(lockOf(dataDir));

const addressFor = (dataDir: string): string => {
  const hash = createHash('sha256').update(dataDir).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\tavrel-${hash}`;
  const socket = join(dataDir, 'instance.sock');
  // The system cuts longer names off.
  return Buffer.byteLength(socket) < 100 ? socket : join(temporaryFolder(), `${hash}.sock`);
};

/** Answers whether a running program took the arguments over. One that is busy is told them once. */
const handOver = (address: string, end: number): Promise<boolean> =>
  new Promise((resolve) => {
    const socket = createConnection(address);
    socket.setTimeout(Math.max(1, end - Date.now()), () => socket.destroy());
    socket.on('error', () => resolve(false));
    socket.on('close', () => resolve(false));
    socket.on('data', () => {
      resolve(true);
      socket.destroy();
    });
    const start: Start = { cwd: process.cwd(), argv: process.argv.slice(2) };
    socket.write(`${JSON.stringify(start)}\n`);
  });

/** Only one start can link its own number to the lock's name. */
const takeLock = (lock: string): boolean => {
  const own = `${lock}.${process.pid}`;
  writeFileSync(own, `${process.pid} ${beginOf(process.pid)}`);
  try {
    linkSync(own, lock);
    process.once('exit', () => isHeldBy(lock, process.pid) && rmSync(lock, { force: true }));
    return true;
  } catch {
    if (!isHeld(lock)) removeLock(lock);
    return false;
  } finally {
    rmSync(own, { force: true });
  }
};

const isHeldBy = (lock: string, pid: number): boolean => Number.parseInt(read(lock) ?? '', 10) === pid;

const isHeld = (lock: string): boolean => runs(read(lock) ?? '');

/** Whether the program that took a lock still runs. Another one may have got its number since. */
const runs = (owner: string): boolean => {
  const [pid = '', ...begin] = owner.split(' ');
  return isAlive(Number(pid)) && beginOf(Number(pid)) === begin.join(' ');
};

/** Takes a dead owner's lock away. Only one start at a time may do so: it could be a new owner's by then. */
const removeLock = (lock: string): void => {
  const removal = `${lock}.removal`;
  try {
    mkdirSync(removal);
  } catch {
    const begun = statSync(removal, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
    if (Date.now() - begun > REMOVAL_MS) rmSync(removal, { recursive: true, force: true });
    return;
  }
  const owner = read(lock);
  // Where none is, a new owner's may be in a moment.
  if (owner !== null && !runs(owner)) rmSync(lock, { force: true });
  rmSync(removal, { recursive: true, force: true });
};

const read = (path: string): string | null => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return null;
  }
};

const listen = (address: string, onArgs: (start: Start) => void): Promise<Server | null> =>
  new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('error', () => {});
      socket.on('data', (part) => {
        text += part;
        if (!text.endsWith('\n')) return;
        socket.end('ok');
        onArgs(JSON.parse(text));
      });
    });
    if (process.platform !== 'win32') rmSync(address, { force: true });
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(null) : reject(error),
    );
    server.listen(address, () => resolve(server));
  });
