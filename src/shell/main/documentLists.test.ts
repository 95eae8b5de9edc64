import { expect, test } from 'vitest';
import {
  addRecent,
  type DocumentLists,
  movePinned,
  pin,
  removeRecent,
  replaceMissing,
  unpin,
} from './documentLists';

const lists = (pinned: readonly string[], recent: readonly string[]): DocumentLists => ({
  pinnedDocs: pinned,
  pinnedDocsMeta: Object.fromEntries(pinned.map((path) => [path, { pngUrl: `picture of ${path}` }])),
  recentDocs: recent,
  recentDocsMeta: Object.fromEntries(recent.map((path) => [path, { pngUrl: `picture of ${path}` }])),
});

test('the eleventh recent design drops the oldest with its picture', () => {
  const ten = Array.from({ length: 10 }, (_, i) => `/d/${i}.tqc`);
  const after = addRecent(lists([], ten), '/d/new.tqc', 'new picture');
  expect(after.recentDocs).toEqual(['/d/new.tqc', ...ten.slice(0, 9)]);
  expect(Object.keys(after.recentDocsMeta)).toHaveLength(10);
  expect(after.recentDocsMeta).not.toHaveProperty(['/d/9.tqc']);
  expect(after.recentDocsMeta['/d/new.tqc']).toEqual({ pngUrl: 'new picture' });
});

test('opening a recent design again brings it to the top and keeps its picture', () => {
  const after = addRecent(lists([], ['/a.tqc', '/b.tqc']), '/b.tqc');
  expect(after.recentDocs).toEqual(['/b.tqc', '/a.tqc']);
  expect(after.recentDocsMeta['/b.tqc']).toEqual({ pngUrl: 'picture of /b.tqc' });
});

test('templates and pinned designs stay out of the recent ones', () => {
  const before = lists(['/pinned.tqc'], ['/a.tqc']);
  expect(addRecent(before, '/t.tqt')).toBe(before);
  // Other programs open pinned designs again and again: nothing is stored for it.
  expect(addRecent(before, '/pinned.tqc')).toBe(before);
  const after = addRecent(before, '/pinned.tqc', 'new');
  expect(after.recentDocs).toEqual(['/a.tqc']);
  expect(after.pinnedDocsMeta['/pinned.tqc']).toEqual({ pngUrl: 'new' });
});

test('pinning and unpinning move a design with its picture', () => {
  const before = lists(['/p.tqc'], ['/a.tqc', '/b.tqc']);
  const pinned = pin(before, '/b.tqc') as DocumentLists;
  expect(pinned).toEqual(lists(['/b.tqc', '/p.tqc'], ['/a.tqc']));
  expect(unpin(pinned, '/b.tqc')).toEqual(lists(['/p.tqc'], ['/b.tqc', '/a.tqc']));
});

test('two designs of one file name are not pinned together', () => {
  expect(pin(lists(['/x/label.tqc'], ['/y/label.tqc']), '/y/label.tqc')).toBeNull();
});

test('a design found again in another folder takes the place of the missing one', () => {
  const before = lists(['/1.tqc', '/old/label.tqc', '/2.tqc'], ['/new/label.tqc']);
  expect(replaceMissing(before, '/old/label.tqc', '/new/label.tqc')?.pinnedDocs).toEqual([
    '/1.tqc',
    '/new/label.tqc',
    '/2.tqc',
  ]);
  expect(replaceMissing(before, '/old/label.tqc', '/2.tqc')).toEqual(
    lists(['/1.tqc', '/2.tqc'], ['/new/label.tqc']),
  );
});

test('a pinned design moves only to a place that exists', () => {
  const before = lists(['/1.tqc', '/2.tqc', '/3.tqc'], []);
  expect(movePinned(before, 0, 2)?.pinnedDocs).toEqual(['/2.tqc', '/3.tqc', '/1.tqc']);
  expect(movePinned(before, 2, 0)?.pinnedDocs).toEqual(['/3.tqc', '/1.tqc', '/2.tqc']);
  expect(movePinned(before, 0, 3)).toBeNull();
  expect(movePinned(before, -1, 0)).toBeNull();
  expect(removeRecent(before, '/unknown.tqc')).toEqual(before);
});
