import { createHash } from 'node:crypto';
import { linkSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createConnection, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { wait } from '../../lib/promises';

/** What a later start was given. */
export interface HandedOver {
  readonly cwd: string;
  readonly argv: readonly string[];
}

/** How long a start waits for an owner that lives but doesn't answer: its number may belong to a stranger. */
const PATIENCE_MS = 4000;

/** Makes this start the one that runs, or hands its arguments to the one that does and gives null. */
export const singleInstance = async (
  dataDir: string,
  onArgs: (start: HandedOver) => void,
): Promise<Server | null> => {
  const address = addressFor(dataDir);
  const lock = join(dataDir, 'instance.lock');
  const begun = Date.now();
  for (;;) {
    if (await handOver(address)) return null;
    const isOwner = process.platform === 'win32' || takeLock(lock, Date.now() - begun > PATIENCE_MS);
    const server = isOwner && (await listen(address, onArgs));
    if (server) return server;
    await wait(20 + Math.random() * 30);
  }
};

const addressFor = (dataDir: string): string => {
  const hash = createHash('sha256').update(dataDir).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\tavrel-${hash}`;
  const socket = join(dataDir, 'instance.sock');
  // The system cuts longer names off.
  return Buffer.byteLength(socket) < 100 ? socket : join(tmpdir(), `tavrel-${hash}.sock`);
};

/** Answers whether a running program took the arguments over. */
const handOver = (address: string): Promise<boolean> =>
  new Promise((resolve) => {
    const socket = createConnection(address);
    socket.setTimeout(2000, () => socket.destroy());
    socket.on('error', () => resolve(false));
    socket.on('close', () => resolve(false));
    socket.on('data', () => {
      resolve(true);
      socket.destroy();
    });
    const start: HandedOver = { cwd: process.cwd(), argv: process.argv.slice(2) };
    socket.write(`${JSON.stringify(start)}\n`);
  });

/** Only one start can link its own number to the lock's name. */
const takeLock = (lock: string, impatient: boolean): boolean => {
  const own = `${lock}.${process.pid}`;
  writeFileSync(own, String(process.pid));
  try {
    linkSync(own, lock);
    process.once('exit', () => {
      if (Number(readOrEmpty(lock)) === process.pid) rmSync(lock, { force: true });
    });
    return true;
  } catch {
    const owner = Number(readOrEmpty(lock));
    if (impatient || !isAlive(owner)) removeLock(lock, own, owner);
    return false;
  } finally {
    rmSync(own, { force: true });
  }
};

/** Takes a dead owner's lock away. One that a new owner set in the meantime goes back. */
const removeLock = (lock: string, own: string, owner: number): void => {
  const aside = `${own}.old`;
  try {
    renameSync(lock, aside);
    if (Number(readOrEmpty(aside)) !== owner) linkSync(aside, lock);
  } catch {
    // Another start was quicker.
  }
  rmSync(aside, { force: true });
};

const readOrEmpty = (path: string): string => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
};

const isAlive = (pid: number): boolean => {
  if (!pid || pid === process.pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
};

const listen = (address: string, onArgs: (start: HandedOver) => void): Promise<Server | null> =>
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
