/*
 * Hashes the same content with the page's function and from a file on disk, whole and in part, and
 * compares the JSON answers.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { hashOf } from '../window/files';
import { diskFileHash } from './answers';

test('the main process and a page give one content the same hash, and another one another', async () => {
  const path = join(tmpdir(), `content-${process.pid}`);
  onTestFinished(() => rmSync(path));
  const seen = new Set<string>();
  for (const size of [5, 2 ** 20, 2 ** 20 + 1, 3_000_001])
    for (const letter of ['a', 'b']) {
      // Only the last byte differs between the two letters, so a hash that missed it would give
      // both contents the same entry.
      const content = Buffer.alloc(size, 'x').fill(letter, size - 1);
      writeFileSync(path, content);
      const hash = await hashOf(content);
      expect((await diskFileHash(path)).body).toBe(JSON.stringify(hash));
      const beginning = content.subarray(0, size - 2);
      expect((await diskFileHash(path, size - 2)).body).toBe(JSON.stringify(await hashOf(beginning)));
      seen.add(`${size} ${hash}`);
    }
  // Four sizes times two letters.
  expect(seen.size).toBe(8);
});
