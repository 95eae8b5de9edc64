/*
 * Starts the real program and drives its windows to check how they open, close, share settings and
 * report problems. Most designs are copies of one example in a new folder, so that tests can
 * change them without touching each other. Steps in the window are followed by polling for their
 * effect, since windows open and close in their own time.
 */
import { copyFileSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, Tavrel, type TestWindow, testFolder, until } from './helper';

const examples = join(import.meta.dirname, '..', 'examples');

/** Copies of one example under these names, in a folder of their own. */
const designs = (...names: string[]): string[] => {
  const folder = mkdtempSync(join(tmpdir(), 'designs-'));
  return names.map((name) => {
    copyFileSync(join(examples, 'hello.tqc'), join(folder, name));
    return join(folder, name);
  });
};

/** Another start of the program beside the running one: it hands over its arguments and ends. */
const startAgain = async ({ data }: Tavrel, ...args: string[]): Promise<void> => {
  // Waiting for exit code 0 shows that the second process handed over its work and did not stay as
  // another program.
  expect(await new Tavrel({ data, args }).ended).toBe(0);
};

/**
 * Calls the program from inside the page, as the page itself would. A refused call throws with the
 * text of the answer, so the test fails at the call.
 */
const ask = (window: TestWindow, name: string, payload: unknown) =>
  window.evaluate(
    async (name, payload) => {
      const response = await fetch(`/rpc/${name}`, { method: 'POST', body: JSON.stringify(payload) });
      if (!response.ok) throw new Error(await response.text());
    },
    name,
    payload,
  );

/** A step that closes its own window never ends. */
const leave = (step: Promise<void>): void => {
  // The window can vanish before the step is answered. Its rejection is swallowed here, and the
  // caller checks the effect instead.
  step.catch(() => {});
};

const titles = async (app: Tavrel) => (await app.openWindows()).map(({ title }) => title).sort();

test('a design given to a second start opens in the first program, in one window', async () => {
  const app = await startTavrel();
  await app.home();
  const [first, second] = designs('first.tqc', 'second.tqc');
  // Both starts run at the same time and both name the first design, which must still get a single
  // window.
  await Promise.all([startAgain(app, first, second), startAgain(app, first)]);
  await app.design('first');
  await app.design('second');
  await startAgain(app, first);
  // Home, first and second. A fourth window would mean that a design was opened twice.
  expect(await app.openWindows()).toHaveLength(3);
});

test('a start whose only design is missing says so and ends', async () => {
  const app = await startTavrel({ args: ['missing.tqc'] });
  const box = await app.window('the message', ({ url }) => url.includes('/message'));
  await box.see('File can not be opened');
  leave(box.clickClose());
  expect(await app.ended).toBe(0);
});

test('a missing design is told in front of the good one that opens with it', async () => {
  const [good, next] = designs('good.tqc', 'next.tqc');
  const app = await startTavrel({ args: ['missing.tqc', good] });
  const design = await app.design('good');
  await design.see('File can not be opened');
  await design.press('Enter');
  await design.seeNot('File can not be opened');
  await startAgain(app, 'missing.tqc', next);
  await (await app.design('next')).see('File can not be opened');
  // One window for each good design, so neither message got a window of its own.
  expect(await app.openWindows()).toHaveLength(2);
});

test('a message that has a window of its own moves to one that would hide it', async () => {
  const data = testFolder();
  // JSON that breaks off in the middle, so that reading the settings fails.
  writeFileSync(join(data, 'Settings'), '{"pinnedDocs": [');
  const app = await startTavrel({ data, args: designs('a.tqc') });
  await (await app.design('a.tqc')).see('Settings can not be read');
  // The design shows the message now, and its own title must be the only one left.
  await until(async () => (await titles(app)).length === 1, 'The small window stays');
});

