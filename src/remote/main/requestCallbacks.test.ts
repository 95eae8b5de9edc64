import { afterEach, expect, test, vi } from 'vitest';
import { requestCallbacks } from './requestCallbacks';

afterEach(() => vi.useRealTimers());

const wait = (requestRef: string, window: string) =>
  requestCallbacks
    .wait(requestRef, { window, callbackHandlesPrinting: false, returnsPdf: false })
    .catch((error: Error) => error.message);

test('a request ends when its window shows no life, but not while that prints', async () => {
  vi.useFakeTimers();
  const silent = wait('silent', '/silent.tqc');
  const busy = wait('busy', '/busy.tqc');
  let finish = () => {};
  const print = requestCallbacks.whilePrinting('/busy.tqc', () => new Promise<void>((end) => (finish = end)));
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(await silent).toMatch('does not answer');
  expect(requestCallbacks.hasFailed('silent')).toBe(true);
  finish();
  await print;
  requestCallbacks.get('busy')?.callback({});
  expect(await busy).toEqual({});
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
