/*
 * Runs the checks beside the build, then the tests with vitest, and prints one line of counts with
 * an exit code to match. Arguments are passed to vitest, and with any of them the checks are left
 * out. The counts come from the JSON report of the run.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureBrowser, ensurePackages, ensureTestTools, giveBack, root } from './ensure.mjs';

ensurePackages();
if (!ensureBrowser() || !ensureTestTools()) process.exit(1);
const { ensureBuild } = await import('./build.mjs');

const only = process.argv.slice(2);
const options = { cwd: root, stdio: 'inherit' };

/**
 * The exit is listened for from the start: checks that end during the build would otherwise be
 * waited for without end.
 */
const checks = only.length > 0 ? null : once(spawn(process.execPath, ['scripts/check.mjs'], options), 'exit');
await ensureBuild();
const checked = !checks || (await checks)[0] === 0;

const report = join(root, 'test-results', 'report.json');
mkdirSync(join(root, 'test-results'), { recursive: true });
// An older report must not be counted when vitest ends before it writes one.
rmSync(report, { force: true });
const vitest = [
  'node_modules/vitest/vitest.mjs',
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${report}`,
  ...only,
];
// What tests leave goes with their own temporary folder. Some look into it as another user.
const temporary = mkdtempSync(join(tmpdir(), 'tavrel-tests-'));
// mkdtemp lets in the owner alone; this opens the folder to other users, with the sticky bit as on
// /tmp.
chmodSync(temporary, 0o1777);
// Ctrl+C reaches the tests, too: they end first.
process.on('SIGINT', () => {});
const env = { ...process.env, TMPDIR: temporary, TEMP: temporary };
const ran = (await once(spawn(process.execPath, vitest, { ...options, env }), 'exit'))[0] === 0;
rmSync(temporary, { recursive: true, force: true, maxRetries: 20 });

giveBack(join(root, 'node_modules'), join(root, 'test-results'));

// The type-checks and the linter count as one test; a run that could not finish counts as a failure too.
const {
  numPassedTests = 0,
  numFailedTests = 0,
  testResults = [],
} = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {};
const isChosenByName = only.some((argument) => argument.startsWith('-'));
const skipped = isChosenByName
  ? []
  : testResults.flatMap(({ assertionResults }) =>
      assertionResults.filter(({ status }) => status === 'skipped' || status === 'pending'),
    );
for (const { fullName } of skipped) console.log(`Skipped: ${fullName}`);
if (!ran && root.includes(' '))
  console.log(
    'Some tests of pages fail below a folder with a space in its name: vitest replaces no modules there.',
  );
/**
 * With 10 passed tests and failed checks this gives "10 passed, 1 failed". A bad exit without any
 * failed test adds one failure.
 */
const failed = numFailedTests + (checked ? 0 : 1) + (!ran && numFailedTests === 0 ? 1 : 0);
const counts = [`${numPassedTests + (checked && only.length === 0 ? 1 : 0)} passed`, `${failed} failed`];
if (skipped.length > 0) counts.push(`${skipped.length} skipped`);
console.log(counts.join(', '));
process.exit(failed ? 1 : 0);
