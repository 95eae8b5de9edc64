import { forgetOldest } from '../../lib/forgetOldest';
import type { PrintJobRecord } from '../../model/records';
import { commandJournal } from './commandJournal';

/** What a waiting remote request gets: its picture, its PDF, nothing when it was printed, or the failure. */
export type RequestAnswer =
  | { readonly picture: PrintJobRecord }
  | { readonly pdfPath: string }
  | { readonly error: unknown }
  | Readonly<Record<string, never>>;

/** A remote request that waits for the outcome of its command. */
export interface WaitingRequest {
  callback(answer: RequestAnswer): void;
  /** It wants the label's picture instead of a print. */
  readonly callbackHandlesPrinting: boolean;
  /** It wants the finished PDF. */
  readonly returnsPdf: boolean;
  /** The id of the window that has its command; before one has it, the design's path. */
  readonly window: string;
  /** Aborted when its caller is told that it failed, and so may send it again. */
  readonly failed: AbortSignal;
}

/** A window that has neither reported nor printed anything for so long answers nobody any more. */
const PATIENCE_MS = 2 * 60_000;
/** A printer that somebody has waited for in vain keeps the next ones waiting no longer than this. */
const DEAD_PATIENCE_MS = 15_000;
const CHECK_MS = 5000;
const SILENT = 'The design does not answer. Open it in Tavrel to see why.';
const STUCK = 'A printer does not respond. Open the design in Tavrel to reset it.';

interface Print {
  readonly window: string;
  readonly job?: Pick<PrintJobRecord, 'id' | 'printer'>;
  /** Its printer doesn't respond. Others of the same window may print meanwhile. */
  readonly isStuck: () => boolean;
  lastMove: number;
}

/** The requests that wait, by reference, which is also the id of the command's print jobs. */
class RequestCallbacks {
  private readonly waiting = new Map<string, WaitingRequest>();
  /** Whether an answered request ended well. No reference serves twice, for as long as it is remembered. */
  private readonly answered = new Map<string, boolean>();
  /** Requests that have got the picture that they wanted in place of a print. */
  private readonly pictured = new Set<string>();
  private readonly lastSigns = new Map<string, number>();
  private readonly prints = new Set<Print>();
  /** Ids of printers that somebody has waited for in vain. */
  private readonly deadPrinters = new Set<string | undefined>();
  private check: NodeJS.Timeout | undefined;

  get(requestRef: unknown): WaitingRequest | undefined {
    return this.waiting.get(requestRef as string);
  }

  isUsed(requestRef: string): boolean {
    return this.waiting.has(requestRef) || this.answered.has(requestRef);
  }

  /** Takes the reference of a command for which nobody waits. False when it was used before. */
  take(requestRef: string): boolean {
    if (this.isUsed(requestRef)) return false;
    this.answered.set(requestRef, true);
    forgetOldest(this.answered);
    return true;
  }

  /** Nothing more of the command can print. False for one that no program has sent, or whose caller knows it. */
  giveUp(requestRef: string): boolean {
    if (!this.answered.get(requestRef)) return false;
    this.answered.set(requestRef, false);
    return true;
  }

  /** Its caller knows that it failed and may have sent it again: nothing of it may print any more. */
  hasFailed(requestRef: unknown): boolean {
    return this.answered.get(requestRef as string) === false;
  }

  /** Its caller has failed to get it, or has got a picture: nothing more of it may print. */
  isOver(requestRef: unknown): boolean {
    return this.hasFailed(requestRef) || this.pictured.has(requestRef as string);
  }

  /** The answer to a request, as soon as its command has an outcome. */
  wait(requestRef: string, request: Omit<WaitingRequest, 'callback' | 'failed'>): Promise<RequestAnswer> {
    this.check ??= setInterval(() => this.endForgotten(), CHECK_MS).unref();
    this.showLife(request.window);
    const failing = new AbortController();
    return new Promise((resolve, reject) => {
      const callback = (answer: RequestAnswer): void => {
        if (!this.waiting.delete(requestRef)) return;
        this.answered.set(requestRef, !('error' in answer));
        if (request.callbackHandlesPrinting) this.pictured.add(requestRef);
        forgetOldest(this.answered);
        forgetOldest(this.pictured);
        if ('error' in answer) {
          commandJournal.tell(requestRef);
          reject(answer.error);
          failing.abort();
        } else resolve(answer);
      };
      this.waiting.set(requestRef, { ...request, callback, failed: failing.signal });
    });
  }

  /** The window has got the request's command. */
  handOver(requestRef: unknown, window: string): void {
    const request = this.get(requestRef);
    if (!request) return;
    this.waiting.set(requestRef as string, { ...request, window });
    this.showLife(window);
  }

  /** Ends all that wait for a window which will not answer them. */
  fail(window: string, reason: string): void {
    for (const [requestRef, request] of [...this.waiting])
      if (request.window === window)
        request.callback({ error: new Error(commandJournal.withCount(requestRef, reason)) });
  }

  /** Ends all that still wait. */
  failAll(reason: string): void {
    for (const { window } of [...this.waiting.values()]) this.fail(window, reason);
  }

  /** The window works: what waits for it goes on waiting. */
  showLife(window: string): void {
    this.lastSigns.set(window, performance.now());
  }

  /** Runs a print of the window, which for so long can't show any other life. */
  async whilePrinting<T>(
    window: string,
    print: () => Promise<T>,
    isStuck: () => boolean,
    job?: Print['job'],
  ): Promise<T> {
    const running = { window, job, isStuck, lastMove: performance.now() };
    this.showLife(window);
    this.prints.add(running);
    try {
      const result = await print();
      if (!this.hasFailed(job?.id)) this.deadPrinters.delete(job?.printer.id);
      return result;
    } finally {
      this.prints.delete(running);
      this.showLife(window);
    }
  }

  private endForgotten(): void {
    const now = performance.now();
    for (const print of this.prints) {
      const { job, window } = print;
      const patience = this.deadPrinters.has(job?.printer.id) ? DEAD_PATIENCE_MS : PATIENCE_MS;
      if (!print.isStuck()) {
        print.lastMove = now;
        this.showLife(window);
      } else if (now - print.lastMove > patience) {
        this.deadPrinters.add(job?.printer.id);
        this.get(job?.id)?.callback({ error: new Error(STUCK) });
      }
    }
    for (const window of new Set([...this.waiting.values()].map((request) => request.window))) {
      const isStuck = [...this.prints].some((print) => print.window === window);
      if (now - (this.lastSigns.get(window) ?? 0) > PATIENCE_MS) this.fail(window, isStuck ? STUCK : SILENT);
    }
    // Windows come and go all day.
    for (const [window, sign] of this.lastSigns) if (now - sign > PATIENCE_MS) this.lastSigns.delete(window);
  }
}

export const requestCallbacks = new RequestCallbacks();
