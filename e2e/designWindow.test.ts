/*
 * Checks what a design window promises about its file and its place on the screen: saving,
 * conflicts with other writers, closing, missing parts, and reopening. The tests take a copy of an
 * example in a folder of its own, or an empty label, and drive the window as a user would. Saving
 * is judged by the window title, where dots around the name mark unsaved changes, and by what is
 * on the disk. Switching the print log serves as the small change that makes a design unsaved.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, type TestWindow, testFolder } from './helper';

const examples = resolve(import.meta.dirname, '../examples');

/** A folder with a copy of an example. */
const copyOf = (name: string, as = name): { folder: string; path: string } => {
  // Each call asks for a folder, so tests can write next to their copy or replace it with
  // something else.
  const folder = testFolder();
  const path = join(folder, as);
  copyFileSync(join(examples, name), path);
  return { folder, path };
};

/**
 * Polls for up to five seconds, since the title follows a save or a change with some delay.
 */
const titled = (window: TestWindow, title: string) =>
  expect.poll(() => window.evaluate(() => document.title), { timeout: 5000 }).toBe(title);

/** Keeping a log of its prints is a change of the design like any other. */
const switchPrintLog = async (window: TestWindow, wanted: 'Enable' | 'Disable'): Promise<void> => {
  await window.click('[aria-label="Print Log"]');
  await window.click(`${wanted} Print Log`);
  await window.press('Escape');
  // Waits until the settings have closed, so that the next key goes to the design and not to them.
  await window.seeNot('Fixed CSV');
};

test('Saving tells the truth, also when the disk refuses', async () => {
  const { folder, path } = copyOf('hello.tqc');
  const app = await startTavrel({ args: [path] });
  const design = await app.design();
  await titled(design, 'hello.tqc');
  await switchPrintLog(design, 'Enable');
  await titled(design, '•hello.tqc•');
  await design.press('Ctrl+S');
  await titled(design, 'hello.tqc');
  expect(JSON.parse(readFileSync(path, 'utf8')).printLog.enabled).toBe(true);

  // Something else has taken the file's place.
  rmSync(path);
  // `recursive` creates the folder at `path` as well as the one inside it. The design's place is
  // then held by a folder that isn't empty.
  mkdirSync(join(path, 'in the way'), { recursive: true });
  await switchPrintLog(design, 'Disable');
  await design.press('Ctrl+S');
  await design.see(`${path} is a folder. Save again`);
  await design.press('Escape');
  // After the refused save the dots must still be there, or the user would believe the change was
  // on the disk.
  await titled(design, '•hello.tqc•');

  // A file that is gone is asked for anew, and cancelling writes nothing.
  rmSync(path, { recursive: true });
  await design.press('Ctrl+S');
  await design.see('Save Design File');
  await design.press('Escape');
  await titled(design, '•hello.tqc•');
  await design.press('Ctrl+S');
  await design.fill('Name', join(folder, 'Other.tqc'));
  await design.press('Enter');
  await titled(design, 'Other.tqc');
  // Saving under the new name must not bring the old file back either.
  expect(existsSync(path)).toBe(false);
});

test('What a colleague has saved meanwhile is not replaced unasked', async () => {
  const { folder, path } = copyOf('hello.tqc');
  const app = await startTavrel({ args: [path] });
  const design = await app.design('hello');
  const original = readFileSync(path, 'utf8');
  // One added space changes the bytes but not the meaning of the JSON, so this is the smallest
  // difference another writer can leave.
  const theirs = original.replace('"enabled":false', '"enabled": false');
  // `replace` returns the text unchanged when it finds nothing; without this check the conflict
  // below would not exist.
  expect(theirs).not.toBe(original);
  // A program that keeps copies in step writes the same again.
  writeFileSync(path, original);
  await switchPrintLog(design, 'Enable');
  // The file has been written since it was opened, yet with the same bytes, so this save must go
  // through without a question.
  await design.press('Ctrl+S');
  await titled(design, 'hello.tqc');

  writeFileSync(path, theirs);
  await switchPrintLog(design, 'Disable');
  await design.press('Ctrl+S');
  await design.see('hello.tqc was changed on another computer');
  await design.press('Escape');
  await titled(design, '•hello.tqc•');
  await design.press('Ctrl+S');
  await design.click('Save Elsewhere');
  await design.fill('Name', join(folder, 'Mine.tqc'));
  await design.press('Enter');
  await titled(design, 'Mine.tqc');
  // The design now belongs to Mine.tqc, and the other writer's version is untouched to the byte.
  expect(readFileSync(path, 'utf8')).toBe(theirs);
});

