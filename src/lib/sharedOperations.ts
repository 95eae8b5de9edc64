import type { Operation } from './promises';

/** Runs one operation of a name at a time: whoever asks for it meanwhile shares its outcome. */
export class SharedOperations<T = void> {
  private readonly running = new Map<string, Promise<T>>();

  run(name: string, operation: Operation<T>): Promise<T> {
    const known = this.running.get(name);
    if (known) return known;
    const started = operation().finally(() => this.running.delete(name));
    this.running.set(name, started);
    return started;
  }
}
