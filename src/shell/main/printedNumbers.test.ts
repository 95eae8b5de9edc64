import { execFileSync } from 'node:child_process';
import { appendFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { dispatchMessage } from '../../messages/main/registry';
import type { TakenNumbers } from '../../model/takenNumbers';
import type { MainContext } from './mainContext';
import { registerPrintedNumbers, SHARED_NUMBERS } from './printedNumbers';

const data = mkdtempSync(join(tmpdir(), 'tavrel-printed-'));
const boxes: string[] = [];

vi.mock('../../desktop/main/folders', () => ({ folders: () => ({ userData: data }) }));

beforeAll(async () => {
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
  await vi.waitFor(() => expect(boxes).toHaveLength(1));
});
afterAll(() => rmSync(data, { recursive: true, force: true }));

const take = async (
  design: string,
  series = '+S #',
  next = '1',
  typed: string | null = null,
): Promise<string> => {
  const wanted = [{ series, next, typed, step: '1', steps: 1, given: [] }];
  const [taken] = (await dispatchMessage('takeNumbers', { design, wanted }, 'window')) as TakenNumbers[];
  return taken!.first;
};

test('What this computer has printed counts for copies in other folders, and a damaged file is told', async () => {
  expect(boxes[0]).toContain('was damaged');
  const folders = ['a', 'b'].map((name) => join(data, name));
  for (const folder of folders) mkdirSync(folder);
  const [a, b] = folders.map((folder) => join(folder, 'Crate.tqc'));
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
  appendFileSync(file, `["${series}","7"]\n`);
  expect(await take(design, series)).toBe('7');
  writeFileSync(file, evening);
  expect(await take(design, series)).toBe('8');
});

test('A typed number is the new beginning for all who share the folder', async () => {
  const folder = join(data, 'shared');
  mkdirSync(folder);
  const design = join(folder, 'Crate.tqc');
  const series = '+T #';
  const take3 = async (typed: string | null, next: string) => [
    await take(design, series, next, typed),
    await take(design, series),
    await take(design, series, '1236'),
  ];
  expect(await take3(null, '1234')).toEqual(['1234', '1235', '1236']);
  expect(await take3('1', '1237')).toEqual(['1', '2', '3']);
  // Somebody else has begun anew, and then printed four.
  appendFileSync(join(folder, SHARED_NUMBERS), `["begun ${series}","2"]\n["${series} 2","504"]\n`);
  expect(await take3(null, '4')).toEqual(['504', '505', '506']);
  expect(await take3('4', '507')).toEqual(['4', '5', '6']);
});

test('Where a folder can only be read, numbers count on this computer, and that is told once', async () => {
  const design = '/sys/Crate.tqc';
  boxes.length = 0;
  expect([await take(design, '+U #'), await take(design, '+U #'), await take(design, '+U #')]).toEqual([
    '1',
    '2',
    '3',
  ]);
  await vi.waitFor(() => expect(boxes).toEqual([expect.stringContaining('/sys can only be read')]));
});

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
      const pipe = await open(lock, 'r+');
      rmSync(lock);
      await pipe.close();
    },
    'does not answer',
  ],
])('A folder that %s gives no numbers, and says why', async (name, obstruct, mend, reason) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = join(data, name);
  mkdirSync(folder);
  const design = join(folder, 'Crate.tqc');
  const lock = join(folder, `${SHARED_NUMBERS}.lock`);
  obstruct(lock);
  const refused = expect(take(design, `+${name} #`)).rejects.toThrow(reason);
  if (name === 'hangs') await vi.advanceTimersByTimeAsync(10_000);
  await refused;
  vi.useRealTimers();
  await mend(lock);
  expect(['1', '2']).toContain(await take(design, `+${name} #`));
});
