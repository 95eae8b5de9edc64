/*
 * Holds the users' guide and the program's links to it together. The chapters are read once from
 * docs/guide.md, then compared with what src/lib/links exports and with the pictures on disk. A
 * search through the sources finds addresses written outside the places meant for them.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import * as links from '../src/lib/links';
import { readGuide } from './guide.mjs';

const root = join(import.meta.dirname, '..');
const chapters = readGuide();

test('each button that leads to help opens a chapter that exists', () => {
  // "guide:printing" becomes "printing". A link of another form stays whole, and so fails unless
  // it equals a chapter's name.
  const opened = Object.values({ ...links, page: links.websitePage('help') })
    .filter((link) => typeof link === 'string' && link !== '')
    .map((link) => /^guide:(.+)$/.exec(String(link))?.[1] ?? link);
  // Keeps the loop below from passing because it found nothing to check.
  expect(opened.length).toBeGreaterThan(10);
  for (const name of opened) expect(chapters.map((chapter) => chapter.name)).toContain(name);
});

test('no screen leads outside by an address of its own', () => {
  const files = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' }).filter(
    (file) => /(?<!\.test)\.tsx?$/.test(file) && !/^lib[\\/](links|identity)\.ts$/.test(file),
  );
  const own = files.filter((file) =>
    /WEBSITE_URL|MAKER_URL|(?:href=["{`']+|openLink['", ]+|openExternal\(['"`])https?:/.test(
      readFileSync(join(root, 'src', file), 'utf8'),
    ),
  );
  expect(own).toEqual([]);
});

test('the pictures of the guide are there', () => {
  const pictures = chapters.flatMap(({ text }) =>
    [...text.matchAll(/!\[.*?\]\((.*?)\)/g)].map(([, path]) => path!),
  );
  expect(pictures.length).toBeGreaterThan(5);
  for (const path of pictures) expect(existsSync(join(root, 'docs', path)), path).toBe(true);
});
