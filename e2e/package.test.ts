import { execFile, execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import { startTavrel } from './helper';

const run = promisify(execFile);
const root = resolve(import.meta.dirname, '..');

test('The packed program runs by itself, on any path and in a folder that nobody may write', async () => {
  await run(process.execPath, ['scripts/package.mjs'], { cwd: root });
  const [archive] = readdirSync(join(root, 'packaged')).filter((name) => /\.(tar\.gz|zip)$/.test(name));
  const place = mkdtempSync(join(tmpdir(), 'all my programs '));
  onTestFinished(() => {
    execFileSync('chmod', ['-R', 'u+w', place]);
    rmSync(place, { recursive: true, force: true });
  });
  await run('tar', ['-xf', join(root, 'packaged', archive!), '-C', place]);
  await run('chmod', ['-R', 'a-w', place]);
  const [name] = readdirSync(place);
  const folder = join(place, name!);

  const { stdout } = await run(join(folder, 'tavrel'), ['--smoke-test']);
  expect(stdout).toMatch(/\[SMOKE\] RESULT: (\d+)\/\1 passed, 0 failed/);
  expect(readdirSync(join(folder, 'app/main')).filter((file) => file.endsWith('.map'))).toEqual([]);

  const app = await startTavrel({
    program: join(folder, 'app/main/main.js'),
    args: [join(root, 'examples/hello.tqc')],
  });
  const design = await app.design('hello', 'Design');
  await design.see('TAVREL-0001');
});
