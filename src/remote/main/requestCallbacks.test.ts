import { afterEach, expect, test, vi } from 'vitest';
import { requestCallbacks } from './requestCallbacks';

afterEach(() => vi.useRealTimers());

const wait = (requestRef: string, window: string) =>
  requestCallbacks
    .wait(requestRef, { window, callbackHandlesPrinting: false, returnsPdf: false })
    .catch((error: Error) => error.message);

test('a request ends when its window shows no life, but not while that prints on a sound printer', async () => {
  vi.useFakeTimers();
  const silent = wait('silent', '/silent.tqc');
  const [first, second] = [wait('first', '/busy.tqc'), wait('second', '/busy.tqc')];
  let finish = () => {};
  let stuck = false;
  const print = requestCallbacks.whilePrinting(
    '/busy.tqc',
    () => new Promise<void>((end) => (finish = end)),
    () => stuck,
  );
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(await silent).toMatch('does not answer');
  expect(requestCallbacks.hasFailed('silent')).toBe(true);
  requestCallbacks.get('first')?.callback({});
  expect(await first).toEqual({});
  stuck = true;
  await vi.advanceTimersByTimeAsync(3 * 60_000);
  expect(await second).toMatch('printer does not respond');
  finish();
  await print;
});

test('a reference is taken once, and a second answer changes nothing', async () => {
  const answer = wait('constructor', '/a.tqc');
  const waiting = requestCallbacks.get('constructor');
  waiting?.callback({ error: new Error('first') });
  waiting?.callback({});
  expect(await answer).toBe('first');
  expect(requestCallbacks.isUsed('constructor')).toBe(true);
  expect(requestCallbacks.get('constructor')).toBeUndefined();
  expect(requestCallbacks.isUsed('__proto__')).toBe(false);
});
