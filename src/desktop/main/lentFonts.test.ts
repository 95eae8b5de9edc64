/*
 * Puts a script named fc-list, which prints the languages of each row, first on the PATH, then
 * compares the google folders in the configuration file that lentFonts names with the row's list,
 * order included.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { lentFonts } from './lentFonts';

test.runIf(process.platform === 'linux').each([
  [':lang=aa|de|en', ['NotoSansKR', 'NotoSansJP', 'NotoSansSC']],
  [':lang=de|en\n:lang=ja|kok|zh-cn', ['NotoSansKR']],
  [':lang=en|ja|ko|zh-cn', []],
])('where the installed fonts have %j, the browser is lent %j', async (languages, lent) => {
  const folder = mkdtempSync(join(tmpdir(), 'lent-fonts-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'fc-list'), `#!/bin/sh\necho '${languages}'\n`);
  chmodSync(join(folder, 'fc-list'), 0o755);
  // Standing first, the script hides an fc-list that the computer may have.
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
  vi.stubEnv('FONTCONFIG_FILE', '');
  const { FONTCONFIG_FILE: file } = await lentFonts(folder);
  // Without a file, nothing counts as lent.
  const folders = file
    ? [...readFileSync(file, 'utf8').matchAll(/google\/(\w+)/g)].map(([, name]) => name)
    : [];
  expect(folders).toEqual(lent);
});
