import { forgetOldest } from '../../lib/forgetOldest';
import type { PrintJobRecord } from '../../model/records';
import { Command, type NewCommand } from './command';

/** A window that has neither reported nor printed anything for so long answers nobody any more. */
const PATIENCE_MS = 2 * 60_000;
/** A printer that somebody has waited for in vain keeps the next ones waiting no longer than this. */
const DEAD_PATIENCE_MS = 15_000;
const CHECK_MS = 5000;
const SILENT = 'The design does not answer. Open it in Tavrel to see why.';
const STUCK = 'A printer does not respond. Open the design in Tavrel to reset it.';

/** A job on its way to a printer. */
interface Print {
  readonly window: string;
  readonly job: Pick<PrintJobRecord, 'id' | 'printer'>;
  /** Its printer doesn't respond. Others of the same window may print meanwhile. */
  readonly isStuck: () => boolean;
  lastMove: number;
  isGivenUp?: boolean;
}

/** The commands that have not ended, by the id of their print jobs. */
class RequestCallbacks {
  private readonly open = new Map<string, Command>();
  private readonly over = new Set<string>();
  /** What has come out of each request that HTTP has had in this run, by its reference. */
  private readonly usedByHttp = new Map<string, string | null>();
  private readonly lastSigns = new Map<string, number>();
  private readonly prints = new Set<Print>();
  /** Ids of printers that somebody has waited for in vain. */
  private readonly deadPrinters = new Set<string>();
  private check: NodeJS.Timeout | undefined;

  begin(asked: NewCommand): Command {
    const { requestRef, sender, window } = asked;
    const command: Command = new Command(asked, () => {
      this.open.delete(command.id);
      // A person may print the last label again.
      if (sender !== 'person') this.over.add(command.id);
      forgetOldest(this.over);
      if (sender === 'http') this.usedByHttp.set(requestRef, command.outcome);
    });
    this.open.set(command.id, command);
    if (sender !== 'http') return command;
    this.check ??= setInterval(() => this.endForgotten(), CHECK_MS).unref();
    this.showLife(window);
    this.usedByHttp.set(requestRef, null);
    forgetOldest(this.usedByHttp);
    return command;
  }

  get(id: unknown): Command | undefined {
    return this.open.get(id as string);
  }

  /** Those that the window has, or is to get: until then they go by the design's path. */
  ofWindow(id: string | null): readonly Command[] {
    return [...this.open.values()].filter(({ window }) => window === id);
  }

  ofPrograms(): readonly Command[] {
    return [...this.open.values()].filter(({ sender }) => sender === 'http' || sender === 'mqtt');
  }

  /** Its sender knows how it ended: nothing more of it may print. */
  isOver(id: string): boolean {
    return this.over.has(id);
  }

  isUsedByHttp(requestRef: string): boolean {
    return this.usedByHttp.has(requestRef);
  }

  outcomeForHttp(requestRef: string): string | null {
    const isAsked = (command: Command) => command.sender === 'http' && command.requestRef === requestRef;
    const outcome = [...this.open.values()].find(isAsked)?.outcome;
    return outcome ? `It is not finished yet. ${outcome}` : (this.usedByHttp.get(requestRef) ?? null);
  }

  /** The window works: what waits for it goes on waiting. */
  showLife(window: string): void {
    this.lastSigns.set(window, performance.now());
  }

  /** Runs a print of the window, which for so long can't show any other life. */
  async whilePrinting<T>(
    window: string,
    job: Print['job'],
    isStuck: () => boolean,
    print: () => Promise<T>,
  ): Promise<T> {
    const running: Print = { window, job, isStuck, lastMove: performance.now() };
    this.showLife(window);
    this.prints.add(running);
    try {
      const result = await print();
      if (!running.isGivenUp) this.deadPrinters.delete(job.printer.id);
      return result;
    } finally {
      this.prints.delete(running);
      this.showLife(window);
    }
  }

  /** Whoever waits for an answer gets one. */
  private endForgotten(): void {
    const now = performance.now();
    for (const print of this.prints) {
      const { job, window } = print;
      const patience = this.deadPrinters.has(job.printer.id) ? DEAD_PATIENCE_MS : PATIENCE_MS;
      if (!print.isStuck()) {
        print.lastMove = now;
        this.showLife(window);
      } else if (now - print.lastMove > patience) {
        this.deadPrinters.add(job.printer.id);
        print.isGivenUp = true;
        const command = this.get(job.id);
        if (command?.sender === 'http') command.fail(STUCK);
      }
    }
    for (const command of this.open.values()) {
      const { sender, window } = command;
      if (sender !== 'http' || now - (this.lastSigns.get(window) ?? 0) <= PATIENCE_MS) continue;
      command.fail([...this.prints].some((print) => print.window === window) ? STUCK : SILENT);
    }
    // Windows come and go all day.
    for (const [window, sign] of this.lastSigns) if (now - sign > PATIENCE_MS) this.lastSigns.delete(window);
  }
}

export const requestCallbacks = new RequestCallbacks();
