/*
 * Runs eight of the command scripts in a copy of the project that has no node_modules, and checks
 * that each stops at installing the packages. A failing `npm` stands first in the PATH of the
 * copy, so nothing is downloaded.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, test } from 'vitest';

const root = join(import.meta.dirname, '..');

// `npm` is played by a program that fails: what comes first on a new computer is then the last thing that is said.
test('each command begins with the packages, which a new computer does not have', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-fresh-'));
  try {
    for (const path of ['scripts', 'package.json', 'package-lock.json', 'maker.json'])
      cpSync(join(root, path), join(folder, path), { recursive: true });
    writeFileSync(join(folder, 'npm'), '#!/bin/sh\nexit 1\n', { mode: 0o755 });
    const env = { ...process.env, PATH: `${folder}${delimiter}${process.env.PATH}` };
    const said = ['start', 'dev', 'build', 'test', 'check', 'bench', 'package', 'settings'].map((command) => {
      // Started by the path of the running Node, so the changed PATH has no say in which Node it
      // is.
      const run = spawnSync(process.execPath, [join(folder, `scripts/${command}.mjs`)], { env });
      return [command, run.stderr.toString().trim()];
    });
    const expected = 'The packages could not be installed: see the lines above.';
    // The whole stderr is compared: a script that imports a package too early would show Node's
    // own error here.
    expect(said).toEqual(said.map(([command]) => [command, expected]));
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});
