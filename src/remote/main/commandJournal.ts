import { appendFile, open, readFile } from 'node:fs/promises';
import { replaceFile } from '../../desktop/main/replaceFile';
import { forgetOldest } from '../../lib/forgetOldest';
import { SerialQueue } from '../../lib/serialQueue';
import { MOCK_MODE, MOCK_MODE_BATCH_PDF, MOCK_MODE_SAVE } from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { OrderOutcome } from '../../model/orders';
import type { PrintJobRecord } from '../../model/records';
import { repeaterOf } from '../../model/repeats';
import { type PlannedPrint, rowsAfter } from '../../model/rowRuns';

/** A command of another program, an order of a batch folder, or what a person prints. */
export interface JournalEntry {
  readonly requestRef: string;
  /** When it came, in milliseconds since the epoch. */
  readonly since: number;
  /** The design's file; null for an order, of which the design's window tells. */
  readonly design: string | null;
  /** How many of its labels have come out. */
  readonly labels: number;
  /** How many of the next ones its printer makes of what is on its way there: one, unless they are copies. */
  readonly onWay?: number;
  /** Whether none of the others is on its way to a printer, one is, or there are no others. */
  readonly progress: 'waiting' | 'printing' | 'printed';
  /** Its sender knows that it has failed. Labels of it may still come. */
  readonly isTold: boolean;
  /** Whether a program of now can hear what becomes of it. */
  readonly hasSender?: boolean;
  /** What a person has asked for. */
  readonly plan?: PlannedPrint;
}

/** What earlier runs of the program have printed is remembered so long, and of so many commands. */
const MOST_DAYS = 30;
const MOST_KEPT = 20_000;

const SYNC_MS = 500;

/** When the file is longer, what is no longer needed is left out. */
const LONGEST = 3_000_000;

/**
 * How many labels of each command have come out. It is kept on the disk: after a sudden end of the program, its user and
 * whoever sent the command learn it all the same, and nothing prints twice.
 */
export class CommandJournal {
  private readonly entries = new Map<unknown, JournalEntry>();
  /** The commands of earlier runs. */
  private readonly earlier = new Map<unknown, JournalEntry>();
  private path: string | null = null;
  private lines = '';
  private length = 0;
  private longest = LONGEST;
  private hasFailed = false;
  private syncing: NodeJS.Timeout | null = null;
  private readonly writes = new SerialQueue();

