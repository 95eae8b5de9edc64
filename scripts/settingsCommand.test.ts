/*
 * Runs the settings command as a child process against a temporary data folder, and checks both
 * what it answers and who owns what it leaves on disk. The steps build on one another: the first
 * unpin needs the pin before it, and the second needs the first.
 */
import { execFile } from 'node:child_process';
import { chownSync, copyFileSync, mkdirSync, mkdtempSync, readFileSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';

const root = resolve(import.meta.dirname, '..');
const isRoot = process.getuid?.() === 0;

test('designs are pinned and unpinned by commands, and the files stay those of the account', async () => {
  const home = mkdtempSync(join(tmpdir(), 'service-'));
  const labels = join(home, 'labels');
  const data = join(home, 'data');
  mkdirSync(labels);
  copyFileSync(join(root, 'examples/hello.tqc'), join(labels, 'hello.tqc'));
  // As root, the test gives away the home folder before the data folder exists, so the command has
  // to take the account from the nearest parent.
  const account = isRoot ? 12345 : process.getuid?.();
  if (isRoot) chownSync(home, 12345, 12345);
  // A failing command resolves too, with its stderr, so that an expected error is compared like an
  // answer.
  const set = async (...args: string[]) => {
    const env = { ...process.env, TAVREL_DATA: data };
    const run = promisify(execFile)(process.execPath, [join(root, 'scripts/settings.mjs'), ...args], { env });
    return run.then(
      ({ stdout }) => stdout.trim(),
      ({ stderr }) => stderr.trim(),
    );
  };
  const stored = () => JSON.parse(readFileSync(join(data, 'Settings'), 'utf8'));

  expect(await set('pin', join(labels, 'hello.tqc'))).toBe(`Pinned ${labels}/hello.tqc`);
  expect(statSync(join(data, 'Settings')).uid).toBe(account);
  expect(statSync(join(data, 'logs')).uid).toBe(account);
  expect(await set('unpin', 'hello')).toBe(`Unpinned ${labels}/hello.tqc`);
  expect(stored().pinnedDocs).toEqual([]);
  expect(await set('unpin', 'hello')).toContain('is not pinned');
}, 60_000);
