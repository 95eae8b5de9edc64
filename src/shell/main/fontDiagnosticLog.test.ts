import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { initFontDiagnosticLog } from './fontDiagnosticLog';

test.each([
  [[], 'font-diag-000.log', []],
  [['000', '001', '002', '003', '004', '005', '006'], 'font-diag-007.log', ['003', '004', '005', '006']],
  [['003', '010'], 'font-diag-011.log', ['003', '010']],
  [['999'], 'font-diag-1000.log', ['999']],
])('after files %j comes %s', async (before, opened, kept) => {
  const folder = mkdtempSync(join(tmpdir(), 'font-diag-'));
  const name = (index: string) => `font-diag-${index}.log`;
  for (const index of [...before, '01a']) writeFileSync(join(folder, name(index)), 'old');
  expect(basename(initFontDiagnosticLog(folder))).toBe(opened);
  await expect
    .poll(() => readdirSync(folder).sort())
    .toEqual([...kept.map(name), name('01a'), opened].sort());
});
