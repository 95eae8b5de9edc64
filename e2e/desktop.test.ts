/*
 * Tests the desktop shell alone, with a small program and page instead of the application. The
 * bundles are built once before the tests; then each test starts the program, and most of them
 * talk to it through the page: `call` waits for an answer, while `ask` leaves a dialog open that
 * the test works by mouse and keyboard before `answer` collects the result. The program also keeps
 * a list of events, from which tests read what the shell reported. The later tests kill pages,
 * browsers and programs, or put scripts in the browser's place, to see how the shell copes.
 */
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { build } from 'esbuild';
import { beforeAll, expect, test } from 'vitest';
import { type StartOptions, startTavrel, Tavrel, type TestWindow, until } from './helper';
import { obstacles } from './obstacles';

/**
 * `resolve` lets TAVREL_OUT be an absolute path or one relative to the project; without it the
 * fonts come from `dist`.
 */
const out = resolve(import.meta.dirname, '..', process.env.TAVREL_OUT ?? 'dist');
const source = join(import.meta.dirname, 'desktop');
const built = join(import.meta.dirname, '..', 'test-results', 'desktop-program');

beforeAll(async () => {
  const common = { bundle: true, format: 'esm', logLevel: 'warning' } as const;
  // The bundles don't depend on each other and are built side by side. The reader for TIFF files
  // leaves its packages outside and loads them when it runs.
  await Promise.all([
    build({
      ...common,
      entryPoints: [join(source, 'main.ts')],
      outfile: join(built, 'main.js'),
      platform: 'node',
    }),
    build({
      ...common,
      entryPoints: [join(source, '../../src/desktop/main/tiffReader.ts')],
      outfile: join(built, 'tiffReader.js'),
      platform: 'node',
      packages: 'external',
    }),
    build({ ...common, entryPoints: [join(source, 'page.ts')], outfile: join(built, 'page/assets/page.js') }),
    build({
      ...common,
      entryPoints: [join(source, '../../src/desktop/window/message.ts')],
      outfile: join(built, 'message.js'),
    }),
  ]);
  // This has to wait for the builds: `copyFileSync` creates no folders, and `page` comes into
  // being with the script that is written into it.
  copyFileSync(join(source, 'index.html'), join(built, 'page/index.html'));
  // Where the application has them: on a computer without fonts the browser needs them.
  cpSync(join(out, 'fonts/google/SourceSansPro'), join(built, '../fonts'), { recursive: true });
});

const program = join(built, 'main.js');

/**
 * `options` follows `program`, so a test may replace it. A start counts as done when the page's
 * script has set `desktop`, since every later call goes through it.
 */
const start = async (options: StartOptions = {}) => {
  const app = await startTavrel({ program, ...options });
  const window = await app.home();
  await window.see('Drop here');
  await until(() => window.evaluate(() => Boolean(globalThis.desktop)), 'The page did not start');
  return { app, window };
};

/** Has the shell do something and keeps what it answers until `answer`. */
const ask = (window: TestWindow, operation: string, ...values: unknown[]) =>
  window.evaluate(
    (name, payload) => {
      // The braces matter: the callback returns nothing, so `evaluate` ends at once. If it
      // returned the promise, the test would wait for a dialog that nobody answers. The next `ask`
      // overwrites `result`, so collect one answer before asking again.
      globalThis.result = desktop.callMain(name, payload);
    },
    operation,
    values,
  );
/**
 * Returns the stored promise, which `evaluate` waits for, so this is called after the keys or
 * clicks that end the dialog.
 */
const answer = (window: TestWindow) => window.evaluate(() => globalThis.result);
const call = (window: TestWindow, operation: string, ...values: unknown[]) =>
  window.evaluate((name, payload) => desktop.callMain(name, payload), operation, values);
/**
 * Each event is a list with its name first and its values after it; the filter keeps the order in
 * which they happened.
 */
const events = (window: TestWindow, name: string) =>
  call(window, 'events').then((all) => (all as unknown[][]).filter(([event]) => event === name));

