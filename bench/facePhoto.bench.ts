import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { browserSeeing } from '../e2e/cameras';
import { Tavrel, until } from '../e2e/tavrel';
import { ensureTestTools, portrait } from '../scripts/ensure.mjs';
import { figure } from './figures';

// Photos of a visitor for the badge.

if (!ensureTestTools()) process.exit(1);
const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const path = join(folder, 'Badge.tqc');
copyFileSync(join(import.meta.dirname, '../examples/Badge.tqc'), path);
const app = new Tavrel({ env: { TAVREL_BROWSER: browserSeeing(folder, portrait) }, args: [path] });
await app.started;
const design = await app.design('Badge', null);
// The transform of these files names functions through a helper that the page doesn't have.
await design.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });

// While the page works, it hears no click.
await design.send('Runtime.evaluate', {
  expression: `
    globalThis.longestWork = 0;
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longestWork = Math.max(longestWork, duration);
    }).observe({ type: 'longtask' });`,
});
declare let longestWork: number;
const longestWorkSince = () =>
  design.evaluate(() => {
    const longest = longestWork;
    longestWork = 0;
    return longest;
  });

const photos = () => app.log('renderer.log').split('a face photo in').length - 1;
const nextPhoto = async (begin: () => Promise<unknown>): Promise<number> => {
  const before = photos();
  const begun = performance.now();
  await begin();
  await until(async () => photos() > before, 'No photo');
  return performance.now() - begun;
};

// The badge has none yet, so its first one is taken as soon as the camera shows.
await figure(
  'First photo, from showing the Data tab',
  'ms',
  () => nextPhoto(() => design.showTab('Data')),
  1,
);
await figure('Longest time without hearing a click meanwhile', 'ms', longestWorkSince, 1);
await figure('Next photo', 'ms', async () => {
  await design.see('Use Photo');
  return nextPhoto(() => design.click('Use Photo'));
});
await figure('Longest time without hearing a click meanwhile', 'ms', longestWorkSince, 1);

await app.stop();
rmSync(folder, { recursive: true });
