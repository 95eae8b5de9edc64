/*
 * Measures how long a CSV file takes from being dropped on an open design until its import is
 * marked as done, and what that costs in smooth frames and memory. Only the first figure does the
 * work: its five runs fill the two arrays that the later figures read, so it has to come first.
 * Start and end are both taken from the page's own clock.
 */
import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text, writeDesign } from '../e2e/designs';
import { Tavrel, until } from '../e2e/tavrel';
import { figure } from './figures';
import { memoryOf, processTree } from './processes';

// 100,000 rows of 20 columns are dropped on a design that shows one of them.

const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const design = join(folder, 'Rows.tqc');
writeDesign(design, [text('{COLUMN_A}', 0, 0)]);
const columns = Array.from({ length: 20 }, (_, index) => `Column ${String.fromCharCode(65 + index)}`);
const file = join(folder, 'rows.csv');
const writeRows = (seed: number) => {
  // Every third column from the first holds text, the others numbers: with seed 1, row 2 begins
  // with Column A 2,64,65. The seed makes the file differ from run to run.
  const rows = Array.from({ length: 100_000 }, (_, row) =>
    columns.map((name, column) => (column % 3 ? row * 31 + column + seed : `${name} ${row}`)).join(','),
  );
  writeFileSync(file, [columns.join(','), ...rows].join('\n'));
};

const app = new Tavrel({ headless: !process.env.DISPLAY, args: [design] });
await app.started;
const window = await app.design('Rows', null);
// The transform of these files names functions through a helper that the page doesn't have.
await window.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });
await window.seeNot('Loading...');

const importedAt = () =>
  window.evaluate(() => performance.getEntriesByName('rows imported').at(-1)?.startTime ?? 0);
/** The longest time between two frames since the last call. */
const longestFrame = () =>
  window.evaluate(() => {
    const page = globalThis as unknown as { longest?: number };
    const found = page.longest ?? 0;
    // The first call starts a loop that goes on for as long as the page lives; later calls only
    // read the value and reset it.
    if (page.longest === undefined) {
      let last = performance.now();
      const look = (now: number) => {
        page.longest = Math.max(page.longest ?? 0, now - last);
        last = now;
        requestAnimationFrame(look);
      };
      requestAnimationFrame(look);
    }
    page.longest = 0;
    return found;
  });

const memory = () => memoryOf(processTree(app.process.pid!));
console.log(`Memory before: ${memory().toFixed(0)} MB`);
const frames: number[] = [];
const used: number[] = [];
let seed = 0;
await figure('100,000 rows of 20 columns, from the drop to the label', 'ms', async () => {
  writeRows(++seed);
  await longestFrame();
  // The mark of the run before is still there, so only a later one counts as the end of this
  // import.
  const last = await importedAt();
  const begun = await window.evaluate(() => performance.now());
  await window.drop('#label', [file]);
  const sampling = setInterval(() => used.push(memory()), 50);
  const ended = await until(async () => {
    const time = await importedAt();
    return time > last && time;
  }, 'Nothing was imported');
  clearInterval(sampling);
  frames.push(await longestFrame());
  return ended - begun;
});
await figure('Longest time between two frames meanwhile', 'ms', async () => frames.pop()!);
await figure('Most memory of all processes', 'MB', async () => Math.max(...used), 1);
console.log(`The file has ${(statSync(file).size / 1e6).toFixed(0)} MB`);
await app.stop();
rmSync(folder, { recursive: true, force: true });