test('Message box: keys choose, Escape cancels', async () => {
  const { window } = await start();
  const box = {
    title: 'Save changes?',
    message: 'There are unsaved changes.',
    buttons: ['Save', 'Cancel', "Don't Save"],
  };
  await ask(window, 'messageBox', 'this window', box);
  await window.see('Save changes?');
  expect(await obstacles(window)).toEqual([]);
  // The focus starts on Save; two tabs lead over Cancel to Don't Save, whose index is the expected
  // response 2.
  await window.press('Tab');
  await window.press('Tab');
  await window.press('Enter');
  expect(await answer(window)).toEqual({ response: 2, checkboxChecked: false });

  await ask(window, 'messageBox', 'this window', box);
  await window.see('Save changes?');
  // Escape answers with 1, the index of Cancel among the buttons, and not with a special value.
  await window.press('Escape');
  expect(await answer(window)).toEqual({ response: 1, checkboxChecked: false });
});

test('Save dialog: completes the name, asks before replacing, works by keyboard', async () => {
  const { app, window } = await start();
  const documents = join(app.data, 'home/Documents');
  mkdirSync(join(documents, 'Labels'));
  writeFileSync(join(documents, 'Labels', 'Shelf.tqc'), 'old');
  const options = {
    title: 'Save Design File',
    defaultPath: 'Shelf.tqc',
    filters: [{ name: 'Tavrel', extensions: ['tqc'] }],
  };
  await ask(window, 'saveDialog', 'this window', options);
  await window.see('Labels');
  await window.click('Files');
  // With the focus in the file list, the letter selects the entry that starts with it and Enter
  // opens the folder.
  await window.press('L');
  await window.press('Enter');
  await window.see('Shelf.tqc');
  expect(await obstacles(window)).toEqual([]);
  await window.click('Save');
  await window.see('Replace Shelf.tqc?');
  // Enter at this question must not replace the file: the dialog stays open and takes another
  // name.
  await window.press('Enter');
  await window.seeNot('Replace Shelf.tqc?');
  // 300 letters are more than the 255 bytes that common Linux file systems allow for a name.
  await window.fill('Name', 'x'.repeat(300));
  await window.press('Enter');
  await window.see('This name is too long.');
  await window.fill('Name', 'Bin 7');
  await window.press('Enter');
  // The typed name has no ending; `.tqc` comes from the filter.
  const filePath = join(documents, 'Labels', 'Bin 7.tqc');
  expect(await answer(window)).toMatchObject({ canceled: false, filePath });

  await ask(window, 'saveDialog', 'this window', options);
  await window.see('Save Design File');
  await window.press('Escape');
  expect(await answer(window)).toMatchObject({ canceled: true });

  // A name that is typed before the disk answers is kept.
  await window.evaluate(() => {
    const { fetch } = globalThis;
    // Only requests for `/stat?` are held back by half a second, so the name is typed while the
    // dialog still waits for the disk.
    globalThis.fetch = async (...request) => {
      if (String(request[0]).includes('/stat?')) await new Promise((done) => setTimeout(done, 500));
      return fetch(...request);
    };
  });
  await ask(window, 'saveDialog', 'this window', options);
  await window.fill('Name', 'Bin 8');
  await window.press('Enter');
  // The folder is Labels although the default path is a bare name: the dialog begins where the
  // last file was chosen.
  expect(await answer(window)).toMatchObject({ filePath: join(documents, 'Labels', 'Bin 8.tqc') });
});

