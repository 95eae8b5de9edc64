import { hasRested, look, type Sight } from './writtenFile';

export interface FileInFolder {
  readonly name: string;
  readonly kind: 'file' | 'folder';
  readonly size: number;
  readonly mtimeMs: number;
}

/** Finds the files that are put into a folder, the oldest first, each when it has been written whole. */
export class BatchFiles {
  /** What lay there from the beginning belongs to the user. */
  private own: ReadonlySet<string> | null = null;
  private sights: ReadonlyMap<string, Sight> = new Map();
  private taken: ReadonlySet<Sight> = new Set();

  /** The names of new files. One that is written again after it was taken is new once more. */
  takeNew(entries: readonly FileInFolder[], now: number): string[] {
    const files = entries.filter(({ name, kind, size }) => kind === 'file' && size > 0 && !isTemporary(name));
    const names = new Set(files.map(({ name }) => name));
    this.own = new Set([...(this.own ?? names)].filter((name) => names.has(name)));
    const { own, sights, taken } = this;
    const sightOf = ({ name, mtimeMs, size }: FileInFolder) =>
      look(sights.get(name), `${mtimeMs} ${size}`, now);
    this.sights = new Map(files.map((file) => [file.name, sightOf(file)]));
    const waiting = files
      .filter(({ name }) => !own.has(name) && !taken.has(this.sights.get(name)!))
      .sort(byAge)
      .map(({ name }) => name);
    // Later files wait for an earlier one, so that the labels come in order.
    const unfinished = waiting.findIndex((name) => !hasRested(this.sights.get(name)!, now));
    const found = unfinished < 0 ? waiting : waiting.slice(0, unfinished);
    const isTaken = new Set(found);
    this.taken = new Set(
      [...this.sights].flatMap(([name, sight]) => (taken.has(sight) || isTaken.has(name) ? [sight] : [])),
    );
    return found;
  }
}

/** Programs write beside a file first, or leave a mark while they have it open. */
const isTemporary = (name: string): boolean => /^(\.|~\$)|\.(tmp|part|crdownload)$/i.test(name);

const collator = new Intl.Collator(undefined, { numeric: true });

const byAge = (a: FileInFolder, b: FileInFolder): number =>
  a.mtimeMs - b.mtimeMs || collator.compare(a.name, b.name);
