import { expect, test } from 'vitest';
import type { FolderEntry } from '../../desktop/window/files';
import { BatchFiles } from './batchFiles';
import { WrittenFile } from './writtenFile';

interface Looking {
  /** How long the file lay there before. */
  readonly age?: number;
  /** Whether the disk keeps when anything of a file was changed. */
  readonly hasTimes?: boolean;
  readonly isExact?: boolean;
  /** Whether another program has it open, and nobody may read it. */
  readonly isLocked?: boolean;
  readonly hadEnd?: boolean;
}

/**
 * Looks every quarter of a second while another program changes the file; gives when a new version was found. Contents that
 * differ in capitals only have the same time and size.
 */
const versionsFound = async (
  known: string,
  history: readonly (readonly [after: number, content: string | null])[],
  { age = 0, hasTimes = true, isExact = false, isLocked = false, hadEnd }: Looking = {},
): Promise<number[]> => {
  let content: string | null = known;
  let written = -age;
  let now = 0;
  const file = new WrittenFile(
    '/list.csv',
    { key: known.toLowerCase(), hash: known },
    {
      find: async () =>
        content === null
          ? null
          : { key: content.toLowerCase(), ctimeMs: hasTimes ? written : 0, age: now - written },
      hasEnd: async () => content?.endsWith('\n') ?? false,
      goesOn: async (_, { hash }) => Boolean(hash && content?.startsWith(hash)),
      hash: async () => {
        if (isLocked && now > 0) throw new Error('Another program is using it');
        return content ?? '';
      },
    },
    hadEnd === undefined ? undefined : { hadEnd, wasSeen: true },
  );
  const found: number[] = [];
  for (; now < 20_000; now += 250) {
    for (const [after, changed] of history)
      if (after <= now && after > now - 250) {
        content = changed;
        written = after - age;
      }
    if (await file.hasNewVersion(now, isExact)) found.push(now);
  }
  return found;
};

test('A file is read again once it has been written whole', async () => {
  expect(await versionsFound('a\n', [])).toEqual([]);
  expect(await versionsFound('a\n', [[1000, 'b\n']])).toEqual([1750]);
  // Removed and written as a new one.
  expect(
    await versionsFound('a\n', [
      [1000, null],
      [1500, 'b\n'],
    ]),
  ).toEqual([2250]);
  expect(
    await versionsFound('a\n', [
      [1000, ''],
      [1250, 'b'],
      [1500, 'b\nc'],
      [2000, 'b\nc\n'],
    ]),
  ).toEqual([4500]);
  // Each second a line is added.
  const lines = [1000, 1700, 2700, 3700].map(
    (after, index) => [after, `a\n${'b\n'.repeat(index + 1)}`] as const,
  );
  expect(await versionsFound('a\n', lines)).toEqual([2500, 3500, 4500]);
  // A slow writer pauses in the middle of a line.
  expect(
    await versionsFound('a\n', [
      [1000, 'b\nc,'],
      [4000, 'b\nc,d\n'],
    ]),
  ).toEqual([4750]);
  expect(await versionsFound('a\n', [[1000, 'b']])).toEqual([6000]);
  expect(await versionsFound('a', [[1000, 'b']])).toEqual([1750]);
  // While the design was closed: it may be whole without a line break, and nobody has seen it before.
  expect(await versionsFound('a\n', [[0, 'b\nc,']])).toEqual([5000]);
  expect(await versionsFound('a\n', [[0, 'b\nc,']], { age: 60_000 })).toEqual([750]);
  // Earlier versions ended so, too.
  expect(await versionsFound('a', [[0, 'b']], { hadEnd: false })).toEqual([750]);
});

test('A file with the time and size of the one before is known by its content', async () => {
  const replaced = [[1000, 'A\n']] as const;
  expect(await versionsFound('a\n', replaced)).toEqual([1750]);
  expect(await versionsFound('a\n', [[0, 'A\n']])).toEqual([750]);
  // Some shares tell nothing of it: then a print finds out.
  expect(await versionsFound('a\n', replaced, { hasTimes: false })).toEqual([]);
  expect(await versionsFound('a\n', replaced, { hasTimes: false, isExact: true })).toEqual([1750]);
  expect(await versionsFound('a\n', [], { isExact: true, isLocked: true })).toEqual([]);
  // Copied over with the same content.
  expect(await versionsFound('a\n', [[1000, 'a\n']], { isExact: true })).toEqual([]);
});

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
  expect(twice(dropped, 2000)).toEqual(['2.csv', '10.csv', '1.csv']);
  expect(twice([...dropped, { ...file('folder', 9), kind: 'folder' }], 4000)).toEqual([]);
  // The user works on his own file; a taken one comes again.
  expect(twice([file('old.csv', 12), file('2.csv', 13)], 6000)).toEqual(['2.csv']);
  // The folder of another computer is gone for a while.
  expect([...twice([], 7000), ...twice([file('old.csv', 12), file('2.csv', 13)], 7100)]).toEqual([]);
  // A later file waits for the one that is still being written.
  takeNew([file('3.csv', 20, 1), file('4.csv', 21)], 8000);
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
  const marked = [file('own.csv', 1, 5, 30), file('stopped.csv', 2, 5, 30)];
  expect(show(...marked)).toEqual([]);
  expect([...show(), ...show(...marked)]).toEqual([]);
  show();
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
  expect(taken([file('old.csv', 1, 0), file('a.csv', 5, 0), file('b.csv', 6)], 11_000, 12_000)).toEqual([
    'a.csv',
  ]);
  expect(taken([file('a.csv', 7, 9), file('b.csv', 6)], 13_000, 14_000)).toEqual(['a.csv']);
  expect(taken([file('c.csv', 4)], 20_000, 21_000)).toEqual(['c.csv']);
  folder.giveBack('c.csv');
  taken([], 23_000);
  expect(taken([file('c.csv', 4)], 24_000, 27_000)).toEqual(['c.csv']);
});
