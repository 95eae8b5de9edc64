/*
 * Drives the Home window as a user would, by clicks, keys and drags, to pin, order, open and
 * create designs and to change settings. The tests that need designs fill a data folder, Settings
 * included, before the program starts; the others start with nothing stored. A test then checks
 * what Home shows and, where something must last, what the program has written to Settings. The
 * program works at its own pace, so a step that changes the list or that file is followed by a
 * wait for the result, not by a single look.
 */
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, type Tavrel, type TestWindow, until } from './helper';
import { obstacles } from './obstacles';

const example = join(import.meta.dirname, '../examples/hello.tqc');
const picture =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/** Starts with these designs, each in a folder of its own, as the recent ones. */
const startWithRecent = async (...names: string[]) => {
  const data = mkdtempSync(join(tmpdir(), 'tavrel-home-'));
  // The index is the folder's name, so one name can be given twice: with 'Bin', 'Price', 'Parcel',
  // 'Price' the files are 1/Price.tqc and 3/Price.tqc, alike in name but not in path.
  const paths = names.map((name, index) => {
    const path = join(data, String(index), `${name}.tqc`);
    mkdirSync(dirname(path));
    copyFileSync(example, path);
    return path;
  });
  // Keyed by path rather than by name, so that two designs of one name keep an entry each.
  const recentDocsMeta = Object.fromEntries(paths.map((path) => [path, { pngUrl: picture }]));
  writeFileSync(join(data, 'Settings'), JSON.stringify({ recentDocs: paths, recentDocsMeta }));
  const app = await startTavrel({ data });
  return { app, home: await app.home(), paths };
};

/**
 * Reads the file anew at each call, which lets `until` poll it for a change.
 */
const settings = ({ data }: Tavrel) => JSON.parse(readFileSync(join(data, 'Settings'), 'utf8'));

/**
 * The names come in document order, which is what the tests of pinning compare.
 */
const pinnedNames = (home: TestWindow) =>
  home.evaluate(() =>
    [...document.querySelectorAll('[aria-labelledby=pinned-designs] [data-design-name]')].map(
      (name) => name.textContent,
    ),
  );

/**
 * Waits until the joined names are equal, so a missing, an additional or a swapped name keeps it
 * waiting, and the message then tells the expected order. No name given here contains a comma,
 * which would blur the comparison.
 */
const seePinned = async (home: TestWindow, ...names: string[]) => {
  const expected = names.join();
  await until(async () => (await pinnedNames(home)).join() === expected, `Not pinned in order: ${expected}`);
};

