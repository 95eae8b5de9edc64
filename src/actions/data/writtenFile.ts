// A file that another program still writes would give half of its rows. Nobody says when that has ended, so a file
// counts as written once it has rested for a while.

const REST_MS = 700;

/** So long rests one that was seen to grow, unless it got whole lines at its end. */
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

const hasRested = ({ since }: Sight, now: number): boolean => now - since >= REST_MS;

export const isWhole = (sight: Sight, now: number): boolean =>
  sight.hasGrown ? now - sight.since >= GROWN_REST_MS : hasRested(sight, now);

/** A file as the disk tells of it. */
export interface Found {
  /** Its path, time and size: by these a design knows its file. */
  readonly key: string;
  /** When anything of it was changed. Some shares only have the time that copies keep. */
  readonly ctimeMs: number;
  /** For how long it has been as it is, in milliseconds; computers differ in the time of day. */
  readonly age: number;
}

/** What the watch needs of the disk. */
export interface Disk {
  /** Null for a file that isn't there. */
  readonly find: (path: string) => Promise<Found | null>;
  /** Whether it ends as files of its kind do when they are whole: a text with a line break. */
  readonly hasEnd: (path: string) => Promise<boolean>;
  readonly hash: (path: string) => Promise<string>;
  /** Whether it still begins with all of an earlier version. */
  readonly goesOn: (path: string, version: Version) => Promise<boolean>;
}

/** A version of the file. Designs of earlier programs don't have its hash: then it is the one that is there first. */
export interface Version {
  readonly key?: string | null;
  readonly hash?: string;
}

/** Tells when another program has written the file anew, also as a new file under the old name. */
export class WrittenFile {
  private sight: Sight | undefined;
  /** Whether it was there since somebody follows it. */
  wasSeen: boolean;
  /** Whether its last version had its end; null until one has been seen. */
  hadEnd: boolean | null;
  /** Since when it is gone; null while it is there. */
  goneSince: number | null = null;
  /** Whether it was seen to be another one than the design holds, and still has to rest. */
  isChanging = false;

  /** `known` is the file as the design holds it, `before` the same file under its earlier settings. */
  constructor(
    readonly path: string,
    private known: Version,
    private readonly disk: Disk,
    before?: Pick<WrittenFile, 'hadEnd' | 'wasSeen'>,
  ) {
    this.wasSeen = before?.wasSeen ?? false;
    this.hadEnd = before?.hadEnd ?? null;
  }

  /** Its newest version could not be read: it is told again. */
  forget(): void {
    this.known = {};
  }

  /**
   * Whether there is a new version to be read. Each is told once. `isExact`: before a print its content is compared, since
   * a restored or generated file may have the time and size of the one before.
   */
  async hasNewVersion(now: number, isExact = false): Promise<boolean> {
    const found = await this.disk.find(this.path);
    if (!found) {
      this.goneSince ??= now;
      this.sight = undefined;
      this.isChanging = false;
      return false;
    }
    this.goneSince = null;
    this.wasSeen = true;
    const seenAs = `${found.key} ${found.ctimeMs}`;
    const isTouched = this.sight?.key !== seenAs;
    if (isTouched) this.sight = look(this.isChanging ? this.sight : undefined, seenAs, now);
    const { hash, key } = this.known;
    const isCompared = key === found.key && hash && (isTouched || isExact);
    if (isCompared && hash !== (await this.hashNow(isTouched))) {
      this.forget();
      this.sight = look(undefined, seenAs, now);
    }
    this.isChanging = found.key !== this.known.key;
    if (!this.isChanging) {
      if (isTouched) this.hadEnd = await this.disk.hasEnd(this.path);
      if (!hash) this.known = { key, hash: await this.hashNow(false) };
      return false;
    }
    if (!isWhole(this.sight!, now) && !(hasRested(this.sight!, now) && (await this.hasNewLines())))
      return false;
    const rest = now - this.sight!.since;
    const isSettled = (this.hadEnd === null ? Math.max(rest, found.age) : rest) >= LONG_REST_MS;
    const hasEnd = await this.disk.hasEnd(this.path);
    if (this.hadEnd !== false && !isSettled && !hasEnd) return false;
    this.hadEnd = hasEnd;
    this.known = { key: found.key };
    this.isChanging = false;
    return true;
  }

  private async hasNewLines(): Promise<boolean> {
    return (await this.disk.hasEnd(this.path)) && (await this.disk.goesOn(this.path, this.known));
  }

  /** Programs that have a file open may lock it. As long as nobody has touched it, it is the same. */
  private async hashNow(isTouched: boolean): Promise<string | undefined> {
    try {
      return await this.disk.hash(this.path);
    } catch (error) {
      if (!isTouched) return this.known.hash;
      this.sight = undefined;
      throw error;
    }
  }
}
