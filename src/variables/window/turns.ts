/** Whose turn it is. */
export const PAGE = 0;
export const WORKER = 1;
type Side = typeof PAGE | typeof WORKER;

/** Positions of the whole numbers at the beginning of the memory. */
const TURN = 0;
const LENGTH = 1;
const GOES_ON = 2;
const HEADER_BYTES = 12;

const MEMORY_BYTES = 1_000_000;

export const newTurns = (): SharedArrayBuffer => new SharedArrayBuffer(MEMORY_BYTES);

/**
 * Texts between a page and its worker while neither returns to its event loop: one speaks, the other waits. They
 * share a memory, through which a long text goes in pieces.
 */
export class Turns {
  private readonly header: Int32Array;
  private readonly bytes: Uint8Array;

  constructor(
    memory: SharedArrayBuffer,
    private readonly side: Side,
  ) {
    this.header = new Int32Array(memory, 0, HEADER_BYTES / 4);
    this.bytes = new Uint8Array(memory, HEADER_BYTES);
  }

  /** Says the text; then it is the other's turn. */
  say(text: string, wait: (isMine: () => boolean) => void): void {
    const all = new TextEncoder().encode(text);
    for (let at = 0; ; at += this.bytes.length) {
      const piece = all.subarray(at, at + this.bytes.length);
      const goesOn = at + piece.length < all.length;
      this.bytes.set(piece);
      this.header[LENGTH] = piece.length;
      this.header[GOES_ON] = Number(goesOn);
      this.pass();
      if (!goesOn) return;
      wait(this.isMine);
    }
  }

  /** Waits for the other's text. */
  hear(wait: (isMine: () => boolean) => void): string {
    const decoder = new TextDecoder();
    let text = '';
    for (;;) {
      wait(this.isMine);
      const goesOn = this.header[GOES_ON] === 1;
      // What is shared can't be decoded.
      text += decoder.decode(this.bytes.slice(0, this.header[LENGTH]), { stream: goesOn });
      if (!goesOn) return text;
      this.pass();
    }
  }

  /** A worker may sleep until its turn comes, a page may not. */
  readonly sleep = (isMine: () => boolean): void => {
    while (!isMine()) Atomics.wait(this.header, TURN, 1 - this.side);
  };

  /** Settles when its turn comes; the page goes on meanwhile. Resolves with false after that time. */
  async whenMine(ms: number): Promise<boolean> {
    const end = performance.now() + ms;
    while (!this.isMine()) {
      const left = end - performance.now();
      if (left <= 0) return false;
      await Atomics.waitAsync(this.header, TURN, 1 - this.side, left).value;
    }
    return true;
  }

  private readonly isMine = (): boolean => Atomics.load(this.header, TURN) === this.side;

  private pass(): void {
    Atomics.store(this.header, TURN, 1 - this.side);
    Atomics.notify(this.header, TURN);
  }
}
