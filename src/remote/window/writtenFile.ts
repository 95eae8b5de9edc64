// A file that another program still writes would give half of its rows. Nobody says when that has ended, so a file
// counts as written once it has rested for a while.

const REST_MS = 700;

/** So long rests one that was seen to grow. */
const GROWN_REST_MS = 2500;

/** A text that ended with a line break before, and now doesn't, is probably cut off in the middle, as is a workbook. */
const LONG_REST_MS = 5000;

/** A file as it was last seen. */
export interface Sight {
  /** Its time and size. */
  readonly key: string;
  /** Since when, in milliseconds. */
  readonly since: number;
  /** Whether it was another one a moment before. */
  readonly hasGrown?: boolean;
}

export const look = (before: Sight | undefined, key: string, now: number): Sight =>
  before?.key === key
    ? before
    : { key, since: now, hasGrown: before !== undefined && now - before.since < GROWN_REST_MS };

export const hasRested = ({ since }: Sight, now: number): boolean => now - since >= REST_MS;

/** For a file that is read once, and not again when more comes. */
export const isWhole = (sight: Sight, now: number): boolean =>
  now - sight.since >= (sight.hasGrown ? GROWN_REST_MS : REST_MS);

/** What the watch needs of the disk. */
export interface Disk {
  /** Null for a file that isn't there. */
  readonly keyOf: (path: string) => Promise<string | null>;
  /** Whether it ends as files of its kind do when they are whole: a text with a line break. */
  readonly hasEnd: (path: string) => Promise<boolean>;
}

/** Tells when another program has written the file anew, also as a new file under the old name. */
export class WrittenFile {
  private sight: Sight | undefined;
  private hadEnd = false;
  /** Whether it was there since somebody follows it. */
  wasSeen = false;
  /** Since when it is gone; null while it is there. */
  goneSince: number | null = null;

  /** `known` is the file as the design holds it. */
  constructor(
    readonly path: string,
    private known: string | null,
    private readonly disk: Disk,
  ) {}

  /** Whether it was seen to be another one than the design holds, and still has to rest. */
  get isChanging(): boolean {
    return this.sight !== undefined && this.sight.key !== this.known;
  }

  /** Its newest version could not be read: it is told again. */
  forget(): void {
    this.known = null;
  }

  /** Whether there is a new version to be read. Each is told once. */
  async hasNewVersion(now: number): Promise<boolean> {
    const key = await this.disk.keyOf(this.path);
    this.wasSeen ||= key !== null;
    if (key !== null) this.goneSince = null;
    else this.goneSince ??= now;
    if (key === null || key === this.known) {
      if (key && !this.sight) this.hadEnd = await this.disk.hasEnd(this.path);
      this.sight = key === null ? undefined : look(this.sight, key, now);
      return false;
    }
    this.sight = look(this.sight, key, now);
    if (!hasRested(this.sight, now)) return false;
    const isCutOff = this.hadEnd && !(await this.disk.hasEnd(this.path));
    if (isCutOff && now - this.sight.since < LONG_REST_MS) return false;
    this.known = key;
    this.sight = undefined;
    return true;
  }
}
