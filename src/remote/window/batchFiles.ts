import { isWhole, look, type Sight } from '../../actions/data/writtenFile';
import type { FolderEntry } from '../../desktop/window/files';

/** So long may a file stay empty that its writer has only begun. Then somebody has to know of it. */
const EMPTY_MS = 10_000;

/** Finds the files that are put into a folder, the oldest first, each when it has been written whole. */
export class BatchFiles {
  private isRead = false;
  /** The user's own, who may go on working on them. */
  private readonly own = new Map<string, FolderEntry>();
  /** The files that were taken, or lay there from the beginning. One that is written again is new once more. */
  private readonly taken = new Map<string, FolderEntry>();
  private sights: ReadonlyMap<string, Sight> = new Map();

  /** `isOwn` tells of what lies there from the beginning whether it is a file of the user's, and no order. */
  constructor(private readonly isOwn = (_name: string): boolean => true) {}

  /** The file was gone before anything was done with it: it is new when it comes back. */
  giveBack(name: string): void {
    this.taken.delete(name);
  }

  /** The new files, as they were seen. */
  takeNew(entries: readonly FolderEntry[], now: number): FolderEntry[] {
    const files = entries.filter(({ name, kind }) => kind === 'file' && !isTemporary(name));
    const before = this.sights;
    const sights = new Map(files.map((file) => [file.name, look(before.get(file.name), keyOf(file), now)]));
    this.sights = sights;
    const { own, taken } = this;
    if (!this.isRead) for (const file of files) (this.isOwn(file.name) ? own : taken).set(file.name, file);
    this.isRead = true;
    const waiting = files.filter((file) => {
      const stayed = before.has(file.name);
      if (isAsBefore(own, file, stayed)) return false;
      if (file.size === 0 && now - sights.get(file.name)!.since < EMPTY_MS) return false;
      const earlier = taken.get(file.name);
      const isWrittenAgain = earlier && keyOf(earlier) !== keyOf(file);
      return isWrittenAgain || !isAsBefore(taken, file, stayed);
    });
    // Later files wait for an earlier one, so that the labels come in order.
    waiting.sort(byAge);
    const unfinished = waiting.findIndex(({ name }) => !isWhole(sights.get(name)!, now));
    const found = unfinished < 0 ? waiting : waiting.slice(0, unfinished);
    for (const file of found) taken.set(file.name, file);
    return found;
  }
}

/**
 * Whether a known file has not been put into the folder anew. The folder may have been gone for a while, as those of
 * other computers are: what comes back with it is nothing new. What is moved out and in again has another `ctimeMs`.
 */
const isAsBefore = (known: Map<string, FolderEntry>, file: FolderEntry, hasStayed: boolean): boolean => {
  const earlier = known.get(file.name);
  if (!earlier) return false;
  const isSame = hasStayed || (keyOf(earlier) === keyOf(file) && earlier.ctimeMs === file.ctimeMs);
  if (isSame) known.set(file.name, file);
  else known.delete(file.name);
  return isSame;
};

const keyOf = ({ mtimeMs, size }: FolderEntry): string => `${mtimeMs} ${size}`;

/** Programs write beside a file first, or leave a mark while they have it open. */
const isTemporary = (name: string): boolean => /^(\.|~\$)|\.(tmp|part|crdownload)$/i.test(name);

const collator = new Intl.Collator(undefined, { numeric: true });

const byAge = (a: FolderEntry, b: FolderEntry): number =>
  a.mtimeMs - b.mtimeMs || collator.compare(a.name, b.name);
