import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { text, writeDesign } from './designs';
import { startTavrel } from './helper';
import { printedPdfs } from './printed';

const newFolder = (): string => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-data-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
};

/** What stands on each page. */
const textsOf = (pdf: string): string[] =>
  execFileSync('pdftotext', ['-layout', pdf, '-'], { encoding: 'utf8' })
    .split('\f')
    .slice(0, -1)
    .map((page) => page.trim().replace(/\s+/g, ' '));

test('A file dropped on a design prints a label for each row', async () => {
  const folder = newFolder();
  const design = join(folder, 'Cities.tqc');
  writeDesign(design, [text('{CITY}', 0, 0), text('{ZIP}', 0, 100)], { fullSVG: true });
  const cities = join(folder, 'cities.csv');
  writeFileSync(cities, 'City,Zip\nKöln,01067\nBonn,53111\n');
  const app = await startTavrel({ args: [design] });
  const window = await app.design('Cities');
  await window.seeNot('Loading...');
  await window.drop('#label', [cities]);
  await window.fill('Data Rows', 'ALL');
  await window.click('Print');
  const [pdf] = await printedPdfs(app);
  expect(textsOf(pdf!)).toEqual(['Köln 01067', 'Bonn 53111']);
});