test('Designs are pinned, put in order, opened and duplicated', async () => {
  const { app, home } = await startWithRecent('Bin', 'Price', 'Parcel', 'Price');
  // Nothing is pinned yet, so the newest design is at hand.
  await home.click('Pin design');
  // The list has to hold Bin before the others are pinned, or the order checked below would depend
  // on speed.
  await seePinned(home, 'Bin');
  for (const name of ['Price', 'Parcel']) {
    await home.click(name);
    await home.click('Pin design');
  }
  // Each newly pinned design goes to the top: Bin, then Price above it, then Parcel above both.
  await seePinned(home, 'Parcel', 'Price', 'Bin');
  // An image that is broken or not yet loaded has a `naturalWidth` of 0, so this counts the
  // pictures that can really be seen.
  expect(
    await home.evaluate(() => [...document.images].filter(({ naturalWidth }) => naturalWidth > 0).length),
  ).toBe(3);

  expect(await obstacles(home)).toEqual([]);

  // The menu offers nothing that only a design has.
  await home.click('File');
  // The entries are in the shadow root of the menu's element, where a query on the document
  // doesn't reach. The function runs in the page and so uses nothing from the test around it.
  const greyEntries = () => {
    const { shadowRoot } = document.querySelector('desktop-menu')!;
    return [...shadowRoot!.querySelectorAll<HTMLElement>(':disabled')].map((entry) => entry.dataset.label);
  };
  expect(await home.evaluate(greyEntries)).toEqual(['&Save', '&Duplicate', '&Print']);
  await home.press('Escape');

  // Looks the row up each time, because a drag changes the places and an earlier position would
  // then belong to another design.
  const row = async (name: string) => home.see(name);
  // Dropped on the first row, Bin takes that place and pushes the others down: Parcel, Price, Bin
  // becomes Bin, Parcel, Price.
  await home.drag(await row('Bin'), await row('Parcel'));
  await seePinned(home, 'Bin', 'Parcel', 'Price');
  // Beside the list nothing moves.
  await home.drag(await row('Bin'), { x: 1100, y: (await row('Bin')).y + 120 });
  await seePinned(home, 'Bin', 'Parcel', 'Price');
  await home.evaluate(() => document.querySelector<HTMLElement>('[data-design-name]')?.focus());
  // The same by keyboard: Space takes the focused row up, ArrowDown moves it by one place, and the
  // second Space drops it. Bin, Parcel, Price becomes Parcel, Bin, Price.
  for (const key of ['Space', 'ArrowDown', 'Space']) await home.press(key);
  await seePinned(home, 'Parcel', 'Bin', 'Price');
  // Only base names are compared, as the folder before them differs from run to run. The file may
  // follow the list with a delay, hence the wait.
  await until(
    async () =>
      settings(app)
        .pinnedDocs.map((path: string) => basename(path))
        .join() === 'Parcel.tqc,Bin.tqc,Price.tqc',
    'The order was not kept',
  );

  // The other "Price" can't be pinned beside the first.
  await home.click('[aria-labelledby=recent-designs] [data-design-name]');
  await home.click('Pin design');
  await home.see('Two files of the same name can not be pinned together.');
  await home.press('Enter');

  await home.press('Tab');
  await home.click('Parcel');
  await (await app.design('Parcel')).see('Zoom In');
  await home.click('Duplicate');
  // The copy opens as "Untitled" and not under the name of its source.
  await (await app.design('Untitled')).see('Zoom In');
});

test('A double click opens a recent design, wherever the first click has moved it', async () => {
  // Spread out, its name takes three lines, which the first click on another one takes away.
  const long = 'Customs declaration for parcels '.repeat(5).trim();
  // The long name has 159 characters and comes first, so the rows below it move up as soon as it
  // folds.
  const { app, home } = await startWithRecent(long, 'Price', 'Parcel', 'Bin');
  for (const name of ['Price', 'Bin']) {
    await home.click(name, { count: 2 });
    await (await app.design(name)).see('Zoom In');
  }
  await home.click('[aria-labelledby=recent-designs] [class*=picture]', { count: 2 });
  // Home, Price and Bin make three windows, so the double click on the picture has added none.
  expect(await app.openWindows()).toHaveLength(3);
});

test('A pinned design that was moved is found again, and takes its old place', async () => {
  const { app, home, paths } = await startWithRecent('Bin', 'Price');
  await home.click('Pin design');
  await seePinned(home, 'Bin');
  await home.click('Price');
  await home.click('Pin design');
  await seePinned(home, 'Price', 'Bin');
  const moved = join(app.data, 'Bin 2.tqc');
  // Done while the program runs, so that Home still lists the old path and learns of the move only
  // by the click.
  renameSync(paths[0], moved);
  await home.click('Bin');
  await home.see('File can not be opened');
  await home.press('Enter');
  await home.fill('Name', moved);
  await home.press('Enter');
  await app.design('Bin 2');
  // A newly pinned design would stand first; this one has to stay second, where Bin was.
  await seePinned(home, 'Price', 'Bin 2');
});

