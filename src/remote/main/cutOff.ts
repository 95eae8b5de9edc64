import { appendFile, open, readFile, truncate } from 'node:fs/promises';
import { replaceFile } from '../../desktop/main/replaceFile';
import { SerialQueue } from '../../lib/serialQueue';
import type { OrderOutcome } from '../../model/orders';
import { type PlannedPrint, rowsAfter } from '../../model/rowRuns';

/** A print that has not ended, as it is known after a sudden end of the program. */
export interface CutOff {
  /** That of its print jobs. */
  readonly id: string;
  /** By which its sender knows it. */
  readonly requestRef: string;
  /** The same for the same command. */
  readonly content?: number;
  /** When it came, in milliseconds since the epoch. */
  readonly since: number;
  /** The design's file; null for an order, of which the design's window tells. */
  readonly design: string | null;
  /** How many of its labels have come out. */
  readonly labels: number;
  /** How many of the next ones are on their way to the printer. */
  readonly onWay: number;
  readonly isPrinted?: boolean;
  /** Which of its labels can't be drawn. The others come out all the same. */
  readonly missing?: string;
  /** Whoever asked for it knows what became of it. */
  readonly isTold?: boolean;
  /** What a person has asked for. */
  readonly plan?: PlannedPrint;
}

/** Whoever had no answer when the program ended may ask again for so long. */
const KEPT_MS = 7 * 24 * 60 * 60_000;
/** So long an answer may be on its way to the other program. */
const ANSWER_MS = 5000;
const SYNC_MS = 500;
/** When the file is longer, it is written anew with what is needed. */
const LONGEST = 1_000_000;

/** What the file holds, by id: each line of it adds to a print. */
const held = new Map<string, CutOff>();
/** Those of earlier runs, by the reference. */
const earlier = new Map<string, CutOff>();
const writes = new SerialQueue();
let path: string | null = null;
let lines = '';
let length = 0;
let isSyncing = false;

/** Keeps open prints in that file from now on. Gives those that the end of the program cut off, and nobody was told of. */
export const cutOffCommands = async (file: string): Promise<readonly CutOff[]> => {
  const text = await readFile(file, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') console.error(`cutOffCommands: ${error.message}`);
    return '';
  });
  const found = new Map<string, CutOff>();
  for (const line of text.split('\n')) {
    const change = readLine(line);
    if (change?.isGone) found.delete(change.id);
    else if (change) found.set(change.id, { ...found.get(change.id), ...change } as CutOff);
  }
  for (const print of found.values())
    if (print.since > Date.now() - KEPT_MS) {
      held.set(print.id, print);
      earlier.set(print.requestRef, print);
    }
  path = file;
  // The first line writes it anew, with what has begun meanwhile.
  length = LONGEST;
  return [...earlier.values()].filter(({ design, isPrinted, isTold }) => design && !isPrinted && !isTold);
};

/** Resolves when it is on its way to the disk. */
export const keepOpen = (print: CutOff): Promise<void> => {
  held.set(print.id, print);
  return write(print);
};

export const keepChange = (change: Partial<CutOff> & Pick<CutOff, 'id'>): Promise<void> => {
  const known = held.get(change.id);
  if (!known) return Promise.resolve();
  held.set(change.id, { ...known, ...change });
  return write(change);
};

/** Its end is known. An order that was stopped can go on some day. */
export const keepNoLonger = ({ id, design, isPrinted }: CutOff): void => {
  void keepChange({ id, isTold: true });
  if (!design && !isPrinted) return;
  setTimeout(() => {
    held.delete(id);
    void write({ id, isGone: true });
  }, ANSWER_MS).unref();
};

/** The user has read what became of these. */
export const cutOffsRead = (prints: readonly CutOff[]): void => {
  for (const { id } of prints) void keepChange({ id, isTold: true });
};

/** What has come out of the same command, whose sender had no answer when the program ended; null if nothing has. */
export const cutOffOutcome = (requestRef: string, content: number | undefined): string | null => {
  const print = earlier.get(requestRef);
  const isOut = print && (print.labels > 0 || print.onWay > 0 || print.isPrinted);
  return isOut && print.content === content ? outcomeOf(print) : null;
};

/** Labels of an order may have come out before its last print. */
export const outcomeOfOrder = (requestRef: string | undefined, before = 0): OrderOutcome | null => {
  const print = held.get(requestRef ?? '');
  if (!print) return null;
  const { isPrinted, missing, onWay } = print;
  const labels = print.labels + before;
  const text = outcomeOf({ ...print, labels });
  // With a gap among them, their number doesn't tell which label is next.
  if (missing) return { text: `${missing.replace(/\.$/, '')}. ${text}`, labelsOut: [] };
  const labelsOut = isPrinted ? [] : onWay > 0 ? [labels, labels + onWay] : [labels];
  return { text, labelsOut };
};

/** Resolves when all is on the disk. */
export const openPrintsWritten = (): Promise<void> => writes.add(async () => {});

/** What has come out of a print, in words. */
export const outcomeOf = ({ labels, onWay, isPrinted, plan }: CutOff): string => {
  if (isPrinted) return 'All its labels have come out';
  const left = plan ? rowsAfter(labels, plan.rows) : '';
  const rest = left && `. Left: rows ${left}`;
  if (labels === 0 && onWay === 0) return `None of its labels has come out${rest}`;
  if (labels === 0) return `Its first ${onWay === 1 ? 'label' : `${onWay} labels`} may have come out${rest}`;
  const all = plan ? ` of ${plan.labels}` : '';
  const out = `${labels}${all} ${labels === 1 ? 'label has' : 'labels have'} come out`;
  return `${out}${onWay > 0 ? `, and the next ${onWay === 1 ? 'one' : onWay} may have` : ''}${rest}`;
};

type Line = Partial<CutOff> & { readonly id: string; readonly isGone?: boolean };

/** Null for what was cut off when the program was killed: nothing had followed from it yet. */
const readLine = (text: string): Line | null => {
  try {
    const line = JSON.parse(text);
    return typeof line.id === 'string' ? line : null;
  } catch {
    return null;
  }
};

const write = (line: Line): Promise<void> => {
  if (path === null) return Promise.resolve();
  lines += `${JSON.stringify(line)}\n`;
  return writes.add(() => writeLines(path!));
};

/** A full disk keeps nobody from printing. */
const writeLines = async (file: string): Promise<void> => {
  const text = lines;
  lines = '';
  if (!text) return;
  try {
    length += text.length;
    if (held.size === 0) {
      await truncate(file).catch(() => {});
      length = 0;
    } else if (length < LONGEST) await appendFile(file, text, { mode: 0o600 });
    else {
      const all = [...held.values()].map((print) => `${JSON.stringify(print)}\n`).join('');
      await replaceFile(file, all);
      length = all.length;
    }
    syncSoon(file);
  } catch (error) {
    console.error(`cutOff: ${(error as Error).message}`);
  }
};

/** Has the disk itself take it before a power cut, without a label that waits for that. */
const syncSoon = (file: string): void => {
  if (isSyncing) return;
  isSyncing = true;
  setTimeout(async () => {
    isSyncing = false;
    const opened = await open(file, 'r+').catch(() => null);
    await opened?.datasync().catch(() => {});
    await opened?.close();
  }, SYNC_MS).unref();
};
