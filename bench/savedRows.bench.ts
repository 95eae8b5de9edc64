/*
 * Waits until a long list is imported, then saves its design with Ctrl+S, timing the save and
 * sampling memory meanwhile.
 */
import { statSync } from 'node:fs';
import { until } from '../e2e/tavrel';
import { figure } from './figures';
import { openLongList } from './longList';
import { memoryOf, processTree } from './processes';

// A design is saved that has 100,000 rows of 20 columns.

const { design, window, end } = await openLongList();
const isImported = () => performance.getEntriesByName('rows imported').length > 0;
await until(() => window.evaluate(isImported), 'No rows', undefined, 60_000);

let peak = 0;
await figure(
  'A design with 100,000 rows is saved',
  'ms',
  async () => {
    const { mtimeMs } = statSync(design);
    const before = memoryOf(processTree(process.pid));
    const begun = performance.now();
    await window.press('Ctrl+S');
    // A new modification time ends the wait, so the 20 ms pause limits the precision. The peak is
    // not reset between runs and keeps the largest growth.
    while (statSync(design).mtimeMs === mtimeMs) {
      peak = Math.max(peak, memoryOf(processTree(process.pid)) - before);
      await new Promise((done) => setTimeout(done, 20));
    }
    return performance.now() - begun;
  },
  3,
);
await figure('Memory that this takes', 'MB', async () => peak, 1);
await end();
