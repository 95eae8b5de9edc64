import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { dispatchMessage } from '../../messages/main/registry';
import { counterOfOldDesign, readSerialNumber, seriesOf } from '../../model/serialNumbers';
import type { TakenNumbers } from '../../model/takenNumbers';
import type { MainContext } from './mainContext';
import { registerPrintedNumbers, SHARED_NUMBERS } from './printedNumbers';

const data = mkdtempSync(join(tmpdir(), 'tavrel-printed-'));
const boxes: string[] = [];

vi.mock('../../desktop/main/folders', () => ({ folders: () => ({ userData: data }) }));

beforeAll(async () => {
  // As an earlier version has left them.
  const counters = { '/labels/Old.tqc': { NO: { saved: '0005', next: '0009' } } };
  writeFileSync(join(data, 'Printed Counters'), JSON.stringify(counters));
  writeFileSync(join(data, 'Printed Numbers'), '["+S #","4"]\n{}\n');
  vi.spyOn(console, 'error').mockReturnValue();
  const messageBox = async (_: unknown, { message }: { message: string }) => void boxes.push(message);
  registerPrintedNumbers({
    shell: Promise.resolve({ messageBox }),
    windowManager: { allOpened: async () => {} },
  } as unknown as MainContext);
  await vi.waitFor(() => expect(boxes).toHaveLength(1));
  await vi.waitFor(() => expect(existsSync(join(data, 'Printed Counters'))).toBe(false));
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
  expect(
    await take(
      '/tmp/Old.tqc',
      seriesOf(counterOfOldDesign('/labels/Old.tqc', 'NO'), readSerialNumber('0005')!),
      '5',
    ),
  ).toBe('9');
  rmSync(join('/tmp', SHARED_NUMBERS));
});

test('A restored folder gives no numbers that another computer may have printed', async () => {
  const folder = join(data, 'restored');
  mkdirSync(folder);
  const design = join(folder, 'Crate.tqc');
  const file = join(folder, SHARED_NUMBERS);
  const series = '+R #';
  const takeElsewhere = (next: number) => appendFileSync(file, `["${series}","${next}"]\n`);
  expect(await take(design, series)).toBe('1');
  const evening = readFileSync(file);
  expect(await take(design, series)).toBe('2');
  // Nobody else has counted here: this computer knows all numbers.
  writeFileSync(file, evening);
  expect(await take(design, series)).toBe('3');
  takeElsewhere(7);
  expect(await take(design, series)).toBe('7');
  takeElsewhere(12);
  writeFileSync(file, evening);
  await expect(take(design, series)).rejects.toThrow('restored backup');
  await expect(take(design, series, '8', '5')).rejects.toThrow('restored backup');
  expect([await take(design, series, '8', '20'), await take(design, series)]).toEqual(['20', '21']);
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
