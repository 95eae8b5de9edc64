/*
 * Checks order, retries and time limits of the promise helpers on a fake clock, so that delays
 * cost no real time. Where a rejection depends on a timer, the expectation is attached first, then
 * the clock moves, and only then is the expectation awaited. Otherwise the promise would reject
 * with nobody handling it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { promiseWithTimeout, retryForMs, retryOperation, serialize } from './promises';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Each call has its own counter, and the message carries the attempt's number, so a test can tell
 * which failure came through.
 */
const failing = () => {
  let attempts = 0;
  return vi.fn(async () => {
    throw new Error(`failure ${++attempts}`);
  });
};

test('serialize runs one after another, adds list results one level deep and stops at a failure', async () => {
  const order: string[] = [];
  const step = (name: string, result: number | number[]) => async () => {
    order.push(`${name} begins`);
    // Gives way once, so that operations running side by side would show "b begins" before "a
    // ends".
    await Promise.resolve();
    order.push(`${name} ends`);
    return result;
  };
  expect(await serialize([step('a', 1), step('b', [2, 3]), step('c', 4)])).toEqual([1, 2, 3, 4]);
  expect(order).toEqual(['a begins', 'a ends', 'b begins', 'b ends', 'c begins', 'c ends']);

  const never = vi.fn(async () => 1);
  await expect(serialize([failing(), never])).rejects.toThrow('failure 1');
  expect(never).not.toHaveBeenCalled();
});

// Zero attempts still run once, because the count is checked only after a failure.
test.each([
  { attempts: 3, runs: 3 },
  { attempts: 1, runs: 1 },
  { attempts: 0, runs: 1 },
])('retryOperation with $attempts attempts runs $runs times', async ({ attempts, runs }) => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const operation = failing();
  const result = expect(retryOperation(operation, 50, attempts, 'status')).rejects.toThrow(`failure ${runs}`);
  await vi.runAllTimersAsync();
  await result;
  expect(operation).toHaveBeenCalledTimes(runs);
  expect(warnings).toHaveBeenCalledTimes(runs - 1);
  if (runs > 1)
    expect(warnings).toHaveBeenCalledWith(
      'retryOperation:status will retry 2x after 50ms (Error: failure 1)',
    );
});

test('promiseWithTimeout: whatever comes first decides', async () => {
  const never = () => new Promise<string>(() => {});
  const late = expect(promiseWithTimeout(100, never, 'too late')).rejects.toThrow('too late');
  await vi.advanceTimersByTimeAsync(100);
  await late;
  await expect(promiseWithTimeout(100, failing(), 'too late')).rejects.toThrow('failure 1');
  expect(await promiseWithTimeout(100, async () => 'done', 'too late')).toBe('done');
  // A timer left behind by an operation that settled early would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

test('retryForMs starts no attempt after its time', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const operation = failing();
  const options = { timeoutMs: 5500, delay: 200, failureMessage: 'no answer' };
  const result = expect(retryForMs(options, operation)).rejects.toThrow('no answer');
  await vi.advanceTimersByTimeAsync(5500);
  await result;
  const attempts = operation.mock.calls.length;
  // Attempts start at 0, 200, and so on up to 5400 ms: 27 pauses, so 28 attempts.
  expect(attempts).toBe(28);
  // The pause begun at 5400 ends at 5600, after the timeout, and must not lead to another attempt.
  await vi.advanceTimersByTimeAsync(5000);
  expect(operation).toHaveBeenCalledTimes(attempts);
});
