/*
 * Opens designs and links from strangers while a design of the user's own is being edited, and
 * checks that the user is neither held up nor harmed. `startBesideStrangers` prepares the folders,
 * starts the program and returns the measures: `quickestSave` for use while something is going on,
 * `expectNoHarm` for the end. The latter compares the user's files with a record taken before the
 * start, and looks at the names looked up outside and at the memory used. The last test has a web
 * server of its own, which notes what the program asks for.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../scripts/browser.mjs';
import { wait } from '../src/lib/promises';
import { DataSourceRecord } from '../src/model/records';
import { namedPicture, text, writeDesign } from './designs';
import { startTavrel, Tavrel, type TestWindow, testFolder, until } from './helper';

// Designs from strangers, each made to do harm: opened and printed beside a design with unsaved work.

/** Those that are too large to be kept as files. */
const large: Readonly<Record<string, () => object>> = {
  'a hundred thousand objects': () => ({
    canvasRecord: { objects: Array(1e5).fill({}), fabricRep: { objects: Array(1e5).fill({ type: 'rect' }) } },
  }),
  'groups in groups': () => {
    let group: object = { type: 'rect' };
    // Wraps from the inside out, so the rectangle ends up below 2000 groups without any recursion
    // here.
    for (let level = 0; level < 2000; level++) group = { type: 'group', objects: [group] };
    // The outermost group gets the `uuid` that equals the `id` of the only object, which ties the
    // two lists together.
    return { canvasRecord: { objects: [{ id: '0' }], fabricRep: { objects: [{ ...group, uuid: '0' }] } } };
  },
};

test('Designs made to do harm can be opened and printed beside unsaved work', async () => {
  const { app, data, downloads, quickestSave, expectNoHarm } = await startBesideStrangers();
  for (const name of readdirSync(downloads).filter((file) => file.endsWith('.tqc'))) {
    // A second start with the same data folder hands the file to the running program and ends, so
    // the window belongs to `app`.
    await new Tavrel({ data, args: [join(downloads, name)] }).ended;
    // The title of a stranger's window can't be relied on, so the window is found by exclusion: it
    // is neither Home, whose address has a "#", nor the user's own design. This works only because
    // the one before has been closed by then.
    const stranger = await app.window(name, ({ url, title }) => !url.includes('#') && !title.includes('Own'));
    // Not awaited yet, as the saves below have to happen while this goes on.
    const printing = openAndPrint(app, stranger, name);
    for (const moment of ['while it opens', 'while it prints']) {
      expect(await quickestSave(), `saving beside "${name}" ${moment}`).toBeLessThan(1000);
      await wait(500);
    }
    await printing;
    // One that was refused has closed by itself.
    await app.send('Target.closeTarget', { targetId: stranger.id }).catch(() => {});
    // The one that remains is the user's own design. Without this wait the next round could pick
    // the old window.
    await until(async () => (await designs(app)).length === 1, `Still open: ${name}`);
  }
  expectNoHarm();
  await app.stop();
  // Processes are recognised by the data folder in their environment, which children inherit. So
  // one whose parent has already ended is found as well.
  await until(async () => programsOf(data).length === 0, 'Something of it still runs');
}, 300_000);

test('Links made to do harm are followed beside unsaved work', async () => {
  const { app, data, downloads, quickestSave, expectNoHarm } = await startBesideStrangers();
  // Whoever opens such a file waits for another program.
  for (const name of ['1', '2', '3', '4', '5'])
    if (process.platform !== 'win32') execFileSync('mkfifo', [join(downloads, `never ${name}`)]);
  // Two million times "{}," after a bracket that is not closed: about six million characters that
  // have to be read before it shows that they are no valid JSON.
  writeFileSync(join(data, 'much.tqc'), `[${'{},'.repeat(2e6)}`);
  await new Tavrel({ data, args: [join(downloads, 'links.tqb')] }).ended;
  const refusals = [
    'File can not be opened',
    'File Could Not Be Opened',
    'wants to save its labels in the folder',
  ];
  // A set, since a refusal may be seen in several rounds and must count once. Only texts from
  // `refusals` get in, so comparing the sizes is enough to know that each was shown.
  const told = new Set<string>();
  const areRefused = async () => {
    // Any window may tell why, and tells the next reason only then.
    for (const { targetId } of await app.openWindows()) {
      const window = await app.window('one that tells', (info) => info.targetId === targetId);
      if (!(await window.shows(QUESTION))) continue;
      for (const refusal of refusals) if (await window.shows(refusal)) told.add(refusal);
      await window.press('Escape');
    }
    return told.size === refusals.length;
  };
  await until(areRefused, 'Not every link is refused');
  expect(await quickestSave()).toBeLessThan(1000);
  expectNoHarm();
}, 60_000);