test('Open dialogs choose files and folders', async () => {
  const { app, window } = await start();
  const documents = join(app.data, 'home/Documents');
  // The files are empty, since the dialog only lists them; c.txt is there to be filtered out.
  for (const name of ['b.csv', 'a.csv', 'c.txt']) writeFileSync(join(documents, name), '');
  mkdirSync(join(documents, 'Batch'));
  await ask(window, 'openDialog', 'this window', {
    filters: [{ name: 'Data', extensions: ['csv'] }],
    properties: ['openFile', 'multiSelections'],
  });
  await window.see('a.csv');
  await window.seeNot('c.txt');
  await window.click('Batch', { count: 2 });
  await window.see('This folder is empty.');
  expect(await obstacles(window)).toEqual([]);
  // Back to the parent folder, as the dialog now shows the empty one.
  await window.click('Documents');
  await window.fill('Name', 'missing.csv');
  await window.press('Enter');
  await window.see('missing.csv was not found.');
  // A double click answers at once with this one file, even though several could be chosen.
  await window.click('b.csv', { count: 2 });
  expect(await answer(window)).toMatchObject({ canceled: false, filePaths: [join(documents, 'b.csv')] });

  await ask(window, 'openDialog', 'this window', { properties: ['openDirectory'] });
  // A single click selects the folder without entering it, so Choose takes the selected one.
  await window.click('Batch');
  await window.click('Choose');
  expect(await answer(window)).toMatchObject({ canceled: false, filePaths: [join(documents, 'Batch')] });
  // It shows no files, which doesn't make a folder empty.
  writeFileSync(join(documents, 'Batch', 'd.csv'), '');

  // The folder that was opened, not one of its name within it.
  await ask(window, 'openDialog', 'this window', { properties: ['openDirectory'] });
  await window.click('Batch');
  // The double click enters Batch, where nothing is selected any more. Choose must then mean the
  // folder being shown, not a path like Batch/Batch.
  await window.click('Batch', { count: 2 });
  await window.see('There is no folder in here.');
  await window.click('Choose');
  expect(await answer(window)).toMatchObject({ canceled: false, filePaths: [join(documents, 'Batch')] });
});

test('A message without a window gets one of its own', async () => {
  const { app, window } = await start();
  // With the only window hidden and `null` as the parent, there is nothing on the screen to hold
  // the message.
  await call(window, 'hide', 'this window');
  await ask(window, 'messageBox', null, { type: 'error', title: 'USB Error', message: 'Please report it.' });
  const box = await app.window('the message', ({ url }) => url.includes('/message'));
  await box.see('USB Error');
  await box.press('Enter');
  expect(await answer(window)).toEqual({ response: 0, checkboxChecked: false });
  // The message's own window is gone after the answer and only the hidden one is left.
  expect(await app.openWindows()).toHaveLength(1);
});

test('A window closes only when the application says so', async () => {
  const { app, window } = await start();
  // From here on the program is asked before a window closes, and it leaves the window open.
  await call(window, 'keepOpen');
  await window.clickClose();
  await until(async () => (await events(window, 'closeRequest')).length === 1, 'The window did not ask');
  // A second click must ask again: one unanswered request may not block the ones after it.
  await window.clickClose();
  await until(
    async () => (await events(window, 'closeRequest')).length === 2,
    'The window did not ask again',
  );
  // This close comes from the program, so it takes effect without another request.
  await ask(window, 'close', 'this window');
  await until(async () => (await app.openWindows()).length === 0, 'The window stayed');
});

