/** The commands that still have labels to print in a window, by reference. */
export class UnprintedCommands {
  /** What is to be done once nothing of a command is left. */
  private readonly ends = new Map<unknown, (() => void)[]>();

  get size(): number {
    return this.ends.size;
  }

  add(requestRef: unknown): void {
    this.ends.set(requestRef, []);
  }

  references(): readonly unknown[] {
    return [...this.ends.keys()];
  }

  /** All its labels have come out, or its sender was told why not. */
  end(requestRef: unknown): void {
    const ends = this.ends.get(requestRef) ?? [];
    this.ends.delete(requestRef);
    for (const end of ends) end();
  }

  /** Runs the action when the command ends; at once for one that has nothing left to print. */
  whenEnded(requestRef: unknown, action: () => void): void {
    const ends = this.ends.get(requestRef);
    if (ends) ends.push(action);
    else action();
  }
}
