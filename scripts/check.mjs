import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { ensurePackages, root } from './ensure.mjs';

ensurePackages();

const bin = (name) => join(root, 'node_modules', '.bin', name);
const run = (name, args) =>
  new Promise((resolve) => {
    spawn(bin(name), args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }).on(
      'exit',
      resolve,
    );
  });

// Three type-checks (what runs in Node, what runs in a page, tests) and the linter.
const codes = await Promise.all([
  ...['main', 'window', 'test'].map((side) => run('tsc', ['-p', `tsconfig.${side}.json`])),
  run('biome', ['check', '--error-on-warnings', '--max-diagnostics=40']),
]);
process.exit(codes.some(Boolean) ? 1 : 0);
