import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { documentLists, forgetDeletedDesigns } from './documents';
import type { MainContext } from './mainContext';
import { SettingsStore } from './settings';

test('a deleted design leaves neither its name nor its picture; one on a share that is away does', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'deleted-'));
  const at = (name: string) => join(folder, name);
  writeFileSync(at('here.tqc'), '');
  mkdirSync(at('share'));
  const recentDocs = ['Eva.tqc', 'here.tqc', 'share/a.tqc', 'away/b.tqc'].map(at);
  const pinnedDocs = [at('Bob.tqc')];
  const metaOf = (paths: readonly string[]) =>
    Object.fromEntries(paths.map((path) => [path, { pngUrl: 'data:' }]));
  const settings = new SettingsStore(at('Settings'), 'en');
  settings.store({
    recentDocs,
    pinnedDocs,
    recentDocsMeta: metaOf(recentDocs),
    pinnedDocsMeta: metaOf(pinnedDocs),
  });
  const windowManager = { sendHome: () => {} };
  await forgetDeletedDesigns({ settings, windowManager, startupCallbacks: {} } as unknown as MainContext);
  const lists = documentLists(settings);
  expect(lists.recentDocs).toEqual(recentDocs.slice(1));
  expect(Object.keys(lists.recentDocsMeta)).toEqual([at('here.tqc'), at('away/b.tqc')]);
  expect(lists).toMatchObject({ pinnedDocs, pinnedDocsMeta: {} });
});
