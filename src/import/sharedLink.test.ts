/*
 * Checks how readSharedLink rewrites links, by comparing strings alone: nothing is downloaded. The
 * cases cover links that a service's own rule handles, direct links to a file, and links that give
 * null.
 */
import { expect, test } from 'vitest';
import { readSharedLink } from './sharedLink';

test.each([
  [
    'https://docs.google.com/spreadsheets/d/1a-B_c/edit#gid=0',
    'google-sheets',
    'https://docs.google.com/spreadsheets/d/1a-B_c/export?format=csv&gid=0',
  ],
  [
    'https://docs.google.com/spreadsheets/d/1a/edit?usp=sharing',
    'google-sheets',
    'https://docs.google.com/spreadsheets/d/1a/export?format=xlsx',
  ],
  [
    'https://drive.google.com/file/d/9z/view',
    'google-drive',
    'https://drive.google.com/uc?export=download&id=9z',
  ],
  [
    'https://drive.google.com/uc?export=view&id=9z',
    'google-drive',
    'https://drive.google.com/uc?export=download&id=9z',
  ],
  ['https://www.dropbox.com/s/x/list.csv?dl=0', 'dropbox', 'https://www.dropbox.com/s/x/list.csv?dl=1'],
  ['https://www.dropbox.com/s/x/list.csv', 'dropbox', 'https://www.dropbox.com/s/x/list.csv?dl=1'],
  [
    'https://acme-my.sharepoint.com/:x:/g/abc?e=1',
    'sharepoint',
    'https://acme-my.sharepoint.com/:x:/g/abc?e=1&download=1',
  ],
  ['https://1drv.ms/x/s!abc', 'onedrive', 'https://1drv.ms/x/s!abc?download=1'],
  ['shop.example/a/stock.XLSX?v=2', 'shop.example', 'https://shop.example/a/stock.XLSX?v=2'],
])('%s', (link, provider, exportUrl) => {
  expect(readSharedLink(link)).toMatchObject({ provider, exportUrl });
});

// The first has no file id, and the PDF fails by its ending although its service is known.
test.each([
  'https://docs.google.com/spreadsheets/u/0/',
  'https://www.dropbox.com/s/x/manual.pdf?dl=0',
  'https://shop.example/stock',
  'no link at all',
  '',
])('"%s" leads to no data', (link) => {
  expect(readSharedLink(link)).toBeNull();
});

// "acme-my" loses its "-my".
test('a tenant is known by its part of the address', () => {
  expect(readSharedLink('https://acme-my.sharepoint.com/x')?.tenantName).toBe('acme');
});
