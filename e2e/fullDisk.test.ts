/*
 * Runs the app and its updater against disks that are really full. `smallDisk` mounts a small file
 * system in memory, and a test is skipped where this isn't permitted. Saving, printing and
 * updating are then each driven into the lack of room, and each test checks what is left: the old
 * file unchanged, a print that can go on, a program folder without remains.
 */
import { execFileSync } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { fetchRelease } from '../src/shell/main/updates/installation';
import { text, writeDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { pagesOf, printedPdfs } from './printed';

/** A folder on a disk of so many kilobytes, where this user may have one. */
const smallDisk = (size: number, folder = mkdtempSync(join(tmpdir(), 'tavrel-disk-'))): string | null => {
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  try {
    // Mounting usually needs special rights; a failure gives null, not an error, and the caller
    // skips its test.
    execFileSync('mount', ['-t', 'tmpfs', '-o', `size=${size}k`, 'tavrel-test', folder], { stdio: 'ignore' });
  } catch {
    return null;
  }
  // Registered only once the mount has succeeded. With -l the folder is detached even if something
  // still uses it.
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
  // The number may be stored with or without quotes; both are accepted.
  await until(async () => /"PRINTER_COPIES":"?7/.test(readFileSync(other, 'utf8')), 'Not saved');
});

test.for(['COLOR_MODE_1C', 'COLOR_MODE_FULL'])(
  'A label for which the disk has no room (%s) prints once it has',
  async (mode, { skip }) => {
    const data = testFolder();
    const temporary = join(data, 'tavrel-temp');
    mkdirSync(temporary);
    const path = join(data, 'Badge.tqc');
    writeDesign(path, [text('HELLO', -500, -200, { fontSize: 200 })], {
      printerConfig: { COLOR_MODE: mode },
    });
    // Only the temporary folder is small. The design and the other data stay on the ordinary disk,
    // so it is the print that runs out of room.
    if (!smallDisk(100, temporary)) return skip('no disk can be made here');
    const app = await startTavrel({ args: [path], data });
    const design = await app.design('Badge');
    const rest = join(temporary, 'rest');
    try {
      writeFileSync(rest, 'x'.repeat(100_000));
    } catch {
      // Full.
    }
    await design.press('Ctrl+P');
    await design.see('The disk is full.');
    // Making room alone isn't enough: the waiting print goes on with Resume.
    rmSync(rest);
    await design.click('Resume');
    const [pdf] = await printedPdfs(app);
    // Counts marks on the page, so an empty PDF doesn't pass for a printed label.
    expect(pagesOf(pdf!, 100)[0]!.data.filter(Boolean).length).toBeGreaterThan(1000);
  },
);

test('A new version that does not fit on the disk changes nothing', async ({ skip }) => {
  const disk = smallDisk(1000);
  if (!disk) return skip('no disk can be made here');
  const source = testFolder();
  writeFileSync(join(disk, 'tavrel'), 'the program');
  const fetchArchive = async (content: Buffer) => {
    writeFileSync(join(source, 'content'), content);
    // The default limit for output is about a megabyte, less than the larger archive.
    const archive = execFileSync('tar', ['-cz', '-C', join(source, '..'), basename(source)], {
      maxBuffer: 10_000_000,
    });
    const server = createServer((_, response) => response.end(archive)).listen(0, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    // The sum fits the archive, so a mismatch can't be the reason for the refusal.
    const sha512 = createHash('sha512').update(archive).digest('hex');
    const release = { version: '2', system: '', file: 'archive', sha512, signature: '' };
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
    await fetchRelease({ folder: disk, key: '' }, release, address, new AbortController().signal, () => {});
  };
  // The archive is too large, or only what is in it.
  for (const content of [randomBytes(2_000_000), Buffer.alloc(2_000_000)]) {
    // Random bytes hardly shrink, so that archive alone exceeds the 1000 kilobytes. Two million
    // zeros shrink to a few kilobytes: the archive fits, and unpacking fails.
    await expect(fetchArchive(content)).rejects.toMatchObject({ code: 'ENOSPC' });
    expect(readdirSync(disk)).toEqual(['tavrel']);
  }
});
