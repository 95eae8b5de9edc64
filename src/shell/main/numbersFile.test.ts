/*
 * Tests the numbers file on a real disk, with real lock files and a fresh folder for each test.
 * Most tests take numbers through `take`, after laying out by hand what a killed, hung or foreign
 * program would leave behind: a lock, a line cut short or damaged text. What counts is that no
 * number is given twice and that nobody waits forever.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { thisComputer } from '../../desktop/main/replaceFile';
import { changeNumbersFile, readNumbersFile } from './numbersFile';

let path: string;
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-numbers-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  path = join(folder, 'numbers');
});

/** Takes the next number, as a print of one label does. */
const take = (): Promise<number> =>
  changeNumbersFile(path, (reached) => {
    // A series without a line starts at 1; the file then says 2, the next number that is free.
    const next = reached.get('+S') ?? 1n;
    return { numbers: [{ series: '+S', next: next + 1n }], answer: Number(next) };
  });

test('Prints at the same instant get a number each', async () => {
  const numbers = await Promise.all(Array.from({ length: 15 }, () => take()));
  // The turns may come in any order, so the numbers are sorted before they are compared with 1 to
  // 15.
  expect(numbers.sort((a, b) => a - b)).toEqual(numbers.map((_, i) => i + 1));
});

test.each([
  ['on this computer', () => thisComputer, 0],
  ['on another one', () => `not-${hostname()}`, 4000],
])('A program %s that was killed while it took a number holds nobody up', async (_, computer, later) => {
  // Gives a process id that did exist and has ended by the time the lock names it.
  const killed = spawn('true');
  await once(killed, 'exit');
  writeFileSync(`${path}.lock`, `${computer()} ${killed.pid} x`);
  // The second line has no end, so it is dropped as never printed: 7 still counts and the 9
  // doesn't.
  appendFileSync(path, '["+S","7"]\n["+S","9');
  const { now } = performance;
  let passed = 0;
  // Each look at the clock moves it on by half of `later`, so 4000 ms pass within two looks and
  // the test needn't wait.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => {
    passed += later / 2;
    return now.call(performance) + passed;
  });
  onTestFinished(() => clock.mockRestore());
  expect([await take(), await take()]).toEqual([7, 8]);
  expect(await readNumbersFile(path)).toEqual(new Map([['+S', 9n]]));
});

test('A folder that was away in the middle of a turn, and brings its lock back, holds nobody up', async () => {
  // The lock names this very process, which is alive but has no such turn.
  writeFileSync(`${path}.lock`, `${thisComputer} ${process.pid} x`);
  expect(await take()).toBe(1);
});

test('Who hung for so long that another one took his turn takes another number', async () => {
  let runs = 0;
  const lock = `${path}.lock`;
  const number = await changeNumbersFile(path, (reached) => {
    const next = reached.get('+S') ?? 1n;
    // Meanwhile another computer has its turn, and has read the same numbers.
    if (++runs === 1) {
      // Other text in the lock shows that the turn was lost. The first run had read nothing and
      // chose 1; the second reads 5. Should the first run's line with 2 still be added, it is
      // below 5 and changes nothing.
      writeFileSync(lock, 'another turn');
      appendFileSync(path, '["+S","5"]\n');
      setTimeout(() => rmSync(lock), 50);
    }
    return { numbers: [{ series: '+S', next: next + 1n }], answer: next };
  });
  expect([number, runs]).toEqual([5n, 2]);
});

test('Numbers go back only while nobody has counted on', async () => {
  // `from` is the state in which the series must still be for `next` to take it back.
  const giveBack = (next: bigint, from: bigint) =>
    changeNumbersFile(path, () => ({ numbers: [{ series: '+S', next, from }], answer: null }));
  await take();
  await take();
  // Two takes have led to 3, so this goes back to 2. After two more takes the series stands at 4,
  // and the same call changes nothing.
  await giveBack(2n, 3n);
  expect(await take()).toBe(2);
  await take();
  await giveBack(2n, 3n);
  expect(await take()).toBe(4);
});

test('A damaged file is told once and kept, and what can be read of it still counts', async () => {
  // The line of null characters can't be parsed, while 7 and 12 can; the higher one is kept.
  const text = '["+S","7"]\n\0\0\0\0\n["+S","12"]\n';
  writeFileSync(path, text);
  await expect(take()).rejects.toThrow('was damaged');
  expect(await take()).toBe(12);
  const [kept] = readdirSync(join(path, '..')).filter((name) => name.includes('damaged'));
  expect(readFileSync(join(path, '..', kept!), 'utf8')).toBe(text);
});
