import { expect, test } from 'vitest';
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
