const POLL_INTERVAL_MS = 2000;
const RESUME_DELAY_MS = 500;

/** Looks again and again, each time two seconds after the last look ended, and rests while anyone holds it. */
export class PollLoop<T> {
  private started = false;
  private holders = 0;
  private timer: NodeJS.Timeout | undefined;
  /** The look under way whose result still counts. */
  private current: symbol | null = null;
  private stopped = false;
  private onStopped: (() => void) | undefined;

  constructor(
    /** Never rejects. */
    private readonly look: () => Promise<T>,
    private readonly onResult: (result: T) => void,
  ) {}

  /** Whether this call started the loop. */
  start(): boolean {
    if (this.started) return false;
    this.started = true;
    if (this.holders === 0) this.run();
    return true;
  }

  /** Rests until released as often as held. The result of a look under way is dropped. */
  hold(): void {
    this.holders++;
    if (this.stopped) return;
    clearTimeout(this.timer);
    this.current = null;
  }

  release(): void {
    this.holders--;
    if (this.holders === 0 && this.started) this.schedule(RESUME_DELAY_MS);
  }

  /** For good. Calls back at once, or when the look under way has ended; its result is dropped. */
  stop(onStopped: () => void): void {
    this.stopped = true;
    clearTimeout(this.timer);
    if (this.current) this.onStopped = onStopped;
    else onStopped();
  }

  private schedule(ms: number): void {
    if (!this.stopped) this.timer = setTimeout(() => this.run(), ms);
  }

  private async run(): Promise<void> {
    const look = Symbol();
    this.current = look;
    const result = await this.look();
    if (this.current !== look) return;
    this.current = null;
    this.onStopped?.();
    if (this.stopped) return;
    this.schedule(POLL_INTERVAL_MS);
    try {
      this.onResult(result);
    } catch (error) {
      console.error('PollLoop:', error);
    }
  }
}
