/*
 * Runs the number handlers on real files in a temporary folder, with the data folder, message box
 * and windows replaced. The handlers are registered once, so all tests share what this computer
 * remembers, and each test counts in a series of its own to stay apart. The helper take sends a
 * request through the message registry and gives back the first number. Error boxes and notes to
 * windows both end up in boxes.
 */
import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import { dispatchMessage } from '../../messages/main/registry';
import type { TakenNumbers, WantedNumbers } from '../../model/takenNumbers';
import type { MainContext } from './mainContext';
import { registerPrintedNumbers, SHARED_NUMBERS } from './printedNumbers';

const data = mkdtempSync(join(tmpdir(), 'tavrel-printed-'));
const boxes: string[] = [];

// Vitest lifts this call above the imports. That works because data is read only when folders() is
// called, and by then it has its value.
vi.mock('../../desktop/main/folders', () => ({ folders: () => ({ userData: data }) }));

beforeAll(async () => {
  // One good line and one that is no pair. The start must report the damage and still keep the 4,
  // which the first test then gets.
  writeFileSync(join(data, 'Printed Numbers'), '["+S #","4"]\n{}\n');
  vi.spyOn(console, 'error').mockReturnValue();
  const messageBox = async (_: unknown, { message }: { message: string }) => void boxes.push(message);
  registerPrintedNumbers({
    shell: Promise.resolve({ messageBox }),
    windowManager: {
      allOpened: async () => {},
      windowOf: async () => ({ send: (_: string, text: string) => boxes.push(text) }),
    },
  } as unknown as MainContext);
  // The file is read in the background after registering. Waiting here keeps its box from turning
  // up among those of a later test.
  await vi.waitFor(() => expect(boxes).toHaveLength(1));
});
afterAll(() => rmSync(data, { recursive: true, force: true }));

/**
 * Asks for a single number with nothing typed unless told otherwise. An empty design has no
 * folder, so its number comes from this computer's own record.
 */
const take = async (
  design: string,
  series = '+S #',
  next = '1',
  { savedAs = null, ...more }: Partial<WantedNumbers> & { savedAs?: string | null } = {},
): Promise<string> => {
  const wanted = [{ series, next, typed: null, step: '1', steps: 1, given: [], ...more }];
  const payload = { design, savedAs, wanted };
  const [taken] = (await dispatchMessage('takeNumbers', payload, 'window')) as TakenNumbers[];
  return taken!.first;
};

test('What this computer has printed counts for copies in other folders, and a damaged file is told', async () => {
  expect(boxes[0]).toContain('was damaged');
  const folders = ['a', 'b'].map((name) => join(data, name));
  for (const folder of folders) mkdirSync(folder);
  const [a, b] = folders.map((folder) => join(folder, 'Crate.tqc'));
  // The 4 comes from the prepared file. Folder b and the unsaved design know nothing of it, yet go
  // on with 5 and 6 through this computer's record, and so does a with 7.
  expect([await take(a!), await take(b!), await take(''), await take(a!)]).toEqual(['4', '5', '6', '7']);
});

test('A folder that was restored from a backup goes on behind all that this computer has seen', async () => {
  const folder = join(data, 'restored');
  mkdirSync(folder);
  const design = join(folder, 'Crate.tqc');
  const file = join(folder, SHARED_NUMBERS);
  const series = '+R #';
  expect(await take(design, series)).toBe('1');
  const evening = readFileSync(file);
  // Acts as another computer that has printed up to 6: a line holds the number that comes next.
  appendFileSync(file, `["${series}","7"]\n`);
  expect(await take(design, series)).toBe('7');
  // The old file has never heard of 7, but this computer's record has, so 8 follows.
  writeFileSync(file, evening);
  expect(await take(design, series)).toBe('8');
});

test('A typed number is the new beginning for its file alone, whatever becomes of that and its copies', async () => {
  const folder = join(data, 'copies');
  mkdirSync(folder);
  const [tags, copy, labels, late] = ['Tags', 'Copy', 'Labels', 'Late'].map((name) =>
    join(folder, `${name}.tqc`),
  );
  const series = '+T #';
  // The copies name Tags as savedAs too, so that alone doesn't tell them apart from it.
  const print = (design: string, more = {}) => take(design, series, '1', { savedAs: tags!, ...more });
  writeFileSync(tags!, '{}');
  copyFileSync(tags!, copy!);
  expect([await print(tags!), await print(copy!), await print(tags!)]).toEqual(['1', '2', '3']);
  // Until now both files shared one count up to 3. The typed 1 gives the copy a count of its own,
  // 1 and 2, while Tags goes on with 4.
  expect([await print(copy!, { typed: '1' }), await print(copy!), await print(tags!)]).toEqual([
    '1',
    '2',
    '4',
  ]);
  expect([await print('', { typed: '1' }), await print(tags!)]).toEqual(['1', '5']);
  // A renamed file keeps its count: Labels follows the copy's 2 with 3.
  renameSync(copy!, labels!);
  expect([await print(labels!), await print(tags!)]).toEqual(['3', '6']);

  // What was copied before goes on where it was, what is copied later goes on with its original.
  expect([await print(tags!, { typed: '100' }), await print(labels!)]).toEqual(['100', '4']);
  // Puts the making of the next copy clearly after the typing of 100, since that order decides
  // which count the copy joins.
  await wait(20);
  copyFileSync(tags!, late!);
  expect([await print(late!), await print(tags!), await print(labels!)]).toEqual(['101', '102', '5']);
  // An unsaved duplicate is told so when it opens; its window then knows where it counts.
  expect([await print(''), await take('', series), await print(tags!)]).toEqual(['103', '7', '104']);

  // An earlier version knows one beginning for all files of the folder.
  const shared = join(folder, SHARED_NUMBERS);
  // Beginnings are numbered, and the last line holds the newest. The lines added below name one
  // more and let it go on at 504.
  const begun = readFileSync(shared, 'utf8').matchAll(/"begun \+T #","(\d+)"/g);
  const next = BigInt([...begun].at(-1)![1]!) + 1n;
  appendFileSync(shared, `["begun ${series}","${next}"]\n["${series} ${next}","504"]\n`);
  // Neither file made that beginning, so both join it with 504 and 505. A typed 1 then sets Labels
  // apart again, and Tags follows with 506.
  expect([await print(tags!), await print(labels!)]).toEqual(['504', '505']);
  expect([await print(labels!, { typed: '1' }), await print(tags!)]).toEqual(['1', '506']);
});

