/*
 * Lets windows, the browser and the whole program end at bad moments, and checks what is kept and
 * what the user is told. Most tests work on a fresh copy of a design, make the mishap happen at a
 * known point and then look at the windows or the file. Where something must not happen, they wait
 * for a while first, as its absence right away would prove little.
 */
import { copyFileSync, mkdtempSync, readFileSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { cityDesign } from './designs';
import { startTavrel, Tavrel, type TestWindow, testFolder, until } from './helper';
import { showTrueSize } from './printed';
import { argox, simulatedUsb } from './usb';

/** A design with objects, in a folder of its own. */
const design = (): string => {
  // Each call makes a new folder, so that tests can write to the file without disturbing each
  // other or the example.
  const path = join(mkdtempSync(join(tmpdir(), 'designs-')), 'a.tqc');
  copyFileSync(join(import.meta.dirname, '..', 'examples', 'hello.tqc'), path);
  return path;
};

/** What is typed last has no time to be stored. */
const typeAndClose = (window: TestWindow) =>
  window.evaluate(() => {
    // Typing and closing happen in one call inside the page. Two calls would leave a gap in which
    // the program could take over the text.
    document.execCommand('insertText', false, '3');
    globalThis.close();
  });

test('a window that is closed while a number is typed asks about it', async () => {
  const app = await startTavrel({ args: [design()] });
  const window = await app.design('a.tqc');
  await window.click('Copies');
  // The typed 3 replaces the old number.
  await window.press('Ctrl+A');
  await typeAndClose(window);
  await window.see('There are unsaved changes.');
});

test('a window that is closed while a text is typed on the label asks about it, and saves it', async () => {
  const path = design();
  const app = await startTavrel({ args: [path] });
  const window = await app.design('a.tqc', 'Design');
  const { x, y } = await showTrueSize(window, 788, 300);
  // A double click opens the text for typing, and the 3 takes the place of all of it.
  await window.clickAt(x - 310, y - 75, { count: 2 });
  await typeAndClose(window);
  await window.see('There are unsaved changes.');
  await window.click('Save');
  // The file is read only after the program has ended, when nothing can be writing to it any more.
  await app.ended;
  expect(JSON.parse(readFileSync(path, 'utf8')).canvasRecord.objects[0].config.text).toBe('3');
});

test('a window that is closed while a cell of its table is typed asks about it, and saves it', async () => {
  const path = cityDesign(mkdtempSync(join(tmpdir(), 'designs-')));
  const app = await startTavrel({ args: [path] });
  const window = await app.design('Cities', 'Data');
  await window.click('New Table');
  await window.see('Table Editor');
  // Saved once with the new table, so that the cell typed later is the change that is asked about.
  await window.press('Ctrl+S');
  // The values of the first row, or none as long as the file has no row.
  const cells = () => Object.values(JSON.parse(readFileSync(path, 'utf8')).dataImport.data[0] ?? {});
  await until(async () => cells().length > 0, 'The table was not saved');
  await window.click('Ingrid');
  await window.press('F2');
  await typeAndClose(window);
  await window.see('There are unsaved changes.');
  await window.click('Save');
  await app.ended;
  expect(cells()).toContain('3');
});

test('a saved design opens again after the browser died, and tells which changes are lost', async () => {
  const app = await startTavrel({ args: [design()] });
  const before = await app.design('a.tqc');
  await before.fill('Copies', '3');
  await before.press('Ctrl+S');
  // Only after this message is the window known by its file. Killing the browser earlier would
  // test something else.
  await until(
    async () => app.messages.some(({ name }) => name === 'windowFiledUnderPath'),
    'The design was not saved',
  );
  await before.fill('Copies', '4');
  // The dots around the name mark unsaved changes. Seeing them makes sure that the 4 has been
  // noticed before the browser dies.
  await app.design('•a.tqc•');
  // Only the browser is killed. The program itself goes on and has to open the design again.
  process.kill(app.browser, 'SIGKILL');
  const after = await until(async () => {
    const found = await app.design('a.tqc').catch(() => null);
    // The window from before may still be found for a moment and doesn't count; neither does null,
    // which stands for no window yet.
    return found !== before && found;
  }, 'The design did not open again');
  await after.see('Changes since the last save are lost');
  const copies = await after.evaluate(() => {
    const labels = [...document.querySelectorAll('label')];
    const field = labels.find(({ textContent }) => textContent === 'Copies')?.control;
    return (field as HTMLInputElement | undefined)?.value;
  });
  // The 3 was saved, the 4 was not.
  expect(copies).toBe('3');
});

test('after a sudden end, whoever printed by hand reads once which labels are left', async () => {
  const usb = simulatedUsb(argox);
  const data = Array.from({ length: 400 }, (_, row) => ({ CITY: `City ${row + 1}` }));
  const path = cityDesign(testFolder(), { header: ['CITY'], data, selectedRow: 0 });
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design('Cities');
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.fill('Data Rows', '101-400');
  await window.click('Print');
  let labels = 0;
  // Each label has one picture command, so cutting the text at it gives one piece more than there
  // are labels. The sum is kept outside, as each call adds what has arrived since the last one.
  const count = () => {
    const texts = usb.takeTransfers('A1').map(({ bytes }) => bytes.toString('latin1'));
    labels += texts.join('').split('GW0,0,').length - 1;
    return labels;
  };
  // Far from the 300 that were asked for, so the program is killed in the middle of its work.
  await until(async () => count() >= 5, 'No labels');
  app.process.kill('SIGKILL');
  await app.ended;
  // The same data folder is used again, in which the program finds what it had noted about the
  // print.
  const again = await startTavrel({ data: app.data, env: usb.env });
  const home = await again.home();
  await home.see('Labels Missing');
  const told = /(\d+) of 300 labels have come out(, and the next one may have)?\. Left: rows (\d+)-400/;
  const [text, out, next, left] = told.exec(again.log('main.log')) ?? [];
  await home.see(text ?? 'which are left');
  // Rows began at 101. If 7 have come out, those were 101 to 107, and 108 is the first one left.
  expect(Number(left)).toBe(101 + Number(out));
  // The program may be unsure about one label, and has to say so. With 7 told and 8 counted, the
  // words about the next one must be there; it may not claim more than were counted.
  expect(Number(out) + (next ? 1 : 0)).toBeGreaterThanOrEqual(count());
  expect(Number(out)).toBeLessThanOrEqual(count());
  await home.click('OK');
  await home.seeNot('Labels Missing');
  await wait(500);
  // Killed again, now after the message was closed: that it has been read must be stored by then,
  // or it would come back at the third start.
  again.process.kill('SIGKILL');
  await again.ended;
  const third = await startTavrel({ data: app.data, env: usb.env });
  await (await third.home()).see('New Label');
  await wait(500);
  await (await third.home()).seeNot('Labels Missing');
});

test('a link to an open design leads to its window', async () => {
  const path = design();
  const link = `${path}.link.tqc`;
  symlinkSync(path, link);
  const app = await startTavrel({ args: [path] });
  await app.design('a.tqc');
  // A second start with the same data folder hands the link over to the running program and ends
  // with 0.
  expect(await new Tavrel({ data: app.data, args: [link] }).ended).toBe(0);
  // Long enough for a second window to open.
  await wait(500);
  expect(await app.openWindows()).toHaveLength(1);
});

test('a design that is open keeps its file when another window is saved', async () => {
  const path = design();
  const app = await startTavrel({ args: [path] });
  const window = await app.design('a.tqc');
  await window.press('Ctrl+N');
  const untitled = await app.design('Untitled');
  await untitled.seeNot('Loading...');
  await untitled.press('Ctrl+S');
  await untitled.fill('Name', path);
  await untitled.press('Enter');
  await untitled.click('Replace');
  // Agreeing to replace the file is not enough while another window has it open. The dialog then
  // comes back, so that another name can be given.
  await untitled.see('a.tqc is open in another window');
  await untitled.press('Enter');
  await untitled.see('Save Design File');
  expect(readFileSync(path, 'utf8')).toContain('TAVREL-0001');
});

test('a double click begins one label', async () => {
  const app = await startTavrel();
  const home = await app.home();
  await home.click('New Label', { count: 2 });
  await app.design('Untitled');
  await wait(500);
  // The home window and one new label.
  expect(await app.openWindows()).toHaveLength(2);
});

test('a window that hangs can be closed, while another one works', async () => {
  const app = await startTavrel({ args: [design()] });
  const hanging = await app.design('a.tqc');
  await hanging.click('[aria-label=Home]');
  const home = await app.home();
  await hanging.evaluate(() => {
    // The loop starts in a timer, so that this call can still return. Run directly, it would block
    // the page before the test got its answer.
    setTimeout(() => {
      for (;;);
    });
  });
  await home.click('[aria-label=Settings]');
  await home.see('Full color');
  // The browser closes only a page that nobody holds.
  const isLetGo = () => app.log('main.log').includes('does not respond');
  await expect.poll(isLetGo, { timeout: 40_000 }).toBe(true);
  // Sent to the browser and not to the page, which can't answer any more.
  await app.send('Target.closeTarget', { targetId: hanging.id });
  await until(async () => (await app.openWindows()).length === 1, 'The window stays');
});