test('Home without designs shows how to begin', async () => {
  const app = await startTavrel();
  const home = await app.home();
  await home.click('Open Design');
  await home.see('Open Tavrel Document');
  await home.press('Escape');
  await home.click('Batch Job');
  const batch = await app.design('Untitled');
  await batch.see('Zoom In');
  await batch.press('Ctrl+S');
  const path = join(app.data, 'batch.tqc');
  await batch.fill('Name', path);
  await batch.press('Enter');
  // The window takes the name of the file once it is saved, so this wait comes before the file is
  // read.
  await app.design('batch');
  expect(JSON.parse(readFileSync(path, 'utf8')).labelConfig.printerConfig.MOCK_MODE).toBe('MOCK_MODE_SAVE');
  // The saved design is now the first one that Home lists.
  await home.see('Recent Designs');
  await home.click('[aria-label="New Label"]');
  await app.design('Untitled');
  // Lists what the page of Home has loaded so far. Code that only a design needs must not be among
  // it, even after designs were opened from here.
  const loaded = await home.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  // The eight letters at a file's end stand for its content and may say anything.
  const names = loaded.map((name) => name.replace(/-.{8}\.\w+$/, ''));
  // The word boundary keeps names such as "update" out, while one that begins with "date" is
  // caught.
  expect(names.filter((name) => /designWindow|bwip|pdf|\bdate/i.test(name))).toEqual([]);
});

test('Each setting is kept, and its checkbox shows what is kept', async () => {
  const app = await startTavrel();
  const home = await app.home();
  await home.click('[aria-label=Settings]');
  await home.see('Full color');
  expect(await obstacles(home)).toEqual([]);
  // Each key is the label of a checkbox, each value what Settings must hold after a single click
  // on it. A setting whose default changes needs its value here changed, too.
  const changes = {
    'Full color': { fullColor: false },
    'Metric measurements': { metric: true },
    Ruler: { rulerEnabled: true },
    'Show Grid': { showGrid: true },
    'Snap to Grid': { snapToGrid: -1 },
    'Show Object Dimensions': { SHOW_DIMENSIONS: true },
    'USB Thermal Printers': { PRINTER_SOURCE_USB: false },
    'Show Hints': { PRINTER_SOURCE_SHOW_HINTS: false },
    'Ignore Missing Printers': { PRINTER_IGNORE_MISSING: true },
    'Send usage data to app developers': { trackUsage: false },
    'Restore saved window locations': { RESTORE_WINDOW_SIZE: false },
  };
  for (const name of Object.keys(changes)) await home.click(name);
  await home.fill('Locale', 'German (Aus');
  await home.press('Enter');
  const expected = Object.assign({ locale: 'de-AT' }, ...Object.values(changes));
  // The locale is changed last, so the other settings are compared only when it has reached the
  // file.
  await until(async () => settings(app).locale === 'de-AT', 'The locale was not kept');
  expect(settings(app)).toMatchObject(expected);
  await home.click('About');
  await home.click('Show 3rd Party Licenses');
  await home.see('3rd Party Software');
  expect(await obstacles(home)).toEqual([]);
  await home.press('Escape');
  await home.seeNot('Full color');
  await until(
    () => home.evaluate(() => document.activeElement?.getAttribute('aria-label') === 'Settings'),
    'The focus did not return to the button',
  );
});

test('In the smallest window the columns of Home keep apart, whatever the names', async () => {
  const { home } = await startWithRecent(
    'Bin',
    'A very long name of a design for the shelves in the second warehouse',
  );
  await home.click('Pin design');
  // Sets the size of the page's viewport through the browser's debugging protocol.
  await home.send('Emulation.setDeviceMetricsOverride', {
    width: 960,
    height: 600,
    deviceScaleFactor: 1,
    mobile: false,
  });
  await home.see('No Printers Detected');
  // Takes the right edge of the part of the first column that reaches furthest, less the column's
  // own. If the column ends at 480 and a name at 500, the result is 20 and the test fails; 0 or
  // less means that nothing sticks out.
  const overhang = await home.evaluate(() => {
    const [designs] = document.querySelector('main > div')!.children;
    const { right } = designs!.getBoundingClientRect();
    return (
      Math.max(...Array.from(designs!.querySelectorAll('*'), (part) => part.getBoundingClientRect().right)) -
      right
    );
  });
  expect(overhang).toBeLessThanOrEqual(0);
});
