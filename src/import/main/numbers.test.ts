/*
 * Runs numbersToCSV first without a converter and then with a shell script in its place.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { numbersToCSV } from './numbers';

test('The converter is given the file and a place for its text, whatever their names', async () => {
  const programs = mkdtempSync(join(tmpdir(), 'tavrel-programs-'));
  onTestFinished(() => rmSync(programs, { recursive: true }));
  // The folder of programs is still empty, so the text stays as empty as it was prepared.
  expect(await numbersToCSV('/My $list.numbers', programs)).toBe('');
  const name = `numbers-to-csv-${process.arch === 'arm64' ? 'arm64' : 'intel'}`;
  const folder = join(programs, `${name}.app/Contents/MacOS`);
  mkdirSync(folder, { recursive: true });
  // Writes its first three arguments into the file named by the fourth, then fails: what it wrote
  // counts all the same. "$list" arrives unchanged because no shell reads the path.
  writeFileSync(join(folder, name), '#!/bin/sh\necho "$1 $2 $3" > "$4"\nexit 1\n', { mode: 0o755 });
  expect(await numbersToCSV('/My $list.numbers', programs)).toBe('--file /My $list.numbers --csv\n');
});