  /** Takes up what earlier runs have kept. Gives the commands that were cut off by the end of the program. */
  async open(path: string): Promise<readonly JournalEntry[]> {
    const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') console.error(`CommandJournal: ${error.message}`);
      return '';
    });
    const oldest = Date.now() - MOST_DAYS * 24 * 60 * 60_000;
    for (const line of text.split('\n')) {
      const entry = readLine(line);
      if (!entry || entry.since <= oldest) continue;
      const { plan = this.earlier.get(entry.requestRef)?.plan } = entry;
      this.earlier.set(entry.requestRef, { ...entry, plan });
    }
    forgetOldest(this.earlier, MOST_KEPT);
    this.path = path;
    if (text && !text.endsWith('\n')) this.lines = '\n';
    this.length = text.length;
    for (const entry of this.entries.values()) void this.keep(entry, true);
    return [...this.earlier.values()].filter((entry) => entry.design && isOpen(entry));
  }

  begin(command: Pick<JournalEntry, 'requestRef' | 'design' | 'hasSender' | 'plan'>): void {
    void this.set({ ...command, since: Date.now(), labels: 0, progress: 'waiting', isTold: false }, true);
    forgetOldest(this.entries, MOST_KEPT);
  }

  /** A person has begun to print, or knows by now that a label of it can't be drawn. */
  printByHand(requestRef: string, design: string, plan: PlannedPrint): void {
    const known = this.entries.get(requestRef);
    if (known) void this.set({ ...known, plan }, true);
    else this.begin({ requestRef, design, plan });
  }

  /** Nothing of the job may reach its printer before this has resolved. */
  async labelBegins(job: PrintJobRecord): Promise<void> {
    const entry = this.entryOf(job);
    if (!entry || isPartOfDocument(job)) return;
    const labels = job.isFirstLabel ? 0 : entry.labels;
    const onWay = (isOfDocument(job) && entry.plan?.labels) || labelsOf(job);
    await this.set({ ...entry, progress: 'printing', labels, onWay });
  }

  /** The printer has got the job, or gets no more of it for now. */
  async labelEnds(job: PrintJobRecord, isOut: boolean): Promise<void> {
    const entry = this.entryOf(job);
    if (!entry || isPartOfDocument(job)) return;
    const progress = isOut && !job.moreLabelsToPrint ? 'printed' : 'waiting';
    await this.set({ ...entry, progress, labels: entry.labels + (isOut ? labelsOf(job) : 0) });
  }

  /** Whoever sent the command knows that it has failed. */
  tell(requestRef: unknown): void {
    const entry = this.entries.get(requestRef);
    if (entry && isOpen(entry)) void this.set({ ...entry, isTold: true });
  }

  /** The user has read what became of these commands of an earlier run. */
  forget(cutOff: readonly JournalEntry[]): void {
    // Their senders may have sent them again.
    const left = cutOff.filter(({ requestRef }) => !this.entries.has(requestRef));
    for (const entry of left) void this.keep({ ...entry, isTold: true });
  }

  /** Why a command's labels don't print. Nobody needs to send those again that came out before. */
  withCount(requestRef: unknown, error: string): string {
    const entry = this.entries.get(requestRef);
    return entry && (entry.labels > 0 || entry.progress === 'printing')
      ? `${error.replace(/\.$/, '')}. ${outcomeOf(entry)}`
      : error;
  }

  /** The commands whose senders are to hear of the end of the program. */
  unanswered(): readonly JournalEntry[] {
    return [...this.entries.values()].filter((entry) => entry.hasSender && isOpen(entry));
  }

  /** What has come out of a command; null for one that is unknown. */
  outcome(requestRef: unknown): string | null {
    const entry = this.entries.get(requestRef) ?? this.earlier.get(requestRef);
    return entry ? outcomeOf(entry) : null;
  }

  /** Labels of an order may have come out before its last print. */
  outcomeOfOrder(requestRef: unknown, before = 0): OrderOutcome | null {
    const entry = this.entries.get(requestRef) ?? this.earlier.get(requestRef);
    if (!entry) return null;
    const { progress, onWay = 1 } = entry;
    const labels = entry.labels + before;
    const labelsOut = { waiting: [labels], printing: [labels, labels + onWay], printed: [] }[progress];
    return { text: outcomeOf({ ...entry, labels }), labelsOut };
  }

  /** The same for one that an earlier run has printed, and that must not print again. */
  printedEarlier(requestRef: unknown): string | null {
    const entry = this.earlier.get(requestRef);
    return entry && (entry.labels > 0 || entry.progress !== 'waiting') ? outcomeOf(entry) : null;
  }

  /** What its sender learns who sends it a second time; null for a command that was to print nothing. */
  toldAgain(requestRef: unknown): string | null {
    const entry = this.entries.get(requestRef);
    if (!entry) return this.printedEarlier(requestRef);
    const outcome = outcomeOf(entry);
    if (isOpen(entry)) return `It is not finished yet. ${outcome}`;
    const isUnprinted = entry.labels === 0 && entry.progress === 'waiting';
    return isUnprinted ? `${outcome}. To print them, send it with another requestRef` : outcome;
  }

  /** Resolves when all is on the disk. */
  written(): Promise<void> {
    return this.writes.add(async () => {});
  }

  /** A person who prints the last label again means that one alone. */
  private entryOf({ id }: PrintJobRecord): JournalEntry | undefined {
    const entry = this.entries.get(id);
    return entry?.plan && !isOpen(entry) ? undefined : entry;
  }

  private set(entry: JournalEntry, isNew = false): Promise<void> {
    this.entries.set(entry.requestRef, entry);
    return this.keep(entry, isNew);
  }

  /** What was planned stands in the first line alone. */
  private keep({ plan, ...entry }: JournalEntry, isNew = false): Promise<void> {
    if (this.path === null) return Promise.resolve();
    this.lines += lineOf(isNew ? { ...entry, plan } : entry);
    return this.writes.add(async () => {
      const { lines } = this;
      this.lines = '';
      if (lines) await this.write(this.path!, lines);
    });
  }

  /** Has the disk itself take it before a power cut, without a label that waits for that. */
  private syncSoon(path: string): void {
    this.syncing ??= setTimeout(async () => {
      this.syncing = null;
      const file = await open(path, 'r+').catch(() => null);
      await file?.datasync().catch(() => {});
      await file?.close();
    }, SYNC_MS).unref();
  }

  /** A full disk keeps nobody from printing. */
  private async write(path: string, lines: string): Promise<void> {
    try {
      this.length += lines.length;
      if (this.length < this.longest) await appendFile(path, lines, { mode: 0o600 });
      else {
        const all = [...new Map([...this.earlier, ...this.entries]).values()];
        // Nobody sends a person's print a second time.
        const kept = all.filter((entry) => !entry.plan || isOpen(entry)).slice(-MOST_KEPT);
        const text = kept.map(lineOf).join('');
        await replaceFile(path, text);
        this.length = text.length;
        // What is needed may be as long: no label waits for all of it again.
        this.longest = Math.max(LONGEST, 2 * text.length);
      }
      this.syncSoon(path);
      this.hasFailed = false;
    } catch (error) {
      if (!this.hasFailed) console.error(`CommandJournal: ${(error as Error).message}`);
      this.hasFailed = true;
    }
  }
}

