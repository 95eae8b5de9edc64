import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startTavrel, until } from './helper';

/** A folder on a disk of so many kilobytes, where this user may have one. */
const smallDisk = (size: number): string | null => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-disk-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  try {
    execFileSync('mount', ['-t', 'tmpfs', '-o', `size=${size}k`, 'tavrel-test', folder], { stdio: 'ignore' });
  } catch {
    return null;
  }
  onTestFinished(() => void execFileSync('umount', ['-l', folder]));
  return folder;
};

test('A design on a full disk keeps its file, says why, and is saved elsewhere', async ({ skip }) => {
  const disk = smallDisk(200);
  if (!disk) return skip('no disk can be made here');
  const path = join(disk, 'Badge.tqc');
  copyFileSync(join(import.meta.dirname, '../examples/Badge.tqc'), path);
  const before = readFileSync(path, 'utf8');
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Badge');
  await design.fill('Copies', '7');
  try {
    writeFileSync(join(disk, 'rest'), 'x'.repeat(200_000));
  } catch {
    // Full.
  }
  await design.press('Ctrl+S');
  await design.see('The disk is full.');
  expect(readFileSync(path, 'utf8')).toBe(before);
  await design.click('Save Elsewhere');
  const other = join(app.data, 'Elsewhere.tqc');
  await design.fill('Name', other);
  await design.press('Enter');
  await app.design('Elsewhere');
  await until(async () => /"PRINTER_COPIES":"?7/.test(readFileSync(other, 'utf8')), 'Not saved');
});
