/*
 * Tests replaceFile on a real temporary folder: what the new file takes over from the old one,
 * what is written to directly, and what remains when the writer is killed. The last test runs the
 * writer as a process of its own, since only that can be killed halfway.
 */
import { execFileSync, spawn } from 'node:child_process';
import {
  chmodSync,
  chownSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { wait } from '../../lib/promises';
import { replaceFile } from './replaceFile';

const newFolder = (): string => {
  const folder = mkdtempSync(join(tmpdir(), 'replace-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
};

test('a shared file keeps its group and rights, and a link its goal', async () => {
  const folder = newFolder();
  const path = join(folder, 'shared.tqc');
  writeFileSync(path, 'old');
  // Set apart from the writing, because the umask could take the group's right to write away.
  chmodSync(path, 0o664);
  // Root may give a file to any group, so a foreign one shows that the group is carried over.
  // Others keep the group that the file has.
  const gid = process.getuid?.() === 0 ? 4 : statSync(path).gid;
  chownSync(path, statSync(path).uid, gid);
  const links = ['link', 'link to nothing'].map((name) => join(folder, name));
  symlinkSync('shared.tqc', links[0]!);
  // Its goal doesn't exist yet, so the path is found by reading the link itself, and the file is
  // created there.
  symlinkSync('new.tqc', links[1]!);
  for (const link of links) await replaceFile(link, 'new');
  expect(readFileSync(path, 'utf8')).toBe('new');
  expect(statSync(path)).toMatchObject({ gid, mode: 0o100664 });
  expect(links.map((link) => readlinkSync(link))).toEqual(['shared.tqc', 'new.tqc']);
});

test.skipIf(process.platform === 'win32')('what is no file stays what it is', async () => {
  const folder = newFolder();
  const pipe = join(folder, 'pipe');
  execFileSync('mkfifo', [pipe]);
  // Opening a pipe for writing waits for a reader, so without this one the write would never end.
  const reader = spawn('cat', [pipe]);
  let read = '';
  reader.stdout.on('data', (text) => {
    read += text;
  });
  const ended = new Promise((done) => reader.once('close', done));
  await replaceFile(pipe, 'label');
  await ended;
  expect(read).toBe('label');
  expect(statSync(pipe).isFIFO()).toBe(true);
  mkdirSync(join(folder, 'sub'));
  await expect(replaceFile(join(folder, 'sub'), 'x')).rejects.toMatchObject({ code: 'EISDIR' });
});

test('a program killed while it writes leaves the old file or the new one, and nothing after the next save', async () => {
  const folder = newFolder();
  const path = join(folder, 'design.tqc');
  const size = 20_000_000;
  writeFileSync(path, 'a'.repeat(size));
  const script = `
    import { register } from 'tsx/esm/api';
    register();
    const { replaceFile } = await import(${JSON.stringify(new URL('replaceFile.ts', import.meta.url).href)});
    console.log('begins');
    for (let i = 0; ; i++) await replaceFile(${JSON.stringify(path)}, 'abcdefgh'[i % 8].repeat(${size}));`;
  // At least three kills, and on until one leaves a second file behind; otherwise the last check
  // would have nothing to remove.
  for (let kill = 0; kill < 3 || readdirSync(folder).length === 1; kill++) {
    const writer = spawn(process.execPath, ['--input-type=module', '-e', script]);
    // Loading the modules takes its time too; the delay counts from the first write, and grows by
    // 15 ms each round to hit other moments.
    await new Promise((begun) => writer.stdout.once('data', begun));
    await wait(20 + kill * 15);
    writer.kill('SIGKILL');
    // A leftover is removed only once its process has ended.
    await new Promise((done) => writer.once('close', done));
    const text = readFileSync(path, 'latin1');
    // Each version is one letter repeated, so a mixture or a short file fails.
    expect(text === text[0]!.repeat(size)).toBe(true);
  }
  await replaceFile(path, 'last');
  // The removal goes on after replaceFile has returned, so this looks repeatedly.
  await expect.poll(() => readdirSync(folder)).toEqual(['design.tqc']);
}, 60_000);
