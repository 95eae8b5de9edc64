/*
 * Tests how files on a hanging mount fail without holding up others, with the file system and the
 * clock both replaced. Calls under /share park in a shared list until a test releases them, and
 * fake timers run through the waiting times at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { placeOf, reach } from './reach';

// "/share" is a mounted folder that hangs until it is told to answer.

const share = vi.hoisted(() => ({ waiting: [] as (() => void)[], isAnswering: false }));
const call = async (path: string) => {
  if (path.startsWith('/share') && !share.isAnswering)
    await new Promise<void>((go) => share.waiting.push(go));
  return path;
};

// The fifth field is the mount point, so these lines give "/" and "/share". As "/" never counts as
// a place, a file in /home stands for itself.
vi.mock('node:fs', () => ({ readFileSync: () => '1 2 0:1 / / rw - ext4\n2 1 0:2 / /share rw - nfs4\n' }));
vi.mock('node:fs/promises', () => ({ stat: (path: string) => call(path) }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const ask = (path: string) => reach(path, () => call(path)).catch((error: Error) => error.message);

test('a folder that hangs holds up only what lies there, for seconds, and takes few threads', async () => {
  const designs = Array.from({ length: 20 }, (_, number) => ask(`/share/${number}.tqc`));
  expect(await ask('/home/a.tqc')).toBe('/home/a.tqc');
  await vi.advanceTimersByTimeAsync(5000);
  // With the usual 4 threads one call runs at a time: number 19 never left the queue, yet its own
  // 5 seconds ran out too.
  expect(await designs[19]).toBe('/share/19.tqc can not be reached: its folder does not answer.');
  // The next ones don't wait for it again.
  expect(await ask('/share/other/b.tqc')).toContain('does not answer');
  expect(await ask('/home/a.tqc')).toBe('/home/a.tqc');
  expect(share.waiting).toHaveLength(1);

  share.isAnswering = true;
  // The released call wakes the next in the queue, which finds itself given up and wakes the one
  // after it, until the place is forgotten.
  for (const go of share.waiting) go();
  await vi.advanceTimersByTimeAsync(0);
  expect(await ask('/share/1.tqc')).toBe('/share/1.tqc');
});

test('a folder of which one file answers and another hangs counts as hanging', async () => {
  vi.stubEnv('UV_THREADPOOL_SIZE', '8');
  // The limit is worked out on import, so only a fresh copy of the module sees 8 threads and
  // allows 2 calls.
  vi.resetModules();
  const { reach } = await import('./reach');
  vi.unstubAllEnvs();
  share.waiting.length = 0;
  share.isAnswering = false;
  const look = (name: string) =>
    reach(`/share/${name}`, async () => name).catch((error: Error) => error.message);
  const files = ['a', 'b', 'c'].map(look);
  await vi.advanceTimersByTimeAsync(5000);
  await Promise.all(files);
  expect(share.waiting).toHaveLength(2);
  share.waiting[0]!();
  await vi.advanceTimersByTimeAsync(0);
  void look('d');
  await vi.advanceTimersByTimeAsync(0);
  // One of two silent calls has ended, which leaves one: "d" is refused before it asks for
  // anything. A third entry would mean that it was let through.
  expect(share.waiting).toHaveLength(2);
});

test('work that was given up learns it before it changes the file', async () => {
  let isChanged = false;
  const writing = reach('/home/a.tqc', async (signal) => {
    // Past the 60 seconds for the work, so the signal is already aborted when this ends.
    await new Promise((done) => setTimeout(done, 90_000));
    signal.throwIfAborted();
    isChanged = true;
  }).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(await writing).toContain('does not answer');
  expect(isChanged).toBe(false);
});

test.skipIf(process.platform !== 'linux').each([
  ['/mnt/labels/a/b.tqc', '/mnt/labels'],
  ['/mnt/labels 2/b.tqc', '/mnt/labels 2/b.tqc'],
  ['/mnt/labels/inner/b.tqc', '/mnt/labels/inner'],
  ['/home/b.tqc', '/home/b.tqc'],
])('%s hangs with %s', (path, place) => {
  expect(placeOf(path, ['/', '/mnt/labels', '/mnt/labels/inner'])).toBe(place);
});
