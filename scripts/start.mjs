/*
 * Makes sure of packages, browser and build, then runs the program as a child process and hands on
 * arguments, signals and exit code.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { ensureBuild, out } from './build.mjs';
import { ensureBrowser, ensurePackages } from './ensure.mjs';

ensurePackages();
if (!ensureBrowser()) process.exit(1);
await ensureBuild();
const program = spawn(
  process.execPath,
  ['--enable-source-maps', join(out, 'main/main.js'), ...process.argv.slice(2)],
  {
    stdio: 'inherit',
    // Each file of a network folder that hangs keeps one of them.
    env: { UV_THREADPOOL_SIZE: '64', ...process.env },
    cwd: process.env.INIT_CWD ?? process.cwd(),
  },
);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal));
// A program that a signal has ended has no exit code, so 1 stands for it.
program.on('exit', (code, signal) => process.exit(signal ? 1 : (code ?? 0)));
