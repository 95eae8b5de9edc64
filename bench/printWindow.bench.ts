import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel, until } from '../e2e/tavrel';
import { wait } from '../src/lib/promises';
import { parcels } from './parcels';
import { memoryOf, processTree, threadTimes } from './processes';

// The whole way of a print: from the rows in a design window to one finished PDF document.

interface Figures {
  readonly msPerLabel: number;
  /** Of the thread that works longest. */
  readonly busiestMs: number;
  readonly peakMegabytes: number;
  /** Until the window's own code hears of a click. */
  readonly clickMs: readonly number[];
}

const print = async (labels: number): Promise<Figures> => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
  const path = join(folder, 'Parcels.tqc');
  writeFileSync(path, parcels(labels));
  const app = new Tavrel({ args: [path] });
  await app.started;
  const design = await app.design('Parcels');
  const isReady = () => design.evaluate(() => performance.getEntriesByName('design ready').length > 0);
  await until(isReady, 'The design did not open');
  // The transform of these files names functions through a helper that the page doesn't have.
  await design.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });
  await design.click('[role=tab]:last-child');
  await design.evaluate(() => {
    const delays: number[] = [];
    Object.assign(globalThis, { delays });
    addEventListener('mousedown', ({ timeStamp }) => delays.push(performance.now() - timeStamp), true);
  });

  const pids = processTree(app.process.pid!);
  const before = threadTimes(pids);
  const begun = Date.now();
  await design.press('Ctrl+P');
  let peakMegabytes = 0;
  const isPrinted = () => app.log('main.log').includes('mock saved PDF');
  while (!isPrinted()) {
    if (Date.now() - begun > 200 * labels + 20_000) throw new Error(app.log('renderer.log').slice(-2000));
    await design.clickAt(5, 300);
    peakMegabytes = Math.max(peakMegabytes, memoryOf(pids));
    await wait(100);
  }
  const took = Date.now() - begun;
  const busiest = Math.max(
    ...[...threadTimes(pids)].map(([thread, time]) => time - (before.get(thread) ?? 0)),
  );
  const clickMs = await design.evaluate(() => (globalThis as unknown as { delays: number[] }).delays);
  await app.stop();
  rmSync(folder, { recursive: true, force: true });
  return { msPerLabel: took / labels, busiestMs: busiest / labels, peakMegabytes, clickMs };
};

const labels = Number(process.argv[2]) || 1000;
const few = await print(labels / 10);
const { msPerLabel, busiestMs, peakMegabytes, clickMs } = await print(labels);
const sorted = clickMs.toSorted((a, b) => a - b);
console.log(
  `${labels} labels from a window to one PDF: ${msPerLabel.toFixed(1)} ms a label, ` +
    `${(msPerLabel / busiestMs).toFixed(2)} times its slowest step (${busiestMs.toFixed(1)} ms)`,
);
console.log(
  `Peak memory ${peakMegabytes.toFixed(0)} MB, ${(peakMegabytes / few.peakMegabytes).toFixed(2)} times that of ${labels / 10} labels`,
);
console.log(
  `A click is heard after ${sorted[sorted.length >> 1]!.toFixed(0)} ms, at most ${sorted.at(-1)!.toFixed(0)} ms`,
);
