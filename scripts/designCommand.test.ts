/*
 * Checks the design command against the files in examples/: reading and writing one unchanged must
 * give the same text, and a changed one must still open without warnings.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { changeDesign, describeDesign, readDesign, writeDesign } from './designCommand';

const folder = join(import.meta.dirname, '..', 'examples');
const examples = readdirSync(folder).filter((name) => name.endsWith('.tqc'));

test.each(examples)('%s opens without a warning and is the same file when written again', (name) => {
  const text = readFileSync(join(folder, name), 'utf8');
  const { design, warnings } = readDesign(text);
  expect(warnings).toEqual([]);
  // The design's own path is passed because the path is written into the file and another would
  // change the text.
  expect(writeDesign(design, design.path)).toBe(text);
});

test('a changed design shows its change and opens without a warning', () => {
  const { design } = readDesign(readFileSync(join(folder, 'hello.tqc'), 'utf8'));
  // Only the first equals sign separates, so NAME becomes "Ann=Bo".
  const changed = ['1=Dear {NAME}', 'NAME=Ann=Bo', 'dpi=203'].reduce(changeDesign, design);
  const reopened = readDesign(writeDesign(changed, '/tmp/a.tqc'));
  expect(reopened.warnings).toEqual([]);
  const shown = describeDesign(reopened.design);
  for (const part of ['203 dpi', '"Dear {NAME}"', /NAME +"Ann=Bo" +in use/]) expect(shown).toMatch(part);
  expect(() => changeDesign(design, 'NOBODY=x')).toThrow('NOBODY');
  // Object 2 is no text, so its picture can't be changed here.
  expect(() => changeDesign(design, '2=OTHER')).toThrow('drawn again');
});
