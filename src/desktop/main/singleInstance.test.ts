/*
 * Lets six processes reach for one folder at the same moment and checks that exactly one becomes
 * its owner. Each child reports that it has begun, then waits on stdin until all are up, so that
 * slow starts don't spread the race out. The rounds share the folder, and each owner is killed, so
 * the next round has to get past what it left.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { isRunning } from './singleInstance';

/** Starts programs at the same moment. The first one that took the folder, and how many handed their arguments over. */
const startMany = async (folder: string, count: number) => {
  const script = `
    import { register } from 'tsx/esm/api';
    register();
    const { singleInstance } = await import(${JSON.stringify(new URL('singleInstance.ts', import.meta.url).href)});
    console.log('begins');
    await new Promise((ready) => process.stdin.once('data', ready));
    const owner = await singleInstance(${JSON.stringify(folder)}, () => {});
    console.log(owner ? 'owns' : 'handed over');
    if (!owner) process.exit();`;
  const starts = Array.from({ length: count }, () =>
    spawn(process.execPath, ['--input-type=module', '-e', script]),
  );
  onTestFinished(() => starts.forEach((start) => void start.kill('SIGKILL')));
  const says = (start: ChildProcess) =>
    new Promise<string>((heard) => start.stdout!.once('data', (text) => heard(String(text).trim())));
  await Promise.all(starts.map(says));
  // These listeners must be in place before "go" is written: stdout is flowing already, and a line
  // without a listener would be lost.
  const outcomes = starts.map(says);
  const begun = performance.now();
  for (const start of starts) start.stdin.write('go');
  const owners = (await Promise.all(outcomes)).flatMap((outcome, i) =>
    outcome === 'owns' ? starts[i]! : [],
  );
  return { owners, elapsed: performance.now() - begun };
};

test.skipIf(process.platform === 'win32')(
  'one program owns a folder, whatever the last one left',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'instance-'));
    onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
    // A stranger runs under the number of a program that died.
    writeFileSync(join(folder, 'instance.lock'), `${process.pid} long ago`);
    // The first round meets a living process number with the wrong begin, the later ones the
    // number of a killed owner.
    for (let round = 0; round < 3; round++) {
      const { owners, elapsed } = await startMany(folder, 6);
      expect(owners).toHaveLength(1);
      // Less than REMOVAL_MS, so no round can pass by waiting for an abandoned removal folder to
      // expire.
      expect(elapsed).toBeLessThan(4000);
      expect(isRunning(folder)).toBe(true);
      // SIGKILL skips the exit handler that would remove the lock.
      owners[0]!.kill('SIGKILL');
      await new Promise((gone) => owners[0]!.once('exit', gone));
      expect(isRunning(folder)).toBe(false);
    }
  },
  60_000,
);
