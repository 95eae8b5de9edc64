import { afterEach, expect, test, vi } from 'vitest';
import { PrinterRecord } from '../../model/records';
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

  // Also while the window prints elsewhere.
  const printer = PrinterRecord({ id: 'dead' });
  const printFor = (id: string, isStuck: boolean) =>
    void requestCallbacks.whilePrinting(
      '/shared.tqc',
      () => new Promise(() => {}),
      () => isStuck,
      { id, printer },
    );
  const third = wait('third', '/shared.tqc');
  printFor('third', true);
  printFor('elsewhere', false);
  await vi.advanceTimersByTimeAsync(3 * 60_000);
  expect(await third).toMatch('printer does not respond');
  // The next one for that printer need not wait so long to hear it.
  const fourth = wait('fourth', '/shared.tqc');
  printFor('fourth', true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await fourth).toMatch('printer does not respond');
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
