import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBrowser, ensurePackages, ensureTestTools, giveBack, root } from './ensure.mjs';

ensurePackages();
if (!ensureBrowser() || !ensureTestTools()) process.exit(1);
const { ensureBuild } = await import('./build.mjs');

const only = process.argv.slice(2);
const options = { cwd: root, stdio: 'inherit' };

const checks = only.length > 0 ? null : once(spawn(process.execPath, ['scripts/check.mjs'], options), 'exit');
await ensureBuild();
const checked = !checks || (await checks)[0] === 0;

const report = join(root, 'test-results', 'report.json');
mkdirSync(join(root, 'test-results'), { recursive: true });
rmSync(report, { force: true });
const vitest = [
  'node_modules/vitest/vitest.mjs',
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${report}`,
  ...only,
];
const ran = spawnSync(process.execPath, vitest, options).status === 0;

giveBack(join(root, 'node_modules'), join(root, 'test-results'));

// The type-checks and the linter count as one test; a run that could not finish counts as a failure too.
const { numPassedTests = 0, numFailedTests = 0 } = existsSync(report)
  ? JSON.parse(readFileSync(report, 'utf8'))
  : {};
if (!ran && root.includes(' '))
  console.log(
    'Some tests of pages fail below a folder with a space in its name: vitest replaces no modules there.',
  );
const failed = numFailedTests + (checked ? 0 : 1) + (!ran && numFailedTests === 0 ? 1 : 0);
console.log(`${numPassedTests + (checked && only.length === 0 ? 1 : 0)} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);
