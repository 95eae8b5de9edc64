/*
 * Checks how stored state turns into what Home shows: paths become names and folders, pictures are
 * looked up per list, and a stored default printer becomes a name. Both functions are called
 * directly with plain values, so no window is needed.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, UIStateRecord } from '../model/records';
import { mapHomeStateToProps } from './homeState';
import { defaultPrinterName } from './settings/defaultPrinterName';

// Only the last extension is cut, so 'shelf.small.tqc' is named 'shelf.small', and folders are
// split at backslashes too.
test('designs are named by their files, and shown with the picture of their own list', () => {
  // The recent list holds another picture for the pinned path; 'data:recent' must not turn up on
  // the pinned design.
  const ui = UIStateRecord({
    pinnedDocs: ['/labels/shelf.small.tqc', 'C:\\Labels\\Vial.tqc'],
    pinnedDocsMeta: {
      '/labels/shelf.small.tqc': { pngUrl: 'data:pinned' },
      'C:\\Labels\\Vial.tqc': { pngUrl: '' },
    },
    recentDocs: ['/labels/new'],
    recentDocsMeta: { '/labels/shelf.small.tqc': { pngUrl: 'data:recent' } },
  });
  expect(mapHomeStateToProps(AppStateRecord({ ui }))).toMatchObject({
    pinnedDocs: [
      {
        fullPath: '/labels/shelf.small.tqc',
        tqcName: 'shelf.small',
        dirName: '/labels',
        pngUrl: 'data:pinned',
      },
      { fullPath: 'C:\\Labels\\Vial.tqc', tqcName: 'Vial', dirName: 'C:\\Labels' },
    ],
    recentDocs: [{ fullPath: '/labels/new', tqcName: 'new', dirName: '/labels' }],
  });
});

// Readable JSON without a name counts as no printer; only text that can't be parsed gives 'Error'.
test.each([
  [null, 'None'],
  ['null', 'None'],
  ['5', 'None'],
  ['{"id":"zebra-1"}', 'None'],
  ['{"name":"Packing bench"}', 'Packing bench'],
  ['{name', 'Error'],
])('the default printer stored as %s is called %s', (stored, name) => {
  expect(defaultPrinterName(stored).name).toBe(name);
});
