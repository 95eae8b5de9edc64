/*
 * Checks how temporary paths are tracked, in a data folder of its own. The order of the tests
 * matters: only the module's first call of `temporaryPath` adds the exit listener that the first
 * test counts.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { forgetTemporary, temporaryPath } from './temporaryFiles';

const folder = mkdtempSync(join(tmpdir(), 'temporary-'));
process.env.TAVREL_DATA = folder;
afterAll(() => rmSync(folder, { recursive: true }));

test('a program that runs all day waits once for its end, however many files came and went', () => {
  const before = new Set(process.listeners('exit'));
  for (let print = 0; print < 20; print++) forgetTemporary(temporaryPath('png'));
  const path = temporaryPath('png');
  writeFileSync(path, '');
  const added = process.listeners('exit').filter((listener) => !before.has(listener));
  expect(added).toHaveLength(1);
  // Taken off before it is called by hand, or it would run again when the test process ends.
  process.off('exit', added[0]!);
  added[0]!(0);
  expect(existsSync(path)).toBe(false);
});

test('files find their place again after the system has cleared it away', () => {
  // `temporaryPath` itself creates no folder; the write below needs `folders()` to do that again.
  rmSync(dirname(temporaryPath('png')), { recursive: true });
  const path = temporaryPath('png');
  writeFileSync(path, '');
  forgetTemporary(path);
  expect(existsSync(path)).toBe(true);
});
