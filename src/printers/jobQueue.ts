import type { Operation } from '../lib/promises';

/** What the queue must know of the printers, which it knows by their ids. */
export interface PrinterStates {
  /** The same for printers that share a device. */
  deviceOf(printerId: string): string;
  /** It doesn't respond, or prints something else: others go on beside it. */
  isHeldUp(printerId: string): boolean;
}

/** A print that comes label by label. */
export interface PrintPart {
  /** The same for all labels of the print. */
  readonly owner: string;
  readonly hasMore: boolean;
}

interface Entry {
  readonly printerId: string;
  readonly part?: PrintPart;
  /** Answers whether it went well. */
  run(): Promise<boolean>;
}

/** How long a device waits for the next label of a print. A print that was paused lets others go on. */
const HOLD_MS = 5000;

/**
 * Runs jobs one at a time, in their order. One whose printer has stopped responding holds up only what is for the same
 * device. The labels of a print stay together on their roll: others for the same device wait until it has ended.
 */
export class JobQueue {
  private readonly waiting: Entry[] = [];
  private readonly running = new Set<Entry>();
  /** Who goes on printing on a device soon. */
  private readonly held = new Map<string, { readonly owner: string; readonly timer: NodeJS.Timeout }>();

  constructor(
    private readonly printers: PrinterStates,
    private readonly mostWaiting: number,
  ) {}

  /** The job's outcome. One that is aborted while it waits is left out, and rejects. */
  add<T>(printerId: string, job: Operation<T>, signal?: AbortSignal, part?: PrintPart): Promise<T> {
    if (this.waiting.length >= this.mostWaiting) return Promise.reject(new Error('Queue limit reached'));
    return new Promise((resolve, reject) => {
      const run = () =>
        start(job).then(
          (outcome) => {
            resolve(outcome);
            return true;
          },
          (error) => {
            reject(error);
            return false;
          },
        );
      const entry = { printerId, part, run };
      this.waiting.push(entry);
      signal?.addEventListener('abort', () => {
        const at = this.waiting.indexOf(entry);
        if (at < 0) return;
        this.waiting.splice(at, 1);
        reject(signal.reason);
      });
      this.goOn();
    });
  }

  /** Starts what can start; to be called as well when a printer stops responding. */
  goOn(): void {
    const { printers, running, waiting } = this;
    const busy = [...running].map(({ printerId }) => printerId);
    if (!busy.every((id) => printers.isHeldUp(id))) return;
    const devices = busy.map((id) => printers.deviceOf(id));
    const next = waiting.find(({ printerId, part }) => {
      const device = printers.deviceOf(printerId);
      const holder = this.held.get(device)?.owner ?? part?.owner;
      return !devices.includes(device) && holder === part?.owner;
    });
    if (!next) return;
    const device = printers.deviceOf(next.printerId);
    waiting.splice(waiting.indexOf(next), 1);
    running.add(next);
    this.release(device);
    void next.run().then((isWell) => {
      running.delete(next);
      if (isWell && next.part?.hasMore) this.hold(device, next.part.owner);
      this.goOn();
    });
    this.goOn();
  }

  /** Nothing more comes of a print. */
  endPrint(owner: string): void {
    for (const [device, holder] of this.held) if (holder.owner === owner) this.release(device);
    this.goOn();
  }

  private hold(device: string, owner: string): void {
    const timer = setTimeout(() => {
      this.release(device);
      this.goOn();
    }, HOLD_MS).unref();
    this.held.set(device, { owner, timer });
  }

  private release(device: string): void {
    clearTimeout(this.held.get(device)?.timer);
    this.held.delete(device);
  }
}

/** Also a job that fails before its first wait must not stop the queue. */
const start = async <T>(job: Operation<T>): Promise<T> => job();