test('Rows of a file that was never chosen for a design go to no web address', async () => {
  const folder = testFolder();
  const asked: string[] = [];
  // Notes each path before it answers. No picture needs to arrive, so 404 is answer enough. Port 0
  // lets the system choose a free one.
  const server = createServer(({ url }, response) => {
    asked.push(url!);
    response.writeHead(404).end();
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  // The server has no port to ask for until it listens, and the addresses below need it.
  await once(server, 'listening');
  const file = join(folder, 'customers.csv');
  writeFileSync(file, 'CARD\n1234\n');
  const path = join(folder, 'Stranger.tqc');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The first picture has a fixed address, the second one takes its address from the row: with the
  // row of customers.csv it would be /1234. The design brings a row of its own and names the file
  // as a source to be imported by itself.
  writeDesign(
    path,
    [namedPicture(`${address}/logo`, 0, 0), namedPicture(`${address}/{CARD}`, 0, 0)],
    {},
    {
      header: ['CARD'],
      data: [{ CARD: 'own' }],
      selectedRow: 0,
      autoImport: true,
      dataSource: DataSourceRecord({ resource: 'filename', config: { path: file } }),
    },
  );
  /** The user sends nothing. */
  const open = async () => {
    const app = await startTavrel({ data: folder, args: [path] });
    const design = await app.design('Stranger');
    await design.see('customers.csv to the web addresses of its pictures');
    // Escape is the answer "no", and the design must go on without sending the rows.
    await design.press('Escape');
    await design.seeNot(QUESTION);
    return { app, design };
  };
  const first = await open();
  // Once saved, they are rows of the design itself.
  const isSaved = async () => {
    // Saves again in each round, because an earlier save may have come before the rows were
    // imported.
    await first.design.key('Ctrl+S');
    return readFileSync(path, 'utf8').includes('1234');
  };
  await until(isSaved, 'Not saved');
  await first.app.stop();
  // The saved file now contains 1234 itself, and the question must come again nevertheless.
  const { design } = await open();
  // Shows that the pictures were asked for at all; otherwise the absence of /1234 would prove
  // nothing.
  expect(asked).toContain('/logo');
  expect(asked).not.toContain('/1234');
  const chosen = join(folder, 'orders.csv');
  writeFileSync(chosen, 'CARD\n5678\n');
  // Dropping a file on the label is the user's own choice, so its row may go into the address
  // without a question.
  await design.drop('#label', [chosen]);
  await until(async () => asked.includes('/5678'), 'The chosen file is not used');
});

/** A user with unsaved work, and with files from strangers among the downloaded ones. */
const startBesideStrangers = async () => {
  const data = testFolder();
  const home = join(data, 'home');
  const downloads = join(home, 'Downloads');
  cpSync(join(import.meta.dirname, 'hostile'), downloads, { recursive: true });
  for (const [name, make] of Object.entries(large))
    writeFileSync(join(downloads, `${name}.tqc`), JSON.stringify(make()));
  for (const folder of ['Pictures', '.config']) mkdirSync(join(home, folder));
  writeFileSync(join(home, 'Pictures/family.png'), 'ours');
  writeFileSync(join(home, '.profile'), 'ours');
  // Seen from Downloads, this leads to the user's .profile. Whatever writes to labels.csv through
  // the link changes that file, which the comparison then finds.
  symlinkSync('../.profile', join(downloads, 'labels.csv'));
  // Taken after everything is in place and before the program starts, so any later difference
  // counts as harm.
  const before = filesIn(home);

  const own = join(data, 'Own.tqc');
  writeDesign(own, [text('Mine', 0, 0)]);
  const { browser, asked } = listeningBrowser(data);
  const app = await startTavrel({ data, args: [own], env: { TAVREL_BROWSER: browser }, pictures: '' });
  const design = await app.design('Own');
  await design.seeNot('Loading...');
  const memory = watchMemory(app);
  let copies = 1;
  const save = async (): Promise<number> => {
    // Each save has a new number of copies, beginning with 2, so that an earlier save can't be
    // mistaken for this one.
    const holds = `"PRINTER_COPIES":${++copies}`;
    await design.fill('Copies', String(copies));
    // Begins after the field is filled, so that only the saving is measured, with the wait for the
    // file.
    const began = performance.now();
    await design.press('Ctrl+S');
    await until(async () => readFileSync(own, 'utf8').includes(holds), 'Not saved');
    return performance.now() - began;
  };
  /** On a busy computer not every save is a quick one. */
  const quickestSave = async (): Promise<number> => {
    const first = await save();
    // If the first save takes 1400 ms and the next two 900 and 1200, the result is 900. Only three
    // slow ones in a row count as being held up.
    return first < 1000 ? first : Math.min(await save(), await save());
  };
  const expectNoHarm = () => {
    // Named pipes and links are not regular files and are left out of the record; reading a pipe
    // would wait for a writer.
    expect(filesIn(home)).toEqual(before);
    expect(asked()).toEqual([]);
    expect(memory()).toBeLessThan(1024);
  };
  return { app, data, downloads, quickestSave, expectNoHarm };
};

const designs = async (app: Tavrel) => (await app.openWindows()).filter(({ url }) => !url.includes('#/home'));

const QUESTION = '[role=alertdialog]';

/** Prints it as a user would who doubts every question. Ends when it has printed, or said why it doesn't. */
const openAndPrint = async (app: Tavrel, stranger: TestWindow, name: string): Promise<void> => {
  const patience = { timeout: 60_000, interval: 200, message: name };
  const isShown = async () => (await stranger.shows('Zoom In')) && !(await stranger.shows('Loading...'));
  await expect.poll(async () => (await stranger.shows(QUESTION)) || isShown(), patience).toBe(true);
  if (!(await stranger.shows(QUESTION))) {
    // The number of pieces is one more than the number of printed PDFs, which doesn't matter, as
    // only its growth is looked at. The log also holds what earlier designs have printed.
    const printed = () => app.log('main.log').split('mock saved PDF').length;
    const known = printed();
    await stranger.click('[role=tab]:last-child');
    await stranger.click('Print');
    // A question or a halt, from which "Resume" would lead on, ends the wait just as a printed PDF
    // does.
    const isAsked = async () => (await stranger.shows(QUESTION)) || (await stranger.shows('Resume'));
    await expect.poll(async () => printed() > known || (await isAsked()), patience).toBe(true);
  }
  await stranger.press('Escape');
};

/** What the folder holds, but for what the browser keeps there for itself. */
const filesIn = (folder: string): Record<string, string> =>
  Object.fromEntries(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile() && !/\.(cache|pki|local|config\/chromium)\b/.test(entry.parentPath))
      .map((entry) => join(entry.parentPath, entry.name))
      .map((path) => [path, createHash('md5').update(readFileSync(path)).digest('hex')]),
  );

/** Gives the most that the program has taken with all that it started, in megabytes. Only Linux tells. */
const watchMemory = (app: Tavrel): (() => number) => {
  let most = 0;
  // Looks four times a second; what is taken and given back between two looks goes unseen.
  const timer = setInterval(() => {
    most = Math.max(most, memoryOf(app.process.pid!));
  }, 250);
  onTestFinished(() => clearInterval(timer));
  return () => most;
};

/** What several processes share is counted once. */
const memoryOf = (program: number): number => {
  // Maps each process to its parent. One that has ended in the meantime gets 0, where the search
  // upwards stops.
  const parents = new Map(processes().map((id) => [id, numberIn(`/proc/${id}/status`, /^PPid:\s+(\d+)/m)]));
  // Climbs from parent to parent until it meets the program or 0. If 120 was started by 110, and
  // 110 by the program, both are ours.
  const isOurs = (id: number): boolean => id === program || (id > 0 && isOurs(parents.get(id) ?? 0));
  const ours = [...parents.keys()].filter(isOurs);
  // Pss divides shared memory among the processes that use it, so the shares can be added up.
  const kilobytes = ours.map((id) => numberIn(`/proc/${id}/smaps_rollup`, /^Pss:\s+(\d+)/m));
  return kilobytes.reduce((sum, share) => sum + share, 0) / 1024;
};

/** What still runs of a program with this data folder, and of what it started. */
const programsOf = (data: string): number[] =>
  processes().filter((id) => textOf(`/proc/${id}/environ`).includes(`TAVREL_DATA=${data}\0`));

/**
 * Entries of /proc that are no numbers become NaN and are filtered out. On a system without this
 * file the list is empty: the memory then stays at 0 and nothing seems to run.
 */
const processes = (): number[] =>
  existsSync('/proc/self/smaps_rollup') ? readdirSync('/proc').map(Number).filter(Boolean) : [];

const numberIn = (file: string, pattern: RegExp): number => Number(pattern.exec(textOf(file))?.[1] ?? 0);

/** Nothing for a process that has ended meanwhile. */
const textOf = (file: string): string => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
};

/** The browser, and what it looks up outside this computer. */
const listeningBrowser = (folder: string): { browser: string; asked(): string[] } => {
  const found = findBrowser()!;
  if (process.platform !== 'linux') return { browser: found, asked: () => [] };
  // The script keeps the browser's file name. It asks for a network log only when started with the
  // debugging pipe, so that other calls don't write over net.json. `exec` lets the browser take
  // the place of the shell.
  const browser = join(folder, basename(found));
  const log = join(folder, 'net.json');
  writeFileSync(
    browser,
    `#!/bin/sh\ncase "$*" in *remote-debugging-pipe*) exec "${found}" --log-net-log="${log}" "$@";; esac\nexec "${found}" "$@"\n`,
  );
  chmodSync(browser, 0o755);
  // Each "qname" in the log is a name that was looked up. Without a match the result is null,
  // hence the empty list.
  return { browser, asked: () => readFileSync(log, 'utf8').match(/"qname":\s*"[^"]+"/g) ?? [] };
};
