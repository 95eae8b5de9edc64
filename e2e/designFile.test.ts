/*
 * Checks how design files are read and written back: intact examples, repeated saves, and files
 * damaged in several ways. The tests work on copies or altered texts in one temporary folder,
 * which is removed after the last of them. Each starts the program with its file as an argument,
 * waits until loading has ended where the design opens, and then compares the window, the log or
 * the bytes on disk.
 */
import {
  copyFileSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { appSavedRecordFromJSON, checkSavedIntegrity, hasSameObjectCount } from '../src/model/designFile';
import { startTavrel, until } from './helper';

const examples = join(import.meta.dirname, '../examples');
const folder = mkdtempSync(join(tmpdir(), 'tavrel-designs-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * The tests share the folder, so two copies of the same example would overwrite each other.
 */
const copyOf = (name: string): string => {
  const copy = join(folder, name);
  copyFileSync(join(examples, name), copy);
  return copy;
};

test('Every example opens and shows its label, without a warning', async () => {
  // The list is read from the folder, so a new example is tested without being named here.
  const files = readdirSync(examples).map(copyOf);
  const app = await startTavrel({ args: files });
  for (const file of files) {
    const design = await app.design(basename(file));
    await design.seeNot('Loading...');
    await design.see('Zoom In');
  }
  // With the `m` flag `^` matches at every line, so one line with `warn` as its second word is
  // enough to fail.
  expect(app.log('renderer.log')).not.toMatch(/^\S+ +warn .*/m);
});

test('A design saved twice is the same file, and keeps its key/value tables in their order', async () => {
  const file = copyOf('Deli label.tqc');
  const tables = (text: string) => text.match(/"KV_DATA_KEY(_LC)?":\{.*?\}/g);
  // A plain object puts integer-like keys first and in ascending order: 10, 2, Live, ui would come
  // back as 2, 10, Live, ui. These keys therefore reveal a table that has passed through an
  // object.
  const keys = { de: '10', gr: '2', it: 'Live', nl: 'ui' };
  // The keys are exchanged in the text itself, because parsing and writing the JSON would already
  // reorder them.
  const original = readFileSync(file, 'utf8').replace(/"KV_DATA_KEY(_LC)?":\{.*?\}/g, (table) =>
    table.replace(/"(de|gr|it|nl)"/g, (_, key: keyof typeof keys) => `"${keys[key]}"`),
  );
  writeFileSync(file, original);
  const app = await startTavrel({ args: [file] });
  const design = await app.design('Deli label.tqc');
  await design.seeNot('Loading...');
  const save = async () => {
    // The wait relies on a save putting a new file in the place of the old one, which changes the
    // inode even if the content stays the same.
    const before = statSync(file).ino;
    await design.press('Ctrl+S');
    await until(async () => statSync(file).ino !== before, 'Not saved');
    return readFileSync(file, 'utf8');
  };
  const saved = await save();
  expect(await save()).toBe(saved);
  expect(tables(saved)).toEqual(tables(original));
  expect(tables(saved)?.[0]).toBe(
    '"KV_DATA_KEY":{"10":"Germany","2":"Greece","Live":"Italy","ui":"the Netherlands"}',
  );
  const written = appSavedRecordFromJSON(saved);
  expect(checkSavedIntegrity(written) && hasSameObjectCount(written)).toBe(true);
});

const hello = readFileSync(join(examples, 'hello.tqc'), 'utf8');

test.each([
  ['cut off', hello.slice(0, 5000)],
  ['zeros', '\0'.repeat(5000)],
])('A damaged design says so and stays as it is: %s', async (_, text) => {
  const file = join(folder, 'damaged.tqc');
  writeFileSync(file, text);
  const app = await startTavrel({ args: [file] });
  const design = await app.design('', null);
  await design.see('File Could Not Be Opened');
  // The window closes under the key.
  void design.press('Enter').catch(() => {});
  // The content is compared only once the home window is there, after the damaged design has been
  // dismissed.
  await app.home();
  expect(readFileSync(file, 'utf8')).toBe(text);
});

test('A design with an object too many warns and opens, and is not written over', async () => {
  const file = join(folder, 'too many.tqc');
  // `replace` with a string changes only the first match, so one of the two object lists grows and
  // their counts no longer agree.
  const text = hello.replace('"objects":[{', '"objects":[{"id":"x"},{');
  writeFileSync(file, text);
  const app = await startTavrel({ args: [file] });
  const design = await app.design();
  await design.see('This document may be corrupted.');
  await design.press('Enter');
  await design.seeNot('Loading...');
  await design.press('Ctrl+S');
  await design.see('Oops, Sorry!');
  expect(readFileSync(file, 'utf8')).toBe(text);
});

test('A design with a wrong hash opens and is reported in the log', async () => {
  const file = join(folder, 'changed.tqc');
  // The text changes everywhere it occurs and the JSON stays valid, so the design can still be
  // read although it is not what was saved.
  writeFileSync(file, hello.replaceAll('Hello', 'Howdy'));
  const app = await startTavrel({ args: [file] });
  await (await app.design('changed.tqc')).seeNot('Loading...');
  await until(
    async () => app.log('renderer.log').includes('OpenSave can not verify saved record'),
    'Not reported',
  );
});
