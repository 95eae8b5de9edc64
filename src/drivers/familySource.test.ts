/*
 * Checks how familySource searches for printers and looks one up while devices fail, hang or share
 * an id. The made-up family numbers its devices from 0, and the function at that index gives the
 * device's answer.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { PrinterRecord } from '../model/records';
import type { SourcePrinter } from './contract';
import { familySource } from './familySource';

// A device that is left out gets logged, which would clutter the test's output.
vi.spyOn(console, 'error').mockImplementation(() => {});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Has just the members that these tests need, hence the cast.
 */
const printer = (id: string, serial = '') =>
  ({ id, toRecord: () => PrinterRecord({ id }), nativeDevice: { serial } }) as SourcePrinter;

const sourceOf = (...answers: (() => Promise<SourcePrinter | SourcePrinter[]>)[]) =>
  familySource({
    name: 'Test',
    idPrefixes: ['Test-USB'],
    devices: async () => [...answers.keys()],
    printersOf: (device) => answers[device]!(),
  });

test('a device that fails leaves only itself out', async () => {
  const source = sourceOf(
    async () => printer('a'),
    () => Promise.reject(new Error('no answer')),
    async () => [printer('left'), printer('right')],
  );
  // The devices are asked at once, yet the list keeps their order.
  expect((await source.printers()).map((found) => found.id)).toEqual(['a', 'left', 'right']);
  expect((await source.get('right')).id).toBe('right');
  await expect(source.get('b')).rejects.toThrow('could not find printer with id b');
});

test('two printers that call themselves the same are told apart, also when one is switched off', async () => {
  const second = vi.fn(async () => [printer('a', '2')]);
  const source = sourceOf(async () => printer('a', '1'), second);
  const idsFound = async () => (await source.printers()).map((found) => found.toRecord().id);
  expect(await idsFound()).toEqual(['a.1', 'a.2']);
  expect((await source.get('a.2')).nativeDevice?.serial).toBe('2');
  // Now only one printer calls itself "a", but it keeps the id "a.1": an id once seen twice stays
  // marked as shared, so a stored id goes on working.
  second.mockResolvedValue([]);
  expect(await idsFound()).toEqual(['a.1']);
});

test('a printer is found beside one that hangs, which is asked only once', async () => {
  const hanging = vi.fn(() => new Promise<SourcePrinter>(() => {}));
  const source = sourceOf(hanging, async () => printer('a'));
  expect((await source.get('a')).id).toBe('a');
  expect((await source.get('a')).id).toBe('a');
  // The first question is still open at the second look-up, which joins it.
  expect(hanging).toHaveBeenCalledTimes(1);
});

test('a search goes on without a device that never answers', async () => {
  // Must come before the search, or its timeouts would run on the real clock.
  vi.useFakeTimers();
  const search = sourceOf(
    () => new Promise(() => {}),
    async () => printer('a'),
  ).printers();
  // The limit for one device; the whole search has another 500 ms.
  await vi.advanceTimersByTimeAsync(7000);
  expect((await search).map(({ id }) => id)).toEqual(['a']);
});

test('a device that never answers ends the search after 7.5 seconds where it is the only one', async () => {
  vi.useFakeTimers();
  const search = sourceOf(() => new Promise(() => {})).printers();
  // Awaits the rejection before the clock moves, as otherwise it would come while nobody handles
  // it.
  const ended = expect(search).rejects.toThrow('Test printers timeout');
  await vi.advanceTimersByTimeAsync(7500);
  await ended;
});