test('Files: real paths of dropped ones, whole writes, quick answers', async () => {
  const { app, window } = await start();
  // Umlauts, a space, `&` and `#` have to be escaped in an address. If one of them weren't, the
  // path would arrive cut short or changed.
  const path = join(app.data, 'Größe & #1.png');
  writeFileSync(path, 'picture');
  await window.drop('#target', [path]);
  await until(() => window.evaluate(() => desktop.dropped.length > 0), 'Nothing was dropped');
  expect(await window.evaluate(() => desktop.dropped)).toEqual([path]);

  // 251 letters and the 4 of `.tqc` make 255, the longest name common Linux file systems take.
  // Writing must work without needing a longer name in between.
  const longestName = join(app.data, `${'x'.repeat(251)}.tqc`);
  const large = join(app.data, 'large.csv');
  writeFileSync(large, '');
  // `truncateSync` stretches the file to 80 MiB of zeros without the test having to write them.
  truncateSync(large, 80 * 1024 ** 2);
  const seen = await window.evaluate(
    async (given, longest, largest) => {
      const { files } = desktop;
      await files.writeFile(`${given}.txt`, 'Ä text');
      await files.writeFile(longest, '');
      const temporary = await files.writeTemp(new Uint8Array([0, 255, 7]), 'bin');
      // The properties are evaluated from top to bottom. The oversized write comes first, so the
      // text read afterwards also proves that the refused write left the old content in place.
      return {
        tooMuch: await files
          .writeFile(`${given}.txt`, 'x'.repeat(201 * 1024 ** 2))
          .catch((error) => error.message),
        largeSize: (await files.readBytes(largest)).length,
        text: await files.readText(`${given}.txt`),
        bytes: [...(await files.readBytes(temporary))],
        temporary,
        exists: [files.existsSync(given), files.existsSync(`${given}x`)],
        stat: await files.stat(given),
        nothing: await files.stat(`${given}x`),
        missing: await files.readText(`${given}x`).catch((error) => error.message),
      };
    },
    path,
    longestName,
    large,
  );
  // 0, 255 and 7 are not valid UTF-8 together, so they survive only if they travel as bytes. The
  // size 7 is that of the word written at the beginning.
  expect(seen).toMatchObject({
    text: 'Ä text',
    bytes: [0, 255, 7],
    exists: [true, false],
    stat: { size: 7, kind: 'file' },
    nothing: null,
    missing: `There is no file ${path}x.`,
    tooMuch: 'This is too large to be written.',
    largeSize: 80 * 1024 ** 2,
  });
  expect(existsSync(seen.temporary)).toBe(true);
  await app.stop();
  // Temporary files belong to the running program and go when it stops.
  expect(existsSync(seen.temporary)).toBe(false);
});

test('Clipboard: text, picture, and files of the file manager', async () => {
  const { window } = await start();
  const found = await window.evaluate(async () => {
    await desktop.writeClipboardText('4 × 6');
    // With only text on the clipboard, asking for a picture must give null rather than an error.
    const text = [await desktop.readClipboardText(), await desktop.readClipboardPicture()];
    const canvas = new OffscreenCanvas(3, 2);
    // Chromium refuses to turn an `OffscreenCanvas` into a blob before it has a context; nothing
    // needs to be drawn.
    canvas.getContext('2d');
    await desktop.writeClipboardPicture(await canvas.convertToBlob());
    // 22 characters are exactly the beginning `data:image/png;base64,`, so the check doesn't
    // depend on how the picture is encoded.
    return [...text, (await desktop.readClipboardPicture())?.slice(0, 22)];
  });
  expect(found).toEqual(['4 × 6', null, 'data:image/png;base64,']);
  expect(await call(window, 'clipboardFiles', 'this window')).toEqual([]);
});

test('A field offers nothing that was typed before, and a link opens though its popup keeps the click', async () => {
  const bin = join(built, 'bin');
  mkdirSync(bin, { recursive: true });
  // This script takes the place of the system's opener, because its folder comes first in PATH. It
  // writes the address to a file instead of starting a browser.
  writeFileSync(join(bin, 'xdg-open'), '#!/bin/sh\necho "$1" > "$TAVREL_DATA/opened"\n', { mode: 0o755 });
  const { app, window } = await start({ env: { PATH: `${bin}:${process.env.PATH}` } });
  const found = await window.evaluate(() => {
    const errors: string[] = [];
    addEventListener('error', ({ message }) => errors.push(message));
    const popup = document.createElement('div');
    // The click never reaches the document by bubbling, so a listener there that waits for the
    // bubbling phase would miss the link.
    popup.addEventListener('click', (event) => event.stopPropagation());
    const link = Object.assign(document.createElement('a'), { href: 'https://example.com/help' });
    const field = document.createElement('input');
    popup.append(link, field);
    document.body.append(popup);
    // The focus has to come before the result is read: the field was made without `autocomplete`,
    // and the page is expected to switch it off.
    field.focus();
    // What the browser fills in comes without a key.
    field.dispatchEvent(new Event('keydown', { bubbles: true }));
    link.click();
    // The errors are appended to the result, so any exception from the keydown without a key makes
    // the comparison fail.
    return [field.autocomplete, ...errors];
  });
  expect(found).toEqual(['off']);
  const opened = join(app.data, 'opened');
  // The shell creates the file before `echo` fills it, so existence alone would be too early.
  await until(async () => existsSync(opened) && readFileSync(opened, 'utf8') !== '', 'The link did not open');
  expect(readFileSync(opened, 'utf8')).toBe('https://example.com/help\n');
});

