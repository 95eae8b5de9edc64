/** The bytes of a job, read from the start. Whatever a reader does not know stops it, as it would spoil a real label. */
export class JobText {
  private readonly text: string;
  private at = 0;

  constructor(bytes: Uint8Array) {
    this.text = Buffer.from(bytes).toString('latin1');
  }

  get ended(): boolean {
    return this.at === this.text.length;
  }

  /** The groups of a sticky pattern (/.../y) that matches here, and moves behind it. */
  match(pattern: RegExp): string[] | null {
    pattern.lastIndex = this.at;
    const found = pattern.exec(this.text);
    if (found) this.at = pattern.lastIndex;
    return found ? found.slice(1) : null;
  }

  expect(pattern: RegExp): string[] {
    return this.match(pattern) ?? this.fail(`is not ${pattern}`);
  }

  take(count: number): Uint8Array {
    if (this.at + count > this.text.length) this.fail(`lacks some of its ${count} bytes`);
    this.at += count;
    return Buffer.from(this.text.slice(this.at - count, this.at), 'latin1');
  }

  byte(): number {
    return this.take(1)[0]!;
  }

  fail(reason: string): never {
    throw new Error(`Byte ${this.at}, ${JSON.stringify(this.text.slice(this.at, this.at + 40))}, ${reason}`);
  }
}
