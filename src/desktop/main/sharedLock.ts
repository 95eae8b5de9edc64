import { randomUUID } from 'node:crypto';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { wait } from '../../lib/promises';
import { isAlive } from './processes';
import { thisComputer } from './replaceFile';

// Several computers write into one folder. A file that only one of them can create says whose turn it is.

/** How long a program on another computer may keep its turn: it takes a few milliseconds, unless it was killed. */
const LOST_MS = 3000;
const LOOK_MS = 15;

/** Those of this program. */
const turns = new Set<string>();

/**
 * Runs the work while no other program does so under this lock. Who hangs loses the turn and takes another one, so the
 * work may run again, and must never take back what others have written meanwhile.
 */
export const whileLocked = async <T>(lock: string, work: () => Promise<T>): Promise<T> => {
  for (;;) {
    const turn = `${thisComputer} ${process.pid} ${randomUUID()}`;
    turns.add(turn);
    try {
      await takeTurn(lock, turn);
      const result = await work();
      // Whoever took the turn away has read what the work wrote only if that happened after this look.
      if ((await holderOf(lock)) === turn) return result;
    } finally {
      try {
        if ((await holderOf(lock)) === turn) await rm(lock, { force: true });
      } finally {
        // The folder may have gone meanwhile, and come back with the lock in it.
        turns.delete(turn);
      }
    }
  }
};

const takeTurn = async (lock: string, turn: string): Promise<void> => {
  let seen: string | null = null;
  let since = 0;
  while (!(await create(lock, turn))) {
    const holder = await holderOf(lock);
    if (holder !== seen) since = performance.now();
    seen = holder;
    const isLost = hasEnded(holder) ?? performance.now() - since > LOST_MS;
    // Who has ended since the first look has left the lock to the next one.
    if (isLost && (await holderOf(lock)) === holder) await rm(lock, { force: true });
    else await wait(LOOK_MS * (0.5 + Math.random()));
  }
};

const create = async (lock: string, turn: string): Promise<boolean> => {
  try {
    await writeFile(lock, turn, { flag: 'wx' });
    return true;
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // Windows refuses a name for a moment after its file was removed.
    if (code === 'EEXIST' || (code === 'EPERM' && process.platform === 'win32')) return false;
    throw error;
  }
};

/** Empty for one that has only just begun to write its name. */
const holderOf = async (lock: string): Promise<string> => {
  try {
    return await readFile(lock, 'utf8');
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT' || code === 'EACCES' || code === 'EPERM' || code === 'EBUSY') return '';
    throw error;
  }
};

/** Null for another program that may still have its turn: nobody knows it from here. */
const hasEnded = (holder: string): boolean | null => {
  const [computer, pid] = holder.split(' ');
  if (computer !== thisComputer) return null;
  if (Number(pid) === process.pid) return !turns.has(holder);
  return isAlive(Number(pid)) ? null : true;
};