/** What has come out of a command, in words. */
export const outcomeOf = (entry: JournalEntry): string => {
  const { labels, progress, plan, onWay = 1 } = entry;
  if (progress === 'printed') return 'All its labels have come out';
  if (plan) return outcomeOfPlan(entry, plan);
  const isUnclear = progress === 'printing';
  const next = onWay === 1 ? 'label' : `${onWay} labels`;
  if (labels === 0)
    return isUnclear ? `Its first ${next} may have come out` : 'None of its labels has come out';
  const out = labels === 1 ? '1 label has come out' : `${labels} labels have come out`;
  return isUnclear ? `${out}, and the next ${onWay === 1 ? 'one' : onWay} may have` : out;
};

const outcomeOfPlan = (
  { labels, progress, onWay = 1 }: JournalEntry,
  { labels: all, rows }: PlannedPrint,
): string => {
  const isUnclear = progress === 'printing';
  if (all === 1) return `Its label ${isUnclear ? 'may have' : 'has not'} come out`;
  if (isUnclear && onWay >= all) return `Its ${all} labels may have come out`;
  const next = onWay === 1 ? 'one' : onWay;
  const first = isUnclear ? `the first ${next} may have come out` : 'none has come out';
  const out = `${labels} ${labels === 1 ? 'has' : 'have'} come out${isUnclear ? `, and the next ${next} may have` : ''}`;
  const left = rowsAfter(labels, rows);
  return `Of ${all} labels, ${labels === 0 ? first : out}${left && `. Left: rows ${left}`}`;
};

const isOpen = ({ progress, isTold }: JournalEntry): boolean => progress !== 'printed' && !isTold;

/** Whether all labels come out together at the end. Printers of the system get a document for each. */
const isOfDocument = (job: PrintJobRecord): boolean =>
  isPreviewPrinter(job.printer.id) &&
  repeaterOf(job) !== 'printer' &&
  ![MOCK_MODE_SAVE, MOCK_MODE_BATCH_PDF].includes(job.config[MOCK_MODE]);

const isPartOfDocument = (job: PrintJobRecord): boolean => isOfDocument(job) && job.moreLabelsToPrint;

const labelsOf = ({ copies, placed }: PrintJobRecord): number =>
  placed ? placed.reduce((sum, label) => sum + label.copies, 0) * copies : copies;

const lineOf = (entry: JournalEntry): string => {
  const { requestRef, since, labels, progress, isTold, design, plan, onWay = 1 } = entry;
  const line = [requestRef, since, labels, progress, isTold, isOpen(entry) ? design : null];
  const isCopies = progress === 'printing' && onWay > 1;
  return `${JSON.stringify(plan || isCopies ? [...line, onWay, plan] : line)}\n`;
};

/** Null for what was cut off when the program was killed: nothing had followed from it yet. */
const readLine = (text: string): JournalEntry | null => {
  try {
    const [requestRef, since, labels, progress, isTold, design, onWay, plan] = JSON.parse(text);
    return typeof requestRef === 'string' && since > 0
      ? { requestRef, since, labels, progress, isTold, design, onWay, plan: plan ?? undefined }
      : null;
  } catch {
    return null;
  }
};

export const commandJournal = new CommandJournal();
