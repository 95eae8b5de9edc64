/*
 * Measures how long a design takes to open and how smoothly a large one can be zoomed and
 * scrolled. The home window asks for each design, and the new window tells by a mark when it is
 * ready. The three examples are opened and closed again for every run, while the large design is
 * opened once and stays for the measurements of its frames.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel, type TestWindow, until } from '../e2e/tavrel';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { figure } from './figures';
import { longestWork } from './frames';
import { enlarged } from './largeDesign';

const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const example = (name: string) => join(import.meta.dirname, '../examples', name);
const app = new Tavrel({ headless: !process.env.DISPLAY });
await app.started;
const home = await app.home();
await until(() => home.evaluate(() => document.title === 'Tavrel'), 'Home did not open');

/** Opens a design; gives its window and the time until it can be worked with. */
const open = async (filePath: string): Promise<{ design: TestWindow; time: number }> => {
  // The targets open beforehand are remembered, so the new window is the one that isn't among
  // them, whatever its title.
  const known = new Set((await app.openWindows()).map(({ targetId }) => targetId));
  // The request isn't awaited, for only its start is wanted here. Each window's clock begins at
  // its own timeOrigin, so both sides add theirs: a start at 10,000 + 5,000 and a mark at 15,200 +
  // 700 make 900 ms.
  const begun = await home.evaluate((path) => {
    void fetch('/rpc/openDesign', { method: 'POST', body: JSON.stringify({ filePath: path }) });
    return performance.timeOrigin + performance.now();
  }, filePath);
  const design = await app.window('the new one', ({ targetId }) => !known.has(targetId));
  const ready = () => {
    const [mark] = performance.getEntriesByName('design ready');
    return mark && performance.timeOrigin + mark.startTime;
  };
  return { design, time: (await until(() => design.evaluate(ready), 'The design did not open')) - begun };
};

for (const name of ['Address label.tqc', 'Shipping label.tqc', 'Badge.tqc'])
  await figure(`${name} until it can be worked with`, 'ms', async () => {
    const { design, time } = await open(example(name));
    await design.clickClose();
    // A window still on its way out would take processor time from the next run.
    await until(
      async () => !(await app.openWindows()).some(({ targetId }) => targetId === design.id),
      'The design did not close',
    );
    return time;
  });

const large = join(folder, 'Large.tqc');
writeFileSync(
  large,
  appSavedRecordToJSON(
    enlarged(appSavedRecordFromJSON(readFileSync(example('Product label.tqc'), 'utf8')), 200, 1000),
  ),
);
const { design, time } = await open(large);
await figure('200 objects and 1000 rows until they can be worked with', 'ms', async () => time, 1);

// The transform of these files names functions through a helper that the page doesn't have.
await design.send('Runtime.evaluate', { expression: 'globalThis.__name = (named) => named' });

/** Does something in each of 60 frames; gives the longest time that the page worked on one. */
const longestFrame = (action: 'zoom' | 'scroll') =>
  longestWork(app, design, () =>
    design.evaluate(async (wanted) => {
      const desk = document.getElementById('label')!;
      const button = (name: string) => document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!;
      // The button changes every ten frames, so there are as many clicks in as out. Scrolling goes
      // from 0 to 295 pixels. The wait at the end gives each step a frame of its own.
      for (let frame = 0; frame < 60; frame++) {
        if (wanted === 'scroll') desk.scrollTop = frame * 5;
        else button(frame % 20 < 10 ? 'Zoom In' : 'Zoom Out').click();
        await new Promise(requestAnimationFrame);
      }
    }, action),
  );

await figure('Longest frame while zooming 200 objects', 'ms', () => longestFrame('zoom'), 3);
// At the fitting zoom there is nothing to scroll.
await design.evaluate(() => {
  for (let i = 0; i < 20; i++) document.querySelector<HTMLElement>('[aria-label="Zoom In"]')!.click();
});
await figure('Longest frame while scrolling 200 objects', 'ms', () => longestFrame('scroll'), 3);

await app.stop();
rmSync(folder, { recursive: true, force: true });
