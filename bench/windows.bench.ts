/*
 * Measures starts of the program, the opening of further windows, the memory they take and the
 * transfer of 10 MB in both directions. The start times use programs of their own that are stopped
 * again, while the later figures share one running program and its Home window. Those figures
 * depend on their order, because the windows left open count in the memory.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel, type TestWindow, until } from '../e2e/tavrel';
import { figure } from './figures';
import { memoryOf, processTree } from './processes';

const headless = !process.env.DISPLAY;
const start = async (data?: string) => {
  // Wall clock time, because it is compared with a moment that the page reports.
  const begun = Date.now();
  const app = new Tavrel({ headless, data });
  await app.started;
  const home = await app.home();
  return { app, home, begun };
};

/** When the window first showed something, by the clock. */
const paintedAt = (window: TestWindow): Promise<number> =>
  until(
    () =>
      window.evaluate(() => {
        // Before the first paint there is no entry, so the result is undefined and the question is
        // repeated. A time origin of 1,000,000 and a paint at 250 give 1,000,250.
        const paint = performance.getEntriesByName('first-contentful-paint')[0];
        return paint && performance.timeOrigin + paint.startTime;
      }),
    'Nothing was painted',
  );

const startTime = async (data?: string) => {
  const { app, home, begun } = await start(data);
  const time = (await paintedAt(home)) - begun;
  await app.stop();
  return time;
};

await figure('First start ever, to the painted window', 'ms', () => startTime());

const data = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
// This untimed start fills the folder, so that the timed ones find it used.
await startTime(data);
await figure('Later start, to the painted window', 'ms', () => startTime(data));
rmSync(data, { recursive: true, force: true, maxRetries: 5 });

const { app, home } = await start();
await paintedAt(home);

/** Opens one more design window and gives it with the moment of its first paint. */
const openDesign = async (): Promise<{ window: TestWindow; time: number }> => {
  const before = new Set((await app.openWindows()).map(({ targetId }) => targetId));
  const begun = await home.evaluate(() => {
    // Not awaited, so that the moment of the request is returned at once.
    void fetch('/rpc/newWindow', { method: 'POST', body: '{}' });
    return performance.timeOrigin + performance.now();
  });
  // The new window is the one whose id was not in the list before.
  const window = await app.window('the new one', ({ targetId }) => !before.has(targetId));
  return { window, time: (await paintedAt(window)) - begun };
};

const memory = async (): Promise<number> => memoryOf(processTree(app.process.pid!));

const canMeasureMemory = process.platform === 'linux';
if (canMeasureMemory) await figure('Memory with one window', 'MB', memory, 1);
await figure('Further window, to its first paint', 'ms', async () => {
  const { window, time } = await openDesign();
  await home.evaluate(() => undefined);
  await window.clickClose();
  return time;
});
if (canMeasureMemory) {
  // The timed windows were closed again, so Home and these two make three.
  await openDesign();
  await openDesign();
  await figure('Memory with three windows', 'MB', memory, 1);
}

/** Sends a picture of 10 MB as bytes and reads it back. */
const exchange = () =>
  home.evaluate(async () => {
    // Bytes wrap at 256: index 37 gives 259, stored as 3.
    const picture = new Uint8Array(10 * 1024 * 1024).map((_, index) => index * 7);
    const begun = performance.now();
    const written = await fetch('/desktop/writeTemp?extension=bin', { method: 'POST', body: picture });
    const path = await written.json();
    const sent = performance.now();
    await (await fetch(`/desktop/read?${new URLSearchParams({ path })}`)).arrayBuffer();
    return { toMain: sent - begun, toPage: performance.now() - sent };
  });
await figure('10 MB from a window to the main process', 'ms', async () => (await exchange()).toMain);
await figure('10 MB from the main process to a window', 'ms', async () => (await exchange()).toPage);

await app.stop();
