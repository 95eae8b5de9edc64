import { randomUUID } from 'node:crypto';
import { realpath, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileFailure } from '../../desktop/main/fileFailure';
import { folders } from '../../desktop/main/folders';
import { NoAnswer, reach } from '../../desktop/main/reach';
import { SerialQueue } from '../../lib/serialQueue';
import { valueHash } from '../../lib/valueHash';
import { handle } from '../../messages/main/registry';
import { taken } from './beginnings';
import { type MainContext, showErrorBox } from './mainContext';
import {
  changeNumbersFile,
  type ReachedNumber,
  type ReachedNumbers,
  reachedAfter,
  readNumbersFile,
} from './numbersFile';
import { whileFolderAnswers } from './sharedFile';

/** Lies beside the designs, for all computers that print them. */
export const SHARED_NUMBERS = '.tavrel-serial-numbers';

/**
 * Gives prints their serial numbers. What was printed can't be taken back, but a design's file learns of it only when the
 * design is saved. So it is kept beside the design, before it prints, and for copies and moved designs on this computer.
 */
export const registerPrintedNumbers = (context: MainContext): void => {
  const own = new OwnNumbers(join(folders().userData, 'Printed Numbers'));
  const begun = own
    .begin()
    .catch((error: Error) => void showErrorBox(context, 'Serial Numbers', error.message));

  handle('takeNumbers', ({ design, savedAs = null, wanted }, sender) =>
    inFolder(design, async (path, target) => {
      await begun;
      const known = own.reached;
      const file = { ...(await foundFile(target)), savedAs };
      const decide = (shared: ReachedNumbers, now = BigInt(Date.now())) =>
        taken(wanted, file, { shared, own: known }, now);
      const isOnlyAsked = wanted.every(
        ({ steps, given, typed, returnsTo }) =>
          steps === 0 && given.length === 0 && typed === null && returnsTo === undefined,
      );
      if (isOnlyAsked) return decide(path ? await readNumbersFile(path) : new Map()).answer;
      if (path && !(await canWriteBeside(path))) {
        const decided = decide(await readNumbersFile(path));
        if (!known.has(toldOf(path))) {
          const note = `${dirname(path)} can only be read from here. The serial numbers of its designs count on this computer alone.`;
          (await context.windowManager.windowOf(sender))?.send('note', note);
        }
        await own.keep([...decided.own, { series: toldOf(path), next: 1n }]);
        return decided.answer;
      }
      const decided = path
        ? await changeNumbersFile(path, (shared, now) => {
            const decided = decide(shared, now);
            return { numbers: decided.shared, answer: decided };
          })
        : decide(new Map());
      await own.keep(decided.own);
      return decided.answer;
    }),
  );

  handle('returnNumbers', ({ design, returned }) =>
    inFolder(design, async (folderPath) => {
      const path = folderPath && (await canWriteBeside(folderPath)) ? folderPath : null;
      const numbers = returned.map(({ series, next, from }) => ({
        series,
        next: BigInt(next),
        from: BigInt(from),
      }));
      const reached = path
        ? await changeNumbersFile(path, (shared) => {
            const possible = numbers.filter(({ series, from }) => shared.get(series) === from);
            return { numbers: possible, answer: new Map([...shared, ...pairs(possible)]) };
          })
        : new Map(pairs(numbers));
      await own.keep(numbers.filter(({ series, next }) => reached.get(series) === next));
      return numbers.map(({ series, from }) => String(reached.get(series) ?? from));
    }),
  );
};

const pairs = (numbers: readonly ReachedNumber[]) =>
  numbers.map(({ series, next }): [string, bigint] => [series, next]);

/** There is none yet when a design is saved for the first time. */
const foundFile = async (path: string | null) => {
  const found = path && (await stat(path, { bigint: true }).catch(() => null));
  if (!found) return { path, id: null, madeAt: BigInt(Date.now()) };
  // The disk gives the number of a removed file to another one.
  return { path, id: `${found.ino} ${found.mtimeMs}`, madeAt: found.birthtimeMs };
};

const toldOf = (path: string): string => `told ${valueHash(path)}`;

const writable = new Set<string>();

/** Windows gives the same answer for a name that is just being removed: hence one that nobody else has. */
const canWriteBeside = async (path: string): Promise<boolean> => {
  if (writable.has(path)) return true;
  const probe = `${path}.${randomUUID()}`;
  try {
    await writeFile(probe, '', { flag: 'wx' });
    await rm(probe);
    writable.add(path);
    return true;
  } catch (error) {
    if (/^(?:EACCES|EPERM|EROFS)$/.test((error as NodeJS.ErrnoException).code ?? '')) return false;
    throw error;
  }
};

const turns = new Map<string, SerialQueue>();

/** Runs the work on the folder's file, or fails with what the user must know. A folder that hangs is asked once at a time. */
const inFolder = async <T>(
  design: string,
  work: (path: string | null, target: string | null) => Promise<T>,
): Promise<T> => {
  if (!design) return work(null, null);
  const folder = dirname(design);
  const queue = turns.get(folder) ?? new SerialQueue();
  turns.set(folder, queue);
  const path = join(folder, SHARED_NUMBERS);
  let isGivenUp = false;
  const inTurn = () =>
    queue.add(async () => {
      if (isGivenUp) throw new Error('Nobody waits any more');
      // Links to one design lead to one file.
      const target = await reach(design, () => realpath(design)).catch((error: Error) => {
        if (error instanceof NoAnswer) throw error;
        return design;
      });
      return work(join(dirname(target), SHARED_NUMBERS), target);
    });
  const loss = 'The serial numbers of this design can not be kept, and could print twice.';
  return whileFolderAnswers(path, inTurn, loss).finally(() => {
    isGivenUp = true;
  });
};

/** What this computer has printed, also of designs that lie elsewhere by now or were never saved. */
class OwnNumbers {
  reached: ReachedNumbers = new Map();

  constructor(private readonly path: string) {}

  /** Fails with what was wrong with the file. */
  async begin(): Promise<void> {
    try {
      this.reached = await changeNumbersFile(this.path, (reached) => ({ numbers: [], answer: reached }));
    } catch (error) {
      this.reached = await readNumbersFile(this.path).catch(() => new Map());
      throw fileFailure(error as Error, this.path);
    }
  }

  async keep(numbers: readonly ReachedNumber[]): Promise<void> {
    const reached = new Map(this.reached);
    for (const one of numbers) reached.set(one.series, reachedAfter(reached.get(one.series), one));
    this.reached = reached;
    try {
      await changeNumbersFile(this.path, () => ({ numbers, answer: undefined }));
    } catch (error) {
      // They are kept beside the design, and here until the program ends.
      console.error(`OwnNumbers: ${(error as Error).message}`);
    }
  }
}