test('a setting reaches every window at once and outlives a killed program', async () => {
  const [path] = designs('a.tqc');
  const app = await startTavrel({ args: [path] });
  const design = await app.design('a');
  await ask(design, 'showHome', null);
  const home = await app.home();
  await home.see('New');
  // The listener is set up before the setting changes and is not awaited yet. Awaiting it here
  // would block the test, since the message comes after the next call.
  const heard = home.evaluate(
    () =>
      new Promise((resolve) =>
        addEventListener('shell', (event) => {
          const { message, payload } = JSON.parse((event as CustomEvent<string>).detail);
          if (message === 'settings') resolve(payload.snapToGrid);
        }),
      ),
  );
  await ask(design, 'setSetting', { key: 'snapToGrid', value: -1 });
  expect(await heard).toBe(-1);
  // A killed program can not write anything on its way out, so the value must have reached the
  // disk before.
  app.process.kill('SIGKILL');
  await app.ended;
  expect(JSON.parse(readFileSync(join(app.data, 'Settings'), 'utf8')).snapToGrid).toBe(-1);
  const again = await startTavrel({ data: app.data });
  await again.home();
});

test('quitting asks for each changed design, and Cancel keeps what is left', async () => {
  const app = await startTavrel({ args: designs('a.tqc', 'b.tqc', 'c.tqc') });
  const windows = await Promise.all(['a.tqc', 'b.tqc', 'c.tqc'].map((name) => app.design(name)));
  for (const window of windows) await window.fill('Copies', '3');
  // A changed design has a dot at both ends of its title, and all three must have it before
  // quitting, or fewer windows would ask.
  await until(
    async () => (await titles(app)).every((title) => /^•.*•$/.test(title)),
    'Not all count as changed',
  );
  await ask(windows[0], 'quitNow', null);
  // They may have opened in any order.
  const asked = () =>
    until(async () => {
      // The windows are looked at in turn, and null makes the search start again until one of them
      // asks.
      for (const window of windows) if (await window.shows('There are unsaved changes.')) return window;
      return null;
    }, 'No window asks');
  const first = await asked();
  leave(first.click("Don't Save"));
  await until(async () => (await titles(app)).length === 2, 'The first did not close');
  const second = await asked();
  await second.click('Cancel');
  await second.seeNot('There are unsaved changes.');
  // Cancel must end the whole quitting: two designs stay, and an exit code of null shows that the
  // process still runs.
  await until(async () => (await titles(app)).length === 2, 'The other designs did not stay open');
  expect(app.process.exitCode).toBeNull();
});

test('the menu and its keys open designs and Home, and close windows', async () => {
  const [given, chosen] = designs('given.tqc', 'chosen.tqc');
  const app = await startTavrel({ args: [given] });
  const design = await app.design('given');
  await design.press('Ctrl+N');
  const untitled = await app.design('Untitled');
  await untitled.press('Ctrl+O');
  await untitled.see('Open Tavrel Document');
  await untitled.fill('Name', chosen);
  await untitled.press('Enter');
  await app.design('chosen');
  await design.click('View');
  await design.click('Home');
  await app.home();
  leave(untitled.press('Ctrl+W'));
  // The given design, the chosen one and Home are left of four windows.
  await until(async () => (await app.openWindows()).length === 3, 'The untitled design did not close');
});

test('keyboards for other scripts have the same shortcuts', async () => {
  const app = await startTavrel();
  const home = await app.home();
  /** A Russian one writes the second letter where others have the first. */
  const press = (window: TestWindow, [latin, key]: string, commands?: string[]) =>
    window.send('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      key,
      code: `Key${latin}`,
      windowsVirtualKeyCode: latin!.charCodeAt(0),
      modifiers: 2,
      commands,
    });
  await home.see('New Label');
  // The key is the Cyrillic letter, while the code and the virtual key code are those of N: "KeyN"
  // and 78. The modifier 2 stands for Ctrl.
  await press(home, 'Nт');
  const design = await app.design('Untitled');
  await design.fill('Copies', '12');
  await press(design, 'Aф', ['selectAll']);
  await design.type('3');
  // Had the shortcut not selected everything, the 12 would still be in the field beside the 3.
  expect(await design.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe('3');
});
