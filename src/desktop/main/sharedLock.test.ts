/*
 * Lets 200 calls in one process compete for the same lock file, and counts how many are inside at
 * a time and how often the work ran.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { whileLocked } from './sharedLock';

test('Many turns at the same instant come one after another, and each once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  let runs = 0;
  let inside = 0;
  const work = async () => {
    expect(++inside).toBe(1);
    runs++;
    // Gives way to the other calls while inside, so that an overlap would show as 2.
    await new Promise((done) => setImmediate(done));
    inside--;
  };
  await Promise.all(Array.from({ length: 200 }, () => whileLocked(join(folder, 'lock'), work)));
  expect(runs).toBe(200);
}, 30_000);
