import { designsThatFit } from './memory';

/** Each design that opens takes a processor for a moment. */
const MOST_OPENING = Math.min(4, designsThatFit());

/** A window that hangs holds up no others for longer. */
const PATIENCE_MS = 60_000;

/** Lets the designs that other programs ask for open a few at a time: a batch file can name hundreds. */
export class DesignOpenings {
  private running = 0;
  private readonly waiting: (() => void)[] = [];

  /** Resolves when there is room for one more; with what makes the room free again. */
  async begin(): Promise<() => void> {
    if (this.running >= MOST_OPENING) await new Promise<void>((next) => this.waiting.push(next));
    else this.running++;
    let ended = false;
    const end = () => {
      clearTimeout(patience);
      if (ended) return;
      ended = true;
      const next = this.waiting.shift();
      if (next) next();
      else this.running--;
    };
    const patience = setTimeout(end, PATIENCE_MS).unref();
    return end;
  }
}
