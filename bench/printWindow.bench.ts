import { ParcelPrint } from './parcelPrint';
import { threadTimes } from './processes';

// How evenly the processes share a print's work, and how soon the window hears its user meanwhile.

const LABELS = 1000;

const parcels = await ParcelPrint.open(LABELS);
const { design, pids } = parcels;
// The transform of these files names functions through a helper that the page doesn't have.
await design.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });
await design.evaluate(() => {
  const delays: number[] = [];
  Object.assign(globalThis, { delays });
  addEventListener('mousedown', ({ timeStamp }) => delays.push(performance.now() - timeStamp), true);
});
const before = threadTimes(pids);
const ms = await parcels.print(() => design.clickAt(5, 300));
const busiest = Math.max(...[...threadTimes(pids)].map(([thread, time]) => time - (before.get(thread) ?? 0)));
const clicks = await design.evaluate(() => (globalThis as unknown as { delays: number[] }).delays);
await parcels.stop();
clicks.sort((a, b) => a - b);
console.log(
  `${LABELS} labels from a window to one PDF: ${(ms / LABELS).toFixed(1)} ms a label, ` +
    `${(ms / busiest).toFixed(2)} times its slowest step (${(busiest / LABELS).toFixed(1)} ms)`,
);
console.log(
  `A click is heard after ${clicks[clicks.length >> 1]!.toFixed(0)} ms, at most ${clicks.at(-1)!.toFixed(0)} ms`,
);