test.each([3, -3])(
  'A copy counts where it was made, and stays there on another disk, with a clock %d minutes off',
  async (minutes) => {
    const { now } = Date;
    // Only the program's clock is moved. The disk still dates files by the real one, so the two
    // disagree by three minutes, forwards or backwards.
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + minutes * 60_000);
    // Puts the clock back even when an expectation fails, so that later tests have the right time.
    onTestFinished(() => clock.mockRestore());
    const folder = join(data, `clock ${minutes}`);
    mkdirSync(folder);
    const [tags, early, late] = ['Tags', 'Early', 'Late'].map((name) => join(folder, `${name}.tqc`));
    const print = (design: string, more = {}) =>
      take(design, `+C${minutes} #`, '1', { savedAs: tags!, ...more });
    writeFileSync(tags!, '{}');
    copyFileSync(tags!, early!);
    await wait(20);
    expect([await print(tags!), await print(tags!, { typed: '100' })]).toEqual(['1', '100']);
    await wait(20);
    copyFileSync(tags!, late!);
    // Early was made before 100 was typed and follows 1 with 2. Late was made after it and gets
    // 101, then Tags 102.
    expect([await print(early!), await print(late!), await print(tags!)]).toEqual(['2', '101', '102']);
    // The new file under the old path is younger than the typed 100, as after a move to another
    // disk. It must still follow its earlier 2 with 3.
    rmSync(early!);
    copyFileSync(tags!, early!);
    expect(await print(early!)).toBe('3');
  },
);

test('Who returns to the highest number goes on behind what others have printed there, and together with them', async () => {
  const folder = join(data, 'returned');
  mkdirSync(folder);
  const [tags, copy] = ['Tags', 'Copy'].map((name) => join(folder, `${name}.tqc`));
  const print = (design: string, more = {}) => take(design, '+V #', '1478', more);
  expect([await print(tags!), await print(tags!, { typed: '3' }), await print(copy!)]).toEqual([
    '1478',
    '3',
    '1479',
  ]);
  // With steps at 0 this takes no number; it only leads Tags back from its typed count. The copy
  // had reached 1479 there, so both go on together from 1480.
  await print(tags!, { returnsTo: '0', steps: 0 });
  expect([await print(tags!), await print(copy!), await print(tags!)]).toEqual(['1480', '1481', '1482']);
});

test('Where a folder can only be read, numbers count on this computer, and that is told once', async () => {
  const design = '/sys/Crate.tqc';
  // Emptied in place, because the replaced message box and windows write to this same array.
  boxes.length = 0;
  expect([await take(design, '+U #'), await take(design, '+U #'), await take(design, '+U #')]).toEqual([
    '1',
    '2',
    '3',
  ]);
  // Three prints give one note: the first also keeps a mark for the folder, and the later ones
  // find it.
  await vi.waitFor(() => expect(boxes).toEqual([expect.stringContaining('/sys can only be read')]));
});

// A row holds the name, what blocks the lock, what clears it again, and words that the refusal
// must contain.
test.each<[string, (lock: string) => void, (lock: string) => unknown, string]>([
  [
    'can not be written',
    (lock) => mkdirSync(lock),
    (lock) => rmSync(lock, { recursive: true }),
    'is a folder',
  ],
  [
    'hangs',
    (lock) => execFileSync('mkfifo', [lock]),
    // Whoever waits for it gets an answer, and then sees a lock that nobody holds.
    async (lock) => {
      // Opened for reading and writing, a pipe doesn't wait for another side on Linux. Opened for
      // one of them, it would hang the test.
      const pipe = await open(lock, 'r+');
      rmSync(lock);
      await pipe.close();
    },
    'does not answer',
  ],
])('A folder that %s gives no numbers, and says why', async (name, obstruct, mend, reason) => {
  // With just these timers replaced, ten seconds pass at once while the work on files runs as
  // usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = join(data, name);
  mkdirSync(folder);
  const design = join(folder, 'Crate.tqc');
  const lock = join(folder, `${SHARED_NUMBERS}.lock`);
  obstruct(lock);
  // Set up before the clock moves, so that somebody listens when the request fails. An unheard
  // rejection would count as an error of the run.
  const refused = expect(take(design, `+${name} #`)).rejects.toThrow(reason);
  if (name === 'hangs') await vi.advanceTimersByTimeAsync(10_000);
  await refused;
  vi.useRealTimers();
  await mend(lock);
  // The refused request may still get through once the lock is gone. Then it has used 1, and this
  // one gets 2.
  expect(['1', '2']).toContain(await take(design, `+${name} #`));
});
