/*
 * Measures how quickly a label with 500 objects follows the hand and the keyboard. One object is
 * first dragged five times, then a text is edited, and at last all objects are dragged together.
 * The first part sends input through the browser and traces the work of the page; the others
 * dispatch events inside the page and time them with frameOf. The button stays pressed at the end,
 * so a step that needs a free pointer has to come before.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Tavrel } from '../e2e/tavrel';
import { wait } from '../src/lib/promises';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { figure } from './figures';
import { longestWork } from './frames';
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
/**
 * Exists in the page only, put there by the script above; functions given to evaluate() can call
 * it because they run there.
 */
declare const frameOf: (act: () => unknown) => Promise<number>;
await design.showTab('Design');
const desk = await design.see('#label');

/**
 * A step goes half as far down as to the right: step 100 is 100 pixels right of the label's middle
 * and 50 below it.
 */
const pointer = (type: string, step: number, more: object = {}) =>
  design.send('Input.dispatchMouseEvent', { type, x: desk.x + step, y: desk.y + step / 2, ...more });
const held = { button: 'left', buttons: 1, clickCount: 1 };

/** How long the page works at a stretch while a hand presses, moves on whether the page keeps up or not, and lets go. */
const drag = async () => {
  await pointer('mouseMoved', 0);
  await wait(300);
  const pressed = await longestWork(app, design, async () => {
    await pointer('mousePressed', 0, held);
    await wait(150);
  });
  const dragged = await longestWork(app, design, async () => {
    // The moves go out every 8 ms without waiting for answers. These are awaited before the trace
    // ends, or the work on late moves could be missed.
    const steps: Promise<unknown>[] = [];
    for (let step = 1; step <= 100; step++) {
      steps.push(pointer('mouseMoved', step, held));
      await wait(8);
    }
    await Promise.all(steps);
  });
  const released = await longestWork(app, design, async () => {
    await pointer('mouseReleased', 100, held);
    await wait(150);
  });
  await design.key('Escape');
  return { pressed, dragged, released };
};

const drags: Awaited<ReturnType<typeof drag>>[] = [];
for (let time = 0; time < 5; time++) drags.push(await drag());
for (const part of ['pressed', 'dragged', 'released'] as const) {
  // The five drags match the five runs of figure(), each of which takes one time out of the array.
  // With fewer drags pop() would have nothing to give.
  const times = drags.map((each) => each[part]);
  await figure(`Longest frame while one of 500 objects is ${part}`, 'ms', async () => times.pop()!);
}

const isTyping = () => design.evaluate(() => document.activeElement?.matches('textarea') ?? false);
// Double-clicks from the middle to the right until a text opens for typing. On a label 600 pixels
// wide the 16th and last try is 300 pixels from the middle.
for (let x = desk.x; !(await isTyping()); x += 20) {
  if (x > desk.x + desk.width / 2) throw new Error('No text on the label');
  await design.clickAt(x, desk.y, { count: 2 });
}
await figure('From a key to its letter on the label', 'ms', () =>
  design.evaluate(() => {
    const field = document.querySelector<HTMLTextAreaElement>('[data-fabric=textarea]')!;
    // Setting the value fires no event by itself, so the input event is sent by hand.
    field.value += 'a';
    return frameOf(() => field.dispatchEvent(new Event('input')));
  }),
);

const corner = { x: desk.x - desk.width / 2 + 5, y: desk.y - 200 };
// Pulls a frame across the label, 5 pixels short of its sides, to select the objects for the last
// figure.
await design.drag(corner, { x: desk.x + desk.width / 2 - 5, y: desk.y + 200 });
await pointer('mouseMoved', 0);
await pointer('mousePressed', 0, held);
await wait(1000);
await figure('Frames for each step while all 500 are dragged', 'frames', () =>
  design.evaluate(
    async (x, y) => {
      const timeOf60 = async (act: (step: number) => unknown) => {
        const begun = performance.now();
        for (let step = 1; step <= 60; step++) await frameOf(() => act(step));
        return performance.now() - begun;
      };
      // Doing nothing 60 times shows how long 60 frames last on this computer. If that takes 1000
      // ms and the drag 1500, the figure is 1.5; about 1 means that the page kept up.
      const idle = await timeOf60(() => {});
      const dragging = await timeOf60((step) =>
        document.dispatchEvent(
          new MouseEvent('mousemove', {
            clientX: x + step,
            clientY: y + step / 2,
            buttons: 1,
            bubbles: true,
          }),
        ),
      );
      return dragging / idle;
    },
    desk.x,
    desk.y,
  ),
);

await app.stop();
rmSync(folder, { recursive: true, force: true });
