/*
 * Checks that composed (NFC) and decomposed (NFD) spellings of a name match in both directions,
 * and that the path comes back just as it was pinned.
 */
import { expect, test } from 'vitest';
import { enforceNoFileOnlyDesign } from './pinnedDesign';

test('a design is found by its name, also when that came from a Mac or the program runs on one', () => {
  const [whole, parts] = ['/김치.tqc', '/Rúgbrauð.tqc'].map((path, index) =>
    path.normalize(index ? 'NFD' : 'NFC'),
  );
  const known = { pinnedDocs: [whole!, parts!], recentDocs: [] };
  const fileOf = (design: string) => enforceNoFileOnlyDesign({ design }, known).file;
  expect([fileOf('김치'.normalize('NFD')), fileOf('Rúgbrauð'.normalize('NFC'))]).toEqual([whole, parts]);
});
