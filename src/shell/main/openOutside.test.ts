/*
 * Checks which links are opened, which are only shown in their folder and which are refused, with
 * the system calls replaced by a list of what they were asked.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openLink } from './openOutside';

/**
 * The mock below is moved above the imports, so what it uses must be hoisted too.
 */
const started = vi.hoisted(() => ({ calls: [] as string[] }));

vi.mock('../../desktop/main/openExternal', () => ({
  // `push` returns the new length, so this records the call and answers true.
  openExternal: async (target: string) => started.calls.push(`open ${target}`) > 0,
  showInFolder: async (path: string) => started.calls.push(`show ${path}`) > 0,
}));

const folder = mkdtempSync(join(tmpdir(), 'open-'));
/**
 * Runs while the table is built, so the files exist before the first test.
 */
const file = (name: string): string => {
  writeFileSync(join(folder, name), '');
  return join(folder, name);
};

test.each([
  ['https://tavrel.example/help', 'open'],
  ['MAILTO:someone@tavrel.example', 'open'],
  [file('labels.pdf'), 'open'],
  [folder, 'open'],
  [file('labels.pdf.EXE'), 'show'],
  [file('setup.sh'), 'show'],
  [join(folder, 'missing.pdf'), null],
  ['javascript:alert(1)', null],
  ['file:///etc/passwd', null],
  ['tavrel://print?design=A', null],
])('%s: %s', async (target, action) => {
  started.calls = [];
  expect(await openLink(target)).toBe(action !== null);
  expect(started.calls).toEqual(action ? [`${action} ${target}`] : []);
});