test('The page reaches nothing but the program, and nothing replaces it', async () => {
  const { app, window } = await start();
  const refused = await window.evaluate(async (html) => {
    // `allSettled` waits for all three attempts and keeps their outcome, where `all` would throw
    // at the first refusal.
    const attempts = await Promise.allSettled([
      fetch('https://example.com/'),
      fetch('http://127.0.0.1:9/'),
      Object.assign(new Image(), { src: 'https://example.com/a.png' }).decode(),
    ]);
    // A file of the disk must not run as a page of the application.
    const frame = document.createElement('iframe');
    frame.src = desktop.files.fileUrl(html);
    document.body.append(frame);
    open('https://example.com/');
    open('/');
    location.href = 'https://example.com/';
    // Gives the frame, the new windows and the change of address time to take effect, if they are
    // going to.
    await new Promise((done) => setTimeout(done, 500));
    return [...attempts.map(({ status }) => status), String(Reflect.get(globalThis, 'intruder'))];
  }, writeIntruder(app.data));
  // Three refused requests, and `undefined` because the script in the frame never set its mark on
  // this page.
  expect(refused).toEqual(['rejected', 'rejected', 'rejected', 'undefined']);
  // A browser normally shows a file dropped outside a target in place of the page; the title below
  // shows that this didn't happen.
  await window.drop('Elsewhere', [join(app.data, 'intruder.html')]);
  await window.press('Ctrl+R');
  await window.press('F5');
  expect(await window.evaluate(() => document.title)).toBe('Desktop');
  await until(async () => (await app.openWindows()).length === 1, 'A foreign window stayed');
  // The browser itself is asked here, so a page that the helper doesn't list would be counted too.
  const { targetInfos } = await app.send<{ targetInfos: { type: string }[] }>('Target.getTargets');
  expect(targetInfos.filter(({ type }) => type === 'page')).toHaveLength(1);
});

test('An address that a design brings along reads no file and changes none', async () => {
  const { app, window } = await start();
  const path = join(app.data, 'kept.txt');
  writeFileSync(path, 'kept');
  const answers = await window.evaluate(async (given) => {
    const query = new URLSearchParams({ path: given });
    // A plain `fetch` sends GET, just as a picture or link in a design would. The expected 405
    // means the method is refused, and the file below must be unchanged.
    const ask = async (operation: string) => (await fetch(`/desktop/${operation}?${query}`)).status;
    return [await ask('read'), await ask('remove'), await ask('write')];
  }, path);
  expect(answers).toEqual([405, 405, 405]);
  expect(readFileSync(path, 'utf8')).toBe('kept');
});

const writeIntruder = (folder: string): string => {
  // The page would leave a mark on its parent and ask the program to quit, so running it would be
  // noticed in either case.
  const path = join(folder, 'intruder.html');
  writeFileSync(
    path,
    '<script>parent.intruder = 1; fetch("/rpc/quit", {method: "POST", body: "[]"})</script>',
  );
  return path;
};

