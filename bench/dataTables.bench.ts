/*
 * Goes through the tables like a user and measures the processor time that the page spends on each
 * step. The steps depend on one another: each starts from the window and the focus that the one
 * before has left, so their order matters. First comes the choice of rows to print, then the list
 * of rows in the Data tab, and last the editor of the imported data.
 */
import { until } from '../e2e/tavrel';
import { figure } from './figures';
import { openLongList } from './longList';

// 100,000 rows of 20 columns in the tables that show them.

const { window, end } = await openLongList();
// The transform of these files names functions through a helper that the page doesn't have.
await window.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });
await window.send('Performance.enable', { timeDomain: 'threadTicks' });

/** How long the page has worked so far, without what others did on this computer meanwhile. */
const worked = async (): Promise<number> => {
  const { metrics } = await window.send<{ metrics: { name: string; value: number }[] }>(
    'Performance.getMetrics',
  );
  // The metric adds up in seconds: a rise from 1.25 to 1.262 between two readings is 12 ms of
  // work.
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
};

/** The page's work on one step and the frames in which it is drawn. */
const workOf = async (step: () => Promise<unknown>): Promise<number> => {
  const before = await worked();
  await step();
  // The first callback runs before the frame with the change is drawn, the second before the next
  // one. Without this wait, layout and painting could be missing from the figure.
  await window.evaluate(
    () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(drawn)))),
  );
  return (await worked()) - before;
};

const scroll = (distance: number) =>
  window.evaluate((by) => {
    document.querySelector('[role=grid]')!.scrollTop += by;
  }, distance);

const measureScrolling = async (table: string) => {
  for (const [way, distance] of [
    ['by the wheel', 100],
    ['a page a frame', 600],
    ['by its bar', 40_000],
  ] as const)
    await figure(
      `${table}: longest frame while scrolling ${way}`,
      'ms',
      async () => {
        // Keeps the worst of 30 steps. The position isn't reset, so the three runs by the wheel
        // cover 9,000 pixels in all, unless the table ends before.
        let longest = 0;
        for (let step = 0; step < 30; step++)
          longest = Math.max(longest, await workOf(() => scroll(distance)));
        return longest;
      },
      3,
    );
};

await until(() => window.shows('Choose Rows'), 'No rows');
await figure(
  'Rows to Print opens',
  'ms',
  () =>
    workOf(async () => {
      await window.click('[aria-label="Choose Rows"]');
      await window.see('Column A 5');
    }),
  1,
);
await measureScrolling('Rows to Print');
await figure('A row is queued', 'ms', () => workOf(() => window.press('Space')), 3);
await figure('All rows are queued', 'ms', () => workOf(() => window.click('[aria-label="All Rows"]')), 1);
await figure(
  'A row of all is left out',
  'ms',
  () =>
    workOf(async () => {
      await window.press('ArrowDown');
      await window.press('Space');
    }),
  3,
);
// With two runs, figure() prints the longer one as the middle value.
await figure(
  'Rows are sorted by a text',
  'ms',
  () => workOf(() => window.click('[aria-label="Sort by COLUMN_A"]')),
  2,
);
await figure(
  'The values of a column are offered',
  'ms',
  () => workOf(() => window.click('[aria-label="Filter COLUMN_A"]')),
  1,
);
await window.press('Escape');
await window.press('Escape');
await window.showTab('Data');
await figure('The list of rows opens', 'ms', () => workOf(() => window.click('[aria-label=Row]')), 1);
// Each round adds one 9 to those already typed, which gives the letters in the name.
for (const letters of ['9', '99', '999'])
  await figure(`Rows are searched for "${letters}"`, 'ms', () => workOf(() => window.type('9')), 1);
await window.press('Escape');
await window.click('rows.csv');
await window.see('Reload Now');
await window.click('Edit');
await window.see('Edit Imported Data');
await measureScrolling('Table editor');
await figure(
  'A cell is changed',
  'ms',
  () =>
    workOf(async () => {
      await window.press('F2');
      await window.type('x');
      await window.press('Enter');
      await window.press('Escape');
    }),
  3,
);
await end();
