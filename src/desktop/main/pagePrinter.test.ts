/*
 * Prints through real browsers, with a spy on `startBrowser` that counts them and gives access to
 * their processes. One test takes a single printer through its states in order, so each step
 * relies on which browser the step before left open or busy.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startBrowser } from './browser';
import { PagePrinter } from './pagePrinter';

vi.mock('./browser', { spy: true });

const folder = mkdtempSync(join(tmpdir(), 'pages-'));
process.env.TAVREL_DATA = folder;
const printer = new PagePrinter();
afterAll(async () => {
  await printer.end();
  rmSync(folder, { recursive: true });
});

const noFiles = async () => null;
const browsers = () => Promise.all(vi.mocked(startBrowser).mock.results.map(({ value }) => value));

/** Its page waits for a picture until `release`. */
const printHeld = () => {
  let release = () => {};
  const held = new Promise<null>((resolve) => {
    release = () => resolve(null);
  });
  // Drawing waits for the page's load event, which the unanswered picture holds back; null then
  // fails the request and the page loads.
  return { printed: printer.print('<img src="/picture/1">', () => held), release };
};

test('a second browser draws only while the first is busy, and what kills one harms no other', {
  timeout: 60_000,
}, async () => {
  for (const page of ['one', 'two']) await printer.print(page, noFiles);
  expect(await browsers()).toHaveLength(1);

  const { printed, release } = printHeld();
  // "three" only counts as late; "four" is the second in a row and opens the second browser.
  await Promise.all(['three', 'four'].map((page) => printer.print(page, noFiles)));
  release();
  await printed;
  expect(await browsers()).toHaveLength(2);

  const killed = printHeld().printed;
  const other = printHeld();
  const [first] = await browsers();
  first!.process.kill('SIGKILL');
  await expect(killed).rejects.toThrow('The browser has ended');
  other.release();
  await other.printed;
  await printer.print('five', noFiles);

  await printer.end();
  // A killed process has only a signal code, one that ended by itself only an exit code.
  for (const { process } of await browsers()) expect(process.signalCode ?? process.exitCode).not.toBeNull();
});
