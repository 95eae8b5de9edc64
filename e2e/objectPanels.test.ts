/*
 * Drives the object panels of a design window as a person does, and checks that what is typed,
 * chosen or dragged there reaches the label, the saved design and the undo history. Each test
 * opens its own design through openDesign, then works its window with clicks and keys. The awaited
 * saved(i) gives one object for comparison, while objects() is read at once, mostly for the values
 * before a change. Keys go to whatever has the focus, so the order of clicks, keys and waits is
 * part of what is tested.
 */
import { expect, test } from 'vitest';
import { enlarged } from '../bench/largeDesign';
import { wait } from '../src/lib/promises';
import type { Values } from '../src/lib/values';
import { obstacles } from './obstacles';
import { openDesign } from './panels';

test('A text is changed in its panel, undone and saved', async () => {
  const { design, objects, saved } = await openDesign('hello');
  // Read before anything changes: this is the font that the undo steps below must bring back.
  const { fontId } = objects()[0]!.config;
  await design.click('Hello');
  await design.fill('Text', 'Good morning');
  const titles = () =>
    ['Substring', 'Alignment', 'Anchor Point', 'Delete'].map(
      (name) => document.querySelector<HTMLElement>(`#design button[aria-label^="${name}"]`)?.title,
    );
  expect(await design.evaluate(titles)).toEqual(['Substring', 'Alignment', 'Anchor Point', 'Delete']);
  const chooseFont = async () => {
    await design.click('[aria-label=Font]');
    await design.type('no such font');
    // The mark of a wrong value shows that the field has taken the first name. Without this wait,
    // Ctrl+A could select too early, and the second name would be added to the first.
    await design.see('[aria-label=Font][aria-invalid=true]');
    await design.press('Ctrl+A');
    await design.type('sans pro bold');
    await design.press('Enter');
  };
  await chooseFont();
  expect(await saved(0)).toMatchObject({ text: 'Good morning', fontId: expect.not.stringContaining(fontId) });
  // Text and font are two steps, taken back in reverse: the first Undo returns the font and leaves
  // "Good morning", the second returns "Hello".
  await design.click('Undo');
  expect(await saved(0)).toMatchObject({ text: 'Good morning', fontId });
  await design.click('Undo');
  expect(await saved(0)).toMatchObject({ text: 'Hello', fontId });

  // The closed list has the focus, and nothing of its own to take back.
  await chooseFont();
  await design.press('Ctrl+Z');
  expect(await saved(0)).toMatchObject({ text: 'Hello', fontId });
});

test('What was typed a moment ago is saved, kept when the field is left, and undone first', async () => {
  const { design, saved } = await openDesign('hello');
  await design.click('Hello');
  await design.fill('Text', 'Saved');
  expect(await saved(0)).toMatchObject({ text: 'Saved' });

  await design.fill('Text', 'Left');
  const { x, y } = await design.see('#label');
  // A click 250 pixels below the label's point ends the selection, and the panel with Kind goes.
  // The text has to outlive the field it was typed in.
  await design.clickAt(x, y + 250);
  await design.seeNot('Kind');
  expect(await saved(0)).toMatchObject({ text: 'Left' });

  // What is typed after a pause is another step.
  await wait(1000);
  await design.click('Left');
  await design.fill('Text', 'Undone');
  await design.click('Undo');
  // If "Undone" had joined the step before it, Undo would go back beyond "Left".
  expect(await saved(0)).toMatchObject({ text: 'Left' });
});

test('A long text makes no panel wider than the sidebar, typed or listed', async () => {
  const { design } = await openDesign('hello');
  // By how many pixels the content is wider than the panel shows; 0 means that nothing sticks out.
  const overhang = () =>
    design.evaluate(() => {
      const panel = document.querySelector('#design [role=tabpanel]:has([aria-label=Objects])')!;
      return panel.scrollWidth - panel.clientWidth;
    });
  await design.click('Hello');
  // 240 letters without a space, so there is no gap between words at which the line could break.
  await design.fill('Text', 'Danube'.repeat(40));
  expect(await overhang()).toBe(0);
  // Choosing the other object takes the text out of its field and leaves it in the list, which is
  // measured next.
  await design.click('TAVREL-0001');
  await design.see('Scale');
  expect(await overhang()).toBe(0);
});

