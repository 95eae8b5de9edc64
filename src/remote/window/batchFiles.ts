import { hasRested, look, type Sight } from './writtenFile';

export interface FileInFolder {
  readonly name: string;
  readonly kind: 'file' | 'folder';
  readonly size: number;
  readonly mtimeMs: number;
}

/** Finds the files that are put into a folder, the oldest first, each when it has been written whole. */
export class BatchFiles {
  /** What lay there from the beginning belongs to the user, who may go on working on it. */
  private own: Map<string, string> | null = null;
  /** The files that were taken. One that is written again is new once more. */
  private readonly taken = new Map<string, string>();
  private sights: ReadonlyMap<string, Sight> = new Map();

  /** The names of new files. */
  takeNew(entries: readonly FileInFolder[], now: number): string[] {
    const files = entries.filter(({ name, kind, size }) => kind === 'file' && size > 0 && !isTemporary(name));
    const before = this.sights;
    this.sights = new Map(files.map((file) => [file.name, look(before.get(file.name), keyOf(file), now)]));
    this.own ??= new Map(files.map((file) => [file.name, keyOf(file)]));
    const waiting = files.filter(
      (file) => !this.isOwn(file, before) && this.taken.get(file.name) !== keyOf(file),
    );
    // Later files wait for an earlier one, so that the labels come in order.
    waiting.sort(byAge);
    const unfinished = waiting.findIndex(({ name }) => !hasRested(this.sights.get(name)!, now));
    const found = unfinished < 0 ? waiting : waiting.slice(0, unfinished);
    for (const file of found) this.taken.set(file.name, keyOf(file));
    return found.map(({ name }) => name);
  }

  /** The folder may have been gone for a while, as those of other computers are: what comes back is nothing new. */
  private isOwn(file: FileInFolder, before: ReadonlyMap<string, Sight>): boolean {
    const known = this.own!.get(file.name);
    if (known === undefined) return false;
    const isSame = before.has(file.name) || known === keyOf(file);
    if (isSame) this.own!.set(file.name, keyOf(file));
    else this.own!.delete(file.name);
    return isSame;
  }
}

const keyOf = ({ mtimeMs, size }: FileInFolder): string => `${mtimeMs} ${size}`;

/** Programs write beside a file first, or leave a mark while they have it open. */
const isTemporary = (name: string): boolean => /^(\.|~\$)|\.(tmp|part|crdownload)$/i.test(name);

const collator = new Intl.Collator(undefined, { numeric: true });

const byAge = (a: FileInFolder, b: FileInFolder): number =>
  a.mtimeMs - b.mtimeMs || collator.compare(a.name, b.name);
