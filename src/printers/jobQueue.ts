import type { Operation } from '../lib/promises';

/** What the queue must know of the printers, which it knows by their ids. */
interface PrinterStates {
  /** The same for printers that share a device. */
  deviceOf(printerId: string): string;
  /** It doesn't respond, or prints something else: others go on beside it. */
  isHeldUp(printerId: string): boolean;
}

interface Entry {
  readonly printerId: string;
  run(): Promise<void>;
}

/**
 * Runs jobs one at a time, in their order. One whose printer has stopped responding holds up only what is for the same
 * device.
 */
export class JobQueue {
  private readonly waiting: Entry[] = [];
  private readonly running = new Set<Entry>();

  constructor(
    private readonly printers: PrinterStates,
    private readonly mostWaiting: number,
  ) {}

  /** The job's outcome. One that is aborted while it waits is left out, and rejects. */
  add<T>(printerId: string, job: Operation<T>, signal?: AbortSignal): Promise<T> {
    if (this.waiting.length >= this.mostWaiting) return Promise.reject(new Error('Queue limit reached'));
    return new Promise((resolve, reject) => {
      const entry = { printerId, run: () => start(job).then(resolve, reject) };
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
    const next = waiting.find(({ printerId }) => !devices.includes(printers.deviceOf(printerId)));
    if (!next) return;
    waiting.splice(waiting.indexOf(next), 1);
    running.add(next);
    void next.run().then(() => {
      running.delete(next);
      this.goOn();
    });
    this.goOn();
  }
}

/** Also a job that fails before its first wait must not stop the queue. */
const start = async <T>(job: Operation<T>): Promise<T> => job();
