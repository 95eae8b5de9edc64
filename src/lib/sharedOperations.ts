import type { Operation } from './promises';

/** Runs one operation of a name at a time: whoever asks for it meanwhile shares its outcome. */
export class SharedOperations {
  private readonly running = new Map<string, Promise<void>>();

  run(name: string, operation: Operation<void>): Promise<void> {
    const known = this.running.get(name);
    if (known) return known;
    const started = operation().finally(() => this.running.delete(name));
    this.running.set(name, started);
    return started;
  }
}
