import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import type { Values } from '../../../lib/values';

export interface Announcement {
  readonly url: string;
  readonly reference: Values;
  readonly announcedOn: number;
  /** The service's name for this moment. */
  readonly timetoken: string;
}

interface Kept {
  /** Still to be fetched, in their order. */
  readonly waiting: readonly Announcement[];
  /** Time tokens of those that have been fetched or given up: the service may announce them again. */
  readonly ended: readonly string[];
  /** Names of the files that came, and that nobody may have seen yet. */
  readonly files: readonly string[];
}

const nothing: Kept = { waiting: [], ended: [], files: [] };

const FILE = '.tavrel-announced';
const MOST_ENDED = 1000;

/**
 * What was announced on a channel. It is kept beside the downloads before the service learns that it has arrived, so that
 * nothing of it is lost when the program ends.
 */
export class Announcements {
  private kept: Kept;

  constructor(private readonly folder: string) {
    this.kept = readKept(folder);
  }

  /** Answers false for one that is known already. */
  add(announcement: Announcement): boolean {
    const { waiting, ended } = this.kept;
    const { timetoken, url } = announcement;
    const isKnown = waiting.some((one) => one.timetoken === timetoken && one.url === url);
    if (isKnown || ended.includes(timetoken)) return false;
    this.keep({ waiting: [...waiting, announcement] });
    return true;
  }

  /** The first that waits. A table takes the place of the one before: only the newest counts then. */
  next(isOfTable: boolean): Announcement | undefined {
    const { waiting } = this.kept;
    if (isOfTable) for (const older of waiting.slice(0, -1)) this.end(older);
    return this.kept.waiting[0];
  }

  /** It was fetched as this file, or never will be. */
  end(announcement: Announcement, file?: string): void {
    const { waiting, ended, files } = this.kept;
    this.keep({
      waiting: waiting.filter((one) => one !== announcement),
      ended: [...ended, announcement.timetoken].slice(-MOST_ENDED),
      files: [...files.filter((name) => existsSync(join(this.folder, name))), ...(file ? [file] : [])],
    });
  }

  private keep(changes: Partial<Kept>): void {
    this.kept = { ...this.kept, ...changes };
    const path = join(this.folder, FILE);
    mkdirSync(this.folder, { recursive: true });
    writeFileSync(`${path}.part`, JSON.stringify(this.kept), { mode: 0o600 });
    renameSync(`${path}.part`, path);
  }
}

const readKept = (folder: string): Kept => {
  const path = join(folder, FILE);
  if (!existsSync(path)) return nothing;
  try {
    return { ...nothing, ...JSON.parse(readFileSync(path, 'utf8')) };
  } catch (error) {
    console.error(`Announcements: ${path} can not be read: ${(error as Error).message}`);
    return nothing;
  }
};

/** Files in the folder that another system has announced. */
export const announcedFiles = (folder: string): readonly string[] => readKept(folder).files;

/** A name that no file of the folder has. */
export const freeName = (folder: string, name: string): string => {
  const end = extname(name);
  const stem = name.slice(0, name.length - end.length);
  let free = name;
  for (let number = 2; existsSync(join(folder, free)); number++) free = `${stem} ${number}${end}`;
  return free;
};
