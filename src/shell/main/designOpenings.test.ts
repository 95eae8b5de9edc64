import { afterEach, expect, test, vi } from 'vitest';
import { DesignOpenings } from './designOpenings';

afterEach(() => vi.useRealTimers());

test('designs open four at a time, and one that hangs gives way', async () => {
  vi.useFakeTimers();
  const openings = new DesignOpenings();
  const begun: (() => void)[] = [];
  for (let design = 0; design < 9; design++) openings.begin().then((end) => begun.push(end));
  await vi.advanceTimersByTimeAsync(0);
  expect(begun).toHaveLength(4);
  begun[0]!();
  begun[0]!();
  await vi.advanceTimersByTimeAsync(0);
  expect(begun).toHaveLength(5);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(begun).toHaveLength(9);
});
