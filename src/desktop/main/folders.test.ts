/*
 * Checks, in a system folder of its own set through TMPDIR, that temporaryFolder closes the user's
 * folder again and turns to another one when the name is taken by a link or, if run as root, by
 * another user's folder.
 */
import { chmodSync, chownSync, mkdirSync, mkdtempSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from './folders';

test.skipIf(process.platform === 'win32')(
  'nobody else can look into temporary files, whoever made the folder',
  () => {
    const system = mkdtempSync(join(tmpdir(), 'folders-'));
    onTestFinished(() => rmSync(system, { recursive: true, force: true }));
    vi.stubEnv('TMPDIR', system);
    const isClosed = (folder: string) => (statSync(folder).mode & 0o777) === 0o700;
    const folder = temporaryFolder();
    expect(isClosed(folder)).toBe(true);
    chmodSync(folder, 0o777);
    // The array is filled from the left, so the mode is read after the call has closed the folder.
    expect([temporaryFolder(), isClosed(folder)]).toEqual([folder, true]);

    // A stranger's link would have a folder of his choice closed, or read what lands there.
    rmSync(folder, { recursive: true });
    const other = join(system, 'other');
    mkdirSync(other, { mode: 0o755 });
    symlinkSync(other, folder);
    expect([isClosed(temporaryFolder()), isClosed(other)]).toEqual([true, false]);
    // Only root may give a folder away.
    if (process.getuid!() !== 0) return;
    rmSync(folder);
    mkdirSync(folder);
    chownSync(folder, 12345, 12345);
    expect(temporaryFolder()).not.toBe(folder);
  },
);