test('A word typed at a person’s pace is taken back at one go', async () => {
  const { design } = await openDesign('hello');
  await design.click('Hello');
  await design.click('[aria-label=Text]:not(button)');
  await design.press('Ctrl+A');
  for (const letter of 'world') {
    await design.key(letter);
    // The label takes each letter before the next one comes.
    await wait(200);
  }
  // The polls below wait for work in the window, which may take longer than the one second that
  // expect.poll allows by default.
  const patiently = { timeout: 20_000 };
  const text = () => design.evaluate(() => document.querySelector('textarea')!.value);
  expect(await text()).toBe('world');
  await design.press('Ctrl+Z');
  // One step for each letter would leave "worl" here. Pauses of 200 ms keep the word together,
  // while the 1000 ms further down part "one" from "two".
  expect(await text()).not.toMatch(/worl/);

  // On the label, too, and the cursor stays in the text.
  await design.click('[aria-label=Design] > :first-child');
  await design.see('[aria-label=Font]');
  const isTyping = () => design.evaluate(() => document.activeElement!.matches('[data-history]'));
  await design.key('o');
  // The first key only starts the typing. The rest waits until the text has the focus, or its
  // letters would go elsewhere.
  await expect.poll(isTyping, patiently).toBe(true);
  await design.type('ne');
  // The first letter replaces the old text: the field holds "one", not the old word with "one"
  // behind it.
  await expect.poll(text, patiently).toBe('one');
  // What is typed after a pause is another step.
  await wait(1000);
  await design.type('two');
  await expect.poll(text, patiently).toBe('onetwo');
  await design.press('Ctrl+Z');
  await expect.poll(text, patiently).toBe('one');
  await expect.poll(isTyping, patiently).toBe(true);
  await design.key('s');
  // The letter lands behind "one", so undo has left the cursor at the end of the text.
  await expect.poll(text, patiently).toBe('ones');
});

test('A typed place moves the object, and Escape or Undo brings it back', async () => {
  const { design } = await openDesign('Badge');
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  await design.click('Square');
  await design.see('[aria-label=Width]');
  // Looks the field up anew at each poll, and gives undefined while it is missing, so a panel that
  // is still being drawn only delays the answer. The result is an assertion that must be awaited.
  const shown = (field: string) =>
    expect.poll(() =>
      design.evaluate(
        (name) => document.querySelector<HTMLInputElement>(`[aria-label=${name}]`)?.value,
        field,
      ),
    );
  await shown('Width').toBe('4.000');
  await design.fill('Left', '0.5');
  await design.press('Escape');
  await shown('Left').toBe('0.000');
  await design.fill('Width', '2 in');
  await design.press('Enter');
  await shown('Width').toBe('2.000');
  // One Undo takes the width from 2.000 back to 4.000. The place given up with Escape has left no
  // step of its own that would come first.
  await design.click('Undo');
  await shown('Width').toBe('4.000');
  await shown('Left').toBe('0.000');

  // Still in the field.
  await design.fill('Left', '0.5');
  // The window is closed before Enter or Escape settles the 0.5, which must count as a change all
  // the same.
  await design.clickClose();
  await design.see('There are unsaved changes.');
});

test('A fitted text keeps the size that it is fitted to when its move is taken back', async () => {
  const { design, saved, file } = await openDesign('Badge');
  // Reads the object as it is drawn in the file, since the fitted scale is looked for there and
  // not among the settings.
  const drawn = (): Values => file().canvasRecord.fabricRep.objects[2];
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  await design.click('2027');
  await design.click('Kind');
  await design.click('Auto-Fit');
  // Awaited for its effect alone: the scale is read from the file on the next line.
  await saved(2);
  const { scaleX } = drawn();
  await design.fill('Text', 'The year two thousand and twenty-seven');
  await design.fill('Left', '0.5');
  await design.press('Escape');
  // Back to the first text, after a longer one and a move that was given up. A scale left over
  // from either would differ from the one noted above.
  await design.fill('Text', '2027');
  await saved(2);
  expect(drawn().scaleX).toBe(scaleX);
});

