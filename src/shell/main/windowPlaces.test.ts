/*
 * Checks where a design's window and the first window open, with settings and design files in one
 * temporary folder that all tests share.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SettingsStore } from './settings';
import { designPlace, firstPlace } from './windowPlaces';

const folder = mkdtempSync(join(tmpdir(), 'tavrel-places-'));
const settings = () => new SettingsStore(join(folder, 'Settings'), 'en-US', 'en-US');
const place = { x: 250, y: 90, width: 1000, height: 700 };

// Only four finite numbers make a place. The cut-off text never reaches the JSON parser, since the
// pattern needs a closing brace.
test.each([
  ['{"ui":{"tabIndex":1,"windowBounds":{"x":250,"y":90,"width":1000,"height":700}}}', place],
  ['{"ui":{"windowBounds":{"width":1110,"height":768}}}', null],
  ['{"ui":{"windowBounds":{"x":"a"', null],
  ['', null],
])('a design’s window opens where it was saved: %s', async (text, expected) => {
  const path = join(folder, 'design.tqc');
  writeFileSync(path, text);
  expect(await designPlace(settings(), path)).toEqual(expected);
  // The option is skipped and the relative name is resolved against cwd, so both calls read the
  // same file.
  expect(await firstPlace(settings(), { cwd: folder, argv: ['--headless', 'design.tqc'] })).toEqual(expected);
});

test('it opens anywhere when its user wants that, and Home where it was left', async () => {
  const chosen = settings();
  const path = join(folder, 'design.tqc');
  writeFileSync(path, JSON.stringify({ windowBounds: place }));
  chosen.store({ RESTORE_WINDOW_SIZE: false, homeBounds: place });
  expect(await designPlace(chosen, path)).toBeNull();
  expect(await firstPlace(chosen, { cwd: folder, argv: [] })).toEqual(place);
});
