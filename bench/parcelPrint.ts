import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel, type TestWindow } from '../e2e/tavrel';
import { wait } from '../src/lib/promises';
import { type ParcelOptions, parcels } from './parcels';
import { processTree } from './processes';

/** The memory of a process stands still while it is measured: more often would slow the print down. */
const LOOK_MS = 100;
const END_MS = 10;

/** The program with a design of parcels open, which prints all of them into one PDF document. */
export class ParcelPrint {
  private constructor(
    private readonly app: Tavrel,
    readonly design: TestWindow,
    private readonly folder: string,
    private readonly labels: number,
  ) {}

  static open(labels: number, options?: ParcelOptions): Promise<ParcelPrint> {
    return ParcelPrint.ofDesign(parcels(labels, options), labels);
  }

  static async ofDesign(design: string, labels: number): Promise<ParcelPrint> {
    const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
    const path = join(folder, 'Parcels.tqc');
    writeFileSync(path, design);
    const app = new Tavrel({ args: [path] });
    await app.started;
    return new ParcelPrint(app, await app.design('Parcels'), folder, labels);
  }

  get pids(): readonly number[] {
    return processTree(this.app.process.pid!);
  }

  /** Answers how many milliseconds it took. `look` is called again and again meanwhile. */
  async print(look?: () => unknown): Promise<number> {
    const before = this.documents;
    const begun = performance.now();
    await this.design.press('Ctrl+P');
    while (this.documents === before) {
      if (performance.now() - begun > 500 * this.labels + 20_000)
        throw new Error(this.app.log('renderer.log').slice(-2000));
      await look?.();
      await wait(look ? LOOK_MS : END_MS);
    }
    return performance.now() - begun;
  }

  async stop(): Promise<void> {
    await this.app.stop();
    rmSync(this.folder, { recursive: true, force: true });
  }

  private get documents(): number {
    return this.app.log('main.log').split('mock saved PDF').length;
  }
}
