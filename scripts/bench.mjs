/*
 * Runs the chosen benchmark files one after another, each in a Node process of its own, once
 * packages, browser and build are ready.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBuild } from './build.mjs';
import { ensureBrowser, ensurePackages, root } from './ensure.mjs';

// `npm run bench` prints all figures, `npm run bench windows` those of bench/windows.bench.ts.

ensurePackages();
if (!ensureBrowser()) process.exit(1);
await ensureBuild();

const wanted = process.argv.slice(2);
const files = readdirSync(join(root, 'bench'))
  .filter((name) => name.endsWith('.bench.ts'))
  .filter((name) => wanted.length === 0 || wanted.some((part) => name.includes(part)));
let failed = false;
for (const file of files) {
  const { status } = spawnSync(process.execPath, ['--import', 'tsx', join('bench', file)], {
    cwd: root,
    stdio: 'inherit',
  });
  // A process ended by a signal has the status null, which counts as failed too; the remaining
  // files still run.
  failed ||= status !== 0;
}
process.exit(failed ? 1 : 0);