test('No way of closing a design that has no file yet loses it', async () => {
  // The copy has the ending TQT in capitals, which the program must still take for a template: it
  // opens as Untitled with unsaved changes.
  const { folder, path } = copyOf('hello.tqc', 'hello.TQT');
  const app = await startTavrel({ args: [path] });
  const design = await app.design();
  await titled(design, '•Untitled•');
  // Three ways out are tried in turn: Escape at the question, Escape in the save dialog, and a
  // real save. After the first two the window must still be open and ask again at the next close.
  await design.clickClose();
  await design.see('There are unsaved changes.');
  await design.press('Escape');
  await design.seeNot('There are unsaved changes.');
  await design.clickClose();
  await design.see('There are unsaved changes.');
  await design.click('Save');
  await design.see('Folder');
  await design.press('Escape');
  // Waits for the dialog to go, so that the next click on close meets the window itself.
  await design.seeNot('Cancel');
  await design.clickClose();
  await design.see('There are unsaved changes.');
  await design.click('Save');
  await design.fill('Name', join(folder, 'Kept.tqt'));
  await design.press('Enter');
  // The last window ends the program.
  await app.ended;
  expect(JSON.parse(readFileSync(join(folder, 'Kept.tqt'), 'utf8')).canvasRecord.objects).toHaveLength(2);
});

test('A design opens although parts of it are missing, and says which', async () => {
  const { path } = copyOf('Address label.tqc');
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  // This font id, the row 500 and the printer id each point at something that isn't there, so that
  // every one of them has its own message to show.
  saved.canvasRecord.objects[0].config.fontId = 'ComicRelief-ComicReliefBold-100-5-';
  saved.dataImport.selectedRow = 500;
  saved.printerId = 'usb-gone';
  // An object needs an entry in both lists, joined by `id` and `uuid`; with only one of them the
  // lists would differ in length.
  const picture = { id: 'logo', type: 'ELEMENT_IMAGE_DYNAMIC', config: { text: 'logo.png' } };
  saved.canvasRecord.objects.push(picture);
  saved.canvasRecord.fabricRep.objects.push({ type: 'image', uuid: 'logo', src: 'data:image/png,' });
  writeFileSync(path, JSON.stringify(saved));
  const app = await startTavrel({ args: [path] });
  const design = await app.design();
  await design.see('Printer Not Found');
  await design.click('Dismiss');
  await design.see('Missing here: Comic Relief.');
  // The selected row was 500, but the message names 200 as the end of the data.
  await design.see('The data ends at row 200');
  await design.see('Missing here: logo.png.');
  // No dots: filling the gaps while opening must not count as a change by the user.
  await titled(design, 'Address label.tqc');
});

test('A design comes back to the place at which it was left', async () => {
  const { path } = copyOf('Shipping label.tqc');
  // The scroll sizes grow with the zoom, so the four numbers together cover both zoom and
  // position.
  const place = (window: TestWindow) =>
    window.evaluate(() => {
      const desk = document.getElementById('label')!;
      return [desk.scrollWidth, desk.scrollHeight, desk.scrollLeft, desk.scrollTop];
    });
  const app = await startTavrel({ args: [path] });
  const first = await app.design('Shipping');
  for (let i = 0; i < 5; i++) await first.click('Zoom In');
  await first.evaluate(() => document.getElementById('label')!.scrollTo(123, 234));
  // The place is read back instead of being taken as 123 and 234, as the browser may limit or
  // round a scroll position.
  const left = await place(first);
  await first.press('Ctrl+S');
  await first.clickClose();
  await app.ended;

  // The second start gets the data folder of the first, so anything the program remembers there is
  // still available.
  const again = await startTavrel({ args: [path], data: app.data });
  const second = await again.design('Shipping');
  await second.seeNot('Loading...');
  // Zoom and scrolling may settle after loading, hence the polling.
  await expect.poll(() => place(second)).toEqual(left);
});

test('A design that is dropped on a window opens in its own', async () => {
  const app = await startTavrel({ args: [copyOf('hello.tqc').path] });
  const design = await app.design('hello');
  // The second design comes from another folder and lands on the first one's label; it must get a
  // window with its own title.
  await design.drop('#label', [copyOf('Badge.tqc').path]);
  await (await app.design('Badge')).see('Zoom In');
});

test('A window has the ground of its own screen until its content is there', async () => {
  const app = await startTavrel();
  const home = await app.home();
  await home.click('New Label');
  const design = await app.design();
  const groundOf = (window: TestWindow) =>
    window.evaluate(() => getComputedStyle(document.documentElement).backgroundImage);
  // The width of the sidebar is measured in the finished window and then looked for in the
  // background, where white must begin at that pixel. If the layout changes without the
  // background, this fails.
  const sidebar = await design.evaluate(() => document.getElementById('design')!.clientWidth);
  expect(await groundOf(home)).toBe('none');
  // A body with a colour of its own would hide the background of the root element behind it.
  const over = await home.evaluate(() => getComputedStyle(document.body).backgroundColor);
  expect(over).toBe('rgba(0, 0, 0, 0)');
  expect(await groundOf(design)).toContain(`rgb(255, 255, 255) ${sidebar}px`);
});