test('Menu: opened and chosen by key, silent while a dialog is open', async () => {
  const { window } = await start();
  await call(window, 'testMenu', 'this window');
  await window.see('File');
  await window.press('Alt+F');
  // Opening the menu by key selects an entry, and the arrow moves on to the one that Enter
  // chooses.
  await window.press('ArrowDown');
  expect(await obstacles(window)).toEqual([]);
  await window.press('Enter');
  await window.press('Ctrl+Shift+S');
  await window.press('Ctrl+C');
  await window.fill('Text', 'abc');
  // A text field copies for itself.
  await window.press('Ctrl+C');
  await ask(window, 'messageBox', 'this window', { message: 'Wait' });
  await window.see('Wait');
  // The box is open now, so this shortcut must leave no event; Enter then answers the box and not
  // the menu.
  await window.press('Ctrl+Shift+S');
  await window.press('Enter');
  const chosen = (await events(window, 'chosen')).map(([, label]) => label);
  // The first entry comes from the menu, the second from its shortcut, and Copy from Ctrl+C before
  // the field had the focus. The second Ctrl+C and the shortcut during the message are missing, as
  // they should be.
  expect(chosen).toEqual(['Duplicate', 'Duplicate', 'Copy']);
});

test('A text field has its own menu', async () => {
  const { window } = await start();
  const field = () => window.evaluate(() => document.querySelector('input')?.value);
  await window.fill('Text', 'Shelf 12');
  // Select All and Cut empty the field and put its text on the clipboard; pasting twice then gives
  // the text twice. If Cut had not worked, the result would differ.
  for (const entry of ['Select All', 'Cut', 'Paste', 'Paste']) {
    await window.click('#text', { button: 'right' });
    await window.click(entry);
  }
  expect(await field()).toBe('Shelf 12Shelf 12');
});

test('Places: bounds, the smallest size, hidden and back', async () => {
  const { app, window } = await start();
  expect(await call(window, 'getBounds', 'this window')).toEqual({ x: 40, y: 30, width: 900, height: 700 });
  // 500 x 400 is below the smallest size, so the window has to grow to 800 x 600. That takes a
  // moment, hence the waiting.
  await call(window, 'setBounds', 'this window', { x: 60, y: 50, width: 500, height: 400 });
  await until(async () => {
    const { width, height } = (await call(window, 'getBounds', 'this window')) as {
      width: number;
      height: number;
    };
    return width === 800 && height === 600;
  }, 'The window stayed too small');
  // Two windows opened at the same time must not cover each other exactly.
  const others = await Promise.all([call(window, 'openWindow', ''), call(window, 'openWindow', '')]);
  const places = await Promise.all(others.map((id) => call(window, 'getBounds', id)));
  expect(places[0]).not.toEqual(places[1]);
  await call(window, 'hide', 'this window');
  expect(await call(window, 'state', 'this window')).toBe('hidden');
  await call(window, 'show', 'this window');
  expect(await call(window, 'state', 'this window')).toBe('shown');

  // One that begins out of sight has its place once it is shown.
  const place = { x: 90, y: 80, width: 850, height: 650 };
  const late = await call(window, 'openWindow', '', { bounds: place, show: false });
  await call(window, 'show', late);
  expect(await call(window, 'getBounds', late)).toEqual(place);

  // Its page tells only then that it was too small: it doesn't come up for that.
  const told = async () => (await events(window, 'bounds')).length;
  // Counted before the change, so that only an event caused by it ends the wait.
  const before = await told();
  const { windowId } = await app.send<{ windowId: number }>('Browser.getWindowForTarget', {
    targetId: window.id,
  });
  // The size is set through the browser, past the shell, which hears of it only from the page.
  await app.send('Browser.setWindowBounds', { windowId, bounds: { width: 500, height: 400 } });
  await call(window, 'hide', 'this window');
  await until(async () => (await told()) > before, 'The page did not tell its size');
  // Correcting the size of a hidden window must not bring it back to the screen.
  expect(await call(window, 'state', 'this window')).toBe('hidden');
});

