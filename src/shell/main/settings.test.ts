/*
 * Tries the settings store on real files in temporary folders, a new one for each test. A second
 * store on the same path plays the next start of the program. The cases cover what is kept across
 * starts and what holds when the file is damaged, unreadable, unwritable or has values of the
 * wrong kind.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { SettingsStore } from './settings';

/**
 * Without a text only the folder is made, and the path names a file that doesn't exist yet.
 */
const newFile = (text?: string): string => {
  const path = join(mkdtempSync(join(tmpdir(), 'settings-')), 'Settings');
  if (text !== undefined) writeFileSync(path, text);
  return path;
};

test('a change is on the disk at once, beside what other versions stored', () => {
  const path = newFile('{"metric": true, "fromTheFuture": [1]}');
  new SettingsStore(path, 'de-CH').store({ rulerEnabled: true, defaultPrinter: null });
  const again = new SettingsStore(path, 'de-CH');
  expect(again.settingsSnapshot()).toMatchObject({
    metric: true,
    rulerEnabled: true,
    defaultPrinter: null,
    locale: 'de-CH',
    eulaAcceptedTs: 0,
    googleApiTokens: null,
  });
  // The store merges changes into all that it read, so a field it doesn't know is written back.
  expect(JSON.parse(readFileSync(path, 'utf8')).fromTheFuture).toEqual([1]);
});

test('A service reads dates as the desktop does, and decides nothing for it when it comes first', () => {
  const path = newFile();
  const locale = (desktop: string | null) => new SettingsStore(path, desktop, 'en-US').settingValue('locale');
  // The starts run in this order on one file. The first finds no desktop and nothing stored, and
  // takes the computer's en-US without storing it; de-CH is stored and serves the third start,
  // until en-GB replaces it.
  expect([null, 'de-CH', null, 'en-GB', null].map(locale)).toEqual([
    'en-US',
    'de-CH',
    'de-CH',
    'en-GB',
    'en-GB',
  ]);
});

test('a damaged file is kept aside and the defaults hold', () => {
  // Cut off inside a string, so it can't be parsed.
  const path = newFile('{"pinnedDocs": ["/a.tq');
  const settings = new SettingsStore(path, 'en');
  expect(settings.settingValue('pinnedDocs')).toEqual([]);
  settings.store({ metric: true });
  // The kept file has the time in its name, which is why the test takes the path from the message.
  const [, aside = ''] = /is kept: (.+)$/.exec(settings.fault ?? '') ?? [];
  expect(readFileSync(aside, 'utf8')).toContain('/a.tq');
});

test('a file that can not be read now is never written over', () => {
  const path = newFile();
  // Unreadable for root as well.
  mkdirSync(path);
  // Reading a folder fails with something other than a missing file, so the store tries again for
  // about 2 seconds before it gives up.
  const settings = new SettingsStore(path, 'en');
  settings.store({ metric: true });
  expect(settings.settingValue('metric')).toBe(true);
  expect(settings.fault).toContain(`${path} is a folder.`);
  // Neither a new file nor a damaged copy may appear beside it.
  expect(readdirSync(dirname(path))).toEqual(['Settings']);
});

test('a value of another kind counts as not stored', () => {
  const stored = {
    recentDocs: null,
    pinnedDocs: ['/a.tqc', null],
    pinnedDocsMeta: [],
    defaultDPI: 'abc',
    eulaAcceptedTs: '2027-01-01',
  };
  const settings = new SettingsStore(newFile(JSON.stringify(stored)), 'en');
  expect(settings.settingValue('recentDocs')).toEqual([]);
  // One item that isn't a string rejects the whole list, the good path included.
  expect(settings.settingValue('pinnedDocs')).toEqual([]);
  expect(settings.settingValue('pinnedDocsMeta')).toEqual({});
  expect(settings.settingValue('defaultDPI')).toBe(300);
  // This key is exempt from the comparison with its default, the number 0, so the text comes back
  // as stored.
  expect(settings.settingValue('eulaAcceptedTs')).toBe('2027-01-01');
});

test('a failed write is reported, and the change holds until the end', () => {
  const path = join(newFile(), 'missing folder', 'Settings');
  const settings = new SettingsStore(path, 'en');
  const failures: Error[] = [];
  // The constructor has already failed to store the locale, but that went to the default handler.
  // Only the next failure reaches this list.
  settings.onSaveError = (error) => failures.push(error);
  settings.store({ metric: true });
  expect(failures).toHaveLength(1);
  expect(settings.settingValue('metric')).toBe(true);
});
