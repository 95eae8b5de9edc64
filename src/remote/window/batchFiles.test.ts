/*
 * Hands made-up folder listings and times to one `BatchFiles` and checks which names come out.
 * Each test keeps its instance through all steps, and every call changes what the next is compared
 * with, so steps can't be reordered or dropped alone. The first listing stands for what lay there
 * at the start. The helpers then show a listing more than once, as a file must stay unchanged for
 * a while before it is given out.
 */
import { expect, test } from 'vitest';
import type { FolderEntry } from '../../desktop/window/files';
import { BatchFiles } from './batchFiles';

/**
 * The third argument is the size, so `file('new.csv', 7, 0)` is an empty file, and `ctimeMs`
 * follows `mtimeMs` unless given.
 */
const file = (name: string, mtimeMs: number, size = 5, ctimeMs = mtimeMs): FolderEntry => ({
  name,
  mtimeMs,
  ctimeMs,
  size,
  kind: 'file',
});

test('New files of a folder are taken once, in their order, and not before they are written', () => {
  const folder = new BatchFiles();
  const old = file('old.csv', 1);
  const takeNew = (entries: readonly FolderEntry[], at: number) =>
    folder.takeNew(entries, at).map(({ name }) => name);
  const twice = (entries: readonly FolderEntry[], at: number) => [
    ...takeNew(entries, at),
    ...takeNew(entries, at + 1000),
  ];
  expect(twice([old], 0)).toEqual([]);
  const dropped = [
    old,
    file('2.csv', 8),
    file('10.csv', 8),
    file('1.csv', 9),
    file('~$1.xlsx', 7),
    file('new.csv', 7, 0),
  ];
  // Equal times fall back to the name, with 2 before 10 as numbers; `1.csv` is younger. The empty
  // `new.csv` is held back without blocking the others.
  expect(twice(dropped, 2000)).toEqual(['2.csv', '10.csv', '1.csv']);
  expect(twice([...dropped, { ...file('folder', 9), kind: 'folder' }], 4000)).toEqual([]);
  // The user works on his own file; a taken one comes again.
  expect(twice([file('old.csv', 12), file('2.csv', 13)], 6000)).toEqual(['2.csv']);
  // The folder of another computer is gone for a while.
  expect([...twice([], 7000), ...twice([file('old.csv', 12), file('2.csv', 13)], 7100)]).toEqual([]);
  // A later file waits for the one that is still being written.
  takeNew([file('3.csv', 20, 1), file('4.csv', 21)], 8000);
  // `4.csv` has not changed, but sorts behind `3.csv`, whose size has just gone from 1 to 2.
  expect(takeNew([file('3.csv', 20, 2), file('4.csv', 21)], 9000)).toEqual([]);
  expect(takeNew([file('3.csv', 20, 2), file('4.csv', 21)], 12_000)).toEqual(['3.csv', '4.csv']);
});

test('What waited in the folder since before the program started prints when it is written again', () => {
  const folder = new BatchFiles((name) => name === 'own.csv');
  const taken = (entries: readonly FolderEntry[], at: number) =>
    [...folder.takeNew(entries, at), ...folder.takeNew(entries, at + 1000)].map(({ name }) => name);
  expect(taken([file('own.csv', 1), file('order.csv', 1)], 0)).toEqual([]);
  expect(taken([file('own.csv', 2), file('order.csv', 2)], 5000)).toEqual(['order.csv']);
});

test('A file that is moved out of the folder and in again is new, one that a backup has marked is not', () => {
  const folder = new BatchFiles();
  const taken: string[] = [];
  let now = 0;
  const show = (...entries: FolderEntry[]) => {
    for (let look = 0; look < 3; look++) {
      now += 500;
      taken.push(...folder.takeNew(entries, now).map(({ name }) => name));
    }
    return taken.splice(0);
  };
  show(file('own.csv', 1));
  expect(show(file('own.csv', 1), file('stopped.csv', 2))).toEqual(['stopped.csv']);
  // Only `ctimeMs` differs. As the files never left, the new value is remembered, so they still
  // match after the empty looks below.
  const marked = [file('own.csv', 1, 5, 30), file('stopped.csv', 2, 5, 30)];
  expect(show(...marked)).toEqual([]);
  expect([...show(), ...show(...marked)]).toEqual([]);
  show();
  // Here the files were away and `ctimeMs` went from 30 to 40, so both are forgotten as known,
  // even the user's own.
  const moved = [file('own.csv', 1, 5, 40), file('stopped.csv', 2, 5, 40)];
  expect(show(...moved)).toEqual(['own.csv', 'stopped.csv']);
  expect(show(...moved)).toEqual([]);
});

test('An order that comes empty, or with a folder that was away, gets its turn', () => {
  const folder = new BatchFiles();
  const taken = (entries: readonly FolderEntry[], ...looks: readonly number[]) =>
    looks.flatMap((now) => folder.takeNew(entries, now).map(({ name }) => name));
  taken([file('old.csv', 1, 0)], 0);
  expect(taken([file('old.csv', 1, 0), file('a.csv', 5, 0), file('b.csv', 6)], 100, 1000)).toEqual(['b.csv']);
  // Empty since 100, `a.csv` is 10,900 ms old at 11,000, past the 10,000 allowed.
  expect(taken([file('old.csv', 1, 0), file('a.csv', 5, 0), file('b.csv', 6)], 11_000, 12_000)).toEqual([
    'a.csv',
  ]);
  expect(taken([file('a.csv', 7, 9), file('b.csv', 6)], 13_000, 14_000)).toEqual(['a.csv']);
  expect(taken([file('c.csv', 4)], 20_000, 21_000)).toEqual(['c.csv']);
  // Without this, the same times and size would count as the file already taken.
  folder.giveBack('c.csv');
  taken([], 23_000);
  expect(taken([file('c.csv', 4)], 24_000, 27_000)).toEqual(['c.csv']);
});