test('A page that dies comes back, and the browser is started again when it is killed', async () => {
  const { app, window } = await start();
  // The crash takes the page away before it can answer, so an error from this call is expected.
  await window.send('Page.crash').catch(() => {});
  await until(
    async () => app.output.includes('has died'),
    'Nobody noticed',
    () => app.output,
  );
  // While the page is dead `evaluate` may fail; that counts as not yet instead of ending the test.
  await until(
    () => window.evaluate(() => Boolean(globalThis.desktop)).catch(() => false),
    'The page stayed dead',
  );
  // What stood on its labels isn't written down.
  const dumps = readdirSync(join(app.data, 'browser'), { recursive: true }).filter((name) =>
    String(name).endsWith('.dmp'),
  );
  expect(dumps).toEqual([]);

  const killed = app.browser;
  process.kill(killed, 'SIGKILL');
  // `app.browser` is read anew each time and changes once another process has taken over.
  await until(async () => app.browser !== killed, 'No new browser');
  const again = await app.home();
  await again.see('Drop here');
});

test('Nothing outlives a killed program, and the next start works', async () => {
  const { app } = await start();
  // SIGKILL can't be caught, so the program has no chance to end the browser itself.
  app.process.kill('SIGKILL');
  await until(async () => !isAlive(app.browser), 'The browser lives on');
  // The same data folder is used, so whatever the killed program left in it must not hinder the
  // start.
  await start({ data: app.data });
});

const isAlive = (pid: number): boolean => {
  try {
    // Signal 0 only tests whether the process exists and throws if it doesn't.
    process.kill(pid, 0);
    // A process that has ended but hasn't been collected by its parent still exists in state Z. In
    // `/proc` the state follows the name in brackets, which explains the search for `) Z `.
    return !readFileSync(`/proc/${pid}/stat`, 'utf8').includes(') Z ');
  } catch {
    return false;
  }
};

test('Later starts hand their arguments over and end', async () => {
  const { app, window } = await start();
  const names = ['a b.tqc', 'c.tqc', 'd.tqc'];
  // The same data folder makes these starts find the running program. Each must end with 0, and
  // the space in the first name shows that arguments arrive whole.
  const later = names.map((name) => new Tavrel({ program, data: app.data, args: [name] }));
  expect(await Promise.all(later.map(({ ended }) => ended))).toEqual([0, 0, 0]);
  // The file is the last argument of each start. The three run at once and may arrive in any
  // order, so they are sorted before comparing.
  const starts = (await events(window, 'start')).map(([, args]) => (args as string[]).at(-1));
  expect(starts.sort()).toEqual(names);
});

// Each script plays a browser that fails in its own way. The shell talks to the browser over
// pipes: commands go in on descriptor 3, answers come out on 4 and end with a zero byte. So one
// script reports version 137 there, and another closes both pipes but keeps running. Of the
// sandbox error only the sentence may reach the user, without the log prefix before it.
test.each([
  ['cannot run', 'exit 1', 'could not be started (exit code 1)'],
  [
    'has no sandbox',
    'echo "[752:752:0102/115850.1:ERROR:content/zygote.cc:130] No usable sandbox! Install chromium-sandbox." >&2; exit 1',
    'could not be started: No usable sandbox! Install chromium-sandbox.',
  ],
  ['is too old', `printf '{"id":1,"result":{"product":"Chrome/137.0"}}\\0' >&4; sleep 5`, 'is version 137'],
  ['obeys a policy', 'exec 3<&- 4>&-; sleep 5', 'a company policy forbids it (RemoteDebuggingAllowed)'],
  ['is a snap', 'exec /snap/bin/chromium "$@"', 'is a snap, which may not write'],
])('The user reads what to do when the browser %s', async (_, script, reason) => {
  // The length of the reason differs from row to row and gives each script a file name of its own.
  const browser = join(built, `browser-${reason.length}`);
  writeFileSync(browser, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  // `start` would wait for a window that never opens, so the program is started directly and its
  // end awaited.
  const app = new Tavrel({ program, env: { TAVREL_BROWSER: browser } });
  expect(await app.ended).toBe(1);
  expect(app.output).toContain('Tavrel needs Google Chrome, Microsoft Edge or Chromium 138 or newer');
  expect(app.output).toContain(reason);
  await app.stop();
});