test('The label follows a slider on its way, which is one step for undo', async () => {
  const { design, saved, objects } = await openDesign('Badge');
  const { strokeWidth } = objects()[8]!.config;
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  await design.click('Line');
  const { x, y } = await design.see('[role=slider][aria-label=Thickness]');
  // The height that the panel shows for the line, which grows only once the new thickness is
  // drawn.
  const drawn = () =>
    design.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Height]')!.value);
  // Single mouse events, because the button has to stay down between the moves.
  const mouse = (type: string, moved: number) =>
    design.send('Input.dispatchMouseEvent', { type, x: x + moved, y, button: 'left', clickCount: 1 });
  const before = await drawn();
  await mouse('mousePressed', 0);
  // Moves until the height changes, at most 1000 times. The offset runs from 20 to 59 and starts
  // again at 20, so each event is a real move.
  for (let step = 0; (await drawn()) === before && step < 1000; step++) {
    await mouse('mouseMoved', 20 + (step % 40));
    await wait(10);
  }
  // Checked before the button is released: the label has followed the drag, not its end.
  expect(await drawn()).not.toBe(before);
  await mouse('mouseReleased', 40);
  expect((await saved(8)).strokeWidth).toBeGreaterThan(strokeWidth);
  await design.click('Undo');
  // However many moves the loop took, one Undo brings back the thickness from before the drag.
  expect(await saved(8)).toMatchObject({ strokeWidth });
});

test('By keys alone an object is chosen, changed, ordered and hidden', async () => {
  const { design, saved, objects } = await openDesign('hello');
  // Presses Tab up to 60 times until the focused element has this name, and presses nothing if it
  // has it already. The name is the aria-label or, without one, the whole text, so a row of the
  // list is "TextHello", its kind and its text run together.
  const tabTo = async (name: string) => {
    const isThere = () =>
      design.evaluate((wanted) => {
        const { ariaLabel, textContent } = document.activeElement!;
        return (ariaLabel ?? textContent) === wanted;
      }, name);
    for (let i = 0; i < 60 && !(await isThere()); i++) await design.key('Tab');
    expect(await isThere(), name).toBe(true);
  };
  await tabTo('TextHello');
  // Space picks the row up, the arrow moves it by one and Space puts it down. The text, at index 0
  // in the tests above, is therefore saved at index 1 below.
  await design.press('Space');
  await design.press('ArrowUp');
  await design.press('Space');
  await tabTo('TextHello');
  await design.press('Enter');
  await tabTo('Size');
  await design.type('30');
  await tabTo('Visibility');
  await tabTo('Always Hide');
  await design.press('Enter');
  await design.see('Always Show');
  expect(await saved(1)).toMatchObject({ text: 'Hello', calcPtSize: '30' });
  expect(objects()[1]).toMatchObject({ hideOnPrint: true });
});

test('No panel keeps anyone out, whatever kind of object it is for', async () => {
  const { design } = await openDesign('Badge');
  // The two shapes are added first, so that their panels are examined along with those of the
  // objects already there.
  for (const shape of ['Circle', 'Triangle']) {
    await design.click('Shape');
    await design.click(shape);
  }
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  const kinds = ['Circle', 'Triangle', 'Square', 'Line', 'Image', 'Dynamic Image', '2027', 'QR CODE'];
  for (const kind of kinds) {
    await design.click(kind);
    // The panel must be there before it is examined, or the check would pass on what was shown
    // before.
    await design.see('[aria-label=Delete]');
    expect(await obstacles(design), kind).toEqual([]);
  }
});

test('Five hundred objects are selected at once, and those in sight have their forms', async () => {
  const { design } = await openDesign('hello', (example) => enlarged(example, 500, 10));
  const { x, y } = await design.see('#label');
  await design.clickAt(x, y + 250);
  await design.press('Ctrl+A');
  await design.see('Selection');
  await design.see('[aria-label=Visibility]');
  const forms = await design.evaluate(() => document.querySelectorAll('[aria-label=Visibility]').length);
  // A form for each of the 500 objects would be counted here; fewer than 20 means that those out
  // of sight are not built.
  expect(forms).toBeLessThan(20);
});
