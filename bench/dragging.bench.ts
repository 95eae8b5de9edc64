import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel } from '../e2e/tavrel';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { figure } from './figures';
import { enlarged } from './largeDesign';

// Working on a label of 500 objects: how long the page is busy with each step of a drag, and with a letter.

const folder = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const path = join(folder, 'Large.tqc');
const example = readFileSync(join(import.meta.dirname, '../examples/Product label.tqc'), 'utf8');
writeFileSync(path, appSavedRecordToJSON(enlarged(appSavedRecordFromJSON(example), 500, 1000)));

const app = new Tavrel({ args: [path], headless: !process.env.DISPLAY });
await app.started;
const design = await app.design('Large', null);

// The transform of these files names functions through a helper that the page doesn't have.
await design.send('Runtime.evaluate', {
  expression: `
    globalThis.__name = (named) => named;
    /** Acts and waits for the next frame; resolves with the time that the page worked on both. */
    globalThis.frameOf = async (act) => {
      // Asked for first, its callback comes before those that draw.
      const drawn = new Promise((done) =>
        requestAnimationFrame(() => {
          const begun = performance.now();
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => done(performance.now() - begun);
          port2.postMessage(0);
        }),
      );
      const begun = performance.now();
      act();
      const acted = performance.now() - begun;
      return acted + (await drawn);
    };`,
});
declare const frameOf: (act: () => unknown) => Promise<number>;
await design.showTab('Design');
const desk = await design.see('#label');

/** Drags what stands there, a step in each frame: how long the page worked on the longest, and how many it took. */
const drag = (x: number, y: number) =>
  design.evaluate(
    async (startX, startY) => {
      const fire = (target: EventTarget, type: string, step: number) =>
        target.dispatchEvent(
          new MouseEvent(type, {
            clientX: startX + step,
            clientY: startY + step / 2,
            buttons: type === 'mouseup' ? 0 : 1,
            bubbles: true,
            cancelable: true,
          }),
        );
      fire(document.querySelector('.upper-canvas')!, 'mousedown', 0);
      // A hand takes a moment until it moves.
      await new Promise((moving) => setTimeout(moving, 100));
      const times: number[] = [];
      const begun = performance.now();
      for (let step = 1; step <= 60; step++)
        times.push(await frameOf(() => fire(document, 'mousemove', step)));
      const perStep = (performance.now() - begun) / 60;
      fire(document, 'mouseup', 60);
      return { longest: Math.max(...times), perStep };
    },
    x,
    y,
  );

await figure(
  'Longest frame while one of 500 objects is dragged',
  'ms',
  async () => (await drag(desk.x, desk.y)).longest,
);

const isTyping = () => design.evaluate(() => document.activeElement?.matches('textarea') ?? false);
for (let x = desk.x; !(await isTyping()); x += 20) {
  if (x > desk.x + desk.width / 2) throw new Error('No text on the label');
  await design.clickAt(x, desk.y, { count: 2 });
}
await figure('From a key to its letter on the label', 'ms', () =>
  design.evaluate(() => {
    const field = document.querySelector<HTMLTextAreaElement>('[data-fabric=textarea]')!;
    field.value += 'a';
    return frameOf(() => field.dispatchEvent(new Event('input')));
  }),
);

const corner = { x: desk.x - desk.width / 2 + 5, y: desk.y - 200 };
await design.drag(corner, { x: desk.x + desk.width / 2 - 5, y: desk.y + 200 });
await figure(
  'From step to step while all 500 are dragged',
  'ms',
  async () => (await drag(desk.x, desk.y)).perStep,
);

await app.stop();
rmSync(folder, { recursive: true, force: true });
