/*
 * Breaks a copy of the example badge in one place, then checks that a print request fails with
 * status 500 and names the broken part. The table test also checks that the window names the same
 * part and that saving writes it back, which contentOf compares before and after. The last test
 * takes away an object's settings and asks only for the print. The copies are written after the
 * servers start, because these supply the data folder.
 */
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import type { AppSavedRecord } from '../src/model/records';
import { until } from './helper';
import { startServers } from './servers';

// What a damaged design can't show stays in it, is named, and no other program prints the rest unseen.

const badge = readFileSync(join(import.meta.dirname, '../examples/Badge.tqc'), 'utf8');

/** What the design holds, but for what each opening and saving may write anew. */
const contentOf = (text: string) => {
  const { canvasRecord, dataImport }: AppSavedRecord = JSON.parse(text);
  return {
    objects: canvasRecord.objects.map(({ id, type, config }) => ({ id, type, config })),
    drawn: canvasRecord.fabricRep.objects.map(({ uuid, type, text, src, left, top, scaleX }: Values) => ({
      ...{ uuid, type, text, left, top, scaleX },
      src: src?.startsWith('data:image/svg+xml;base64,') && src,
    })),
    values: canvasRecord.variables
      .flatMap(({ name, value }) => (value === null ? [] : `${name}: ${value}`))
      .sort(),
    header: dataImport.header.filter((title) => title !== null),
    data: dataImport.data,
  };
};

/**
 * The match ends one character behind the captured group, and "$1#" puts a # in its place. Base64
 * has no such character, so the picture can't be decoded while the design stays valid JSON.
 */
const svg = /(data:image\/svg\+xml;base64,.{40})./;

test.each([
  ['picture', svg, '$1#', 'Image'],
  ['variable', /"name":"EMAIL"/, '"name":5', 'the variable 5'],
  ['column', /"header":\["FIRST_NAME",/, '$&null,', 'column 2 of the data'],
  ['text', /"type":"textbox"/, '"type":"textbux"', 'Text "NORTHERN MAKERS FAIR"'],
])('A damaged %s prints for no other program, and saving keeps it', async (_, sound, broken, named) => {
  const { app, data, get } = await startServers();
  const file = join(data, 'Badge.tqc');
  const damaged = badge.replace(sound, broken);
  expect(damaged).not.toBe(badge);
  writeFileSync(file, damaged);
  const answer = await get('print', { design: 'Badge', rows: 'ALL', window: 'show' });
  const error = `This design is damaged. Can not be shown: ${named}`;
  expect([answer.status, await answer.json()]).toEqual([500, { error }]);

  const window = await app.design('Badge');
  await window.see(`stays in the file: ${named}`);
  // The saving is noticed by a new inode, so it has to put a new file in place of the old one.
  // Writing into the same file would keep the number and end in "Not saved".
  const before = statSync(file).ino;
  await window.press('Ctrl+S');
  await until(async () => statSync(file).ino !== before, 'Not saved');
  expect(contentOf(readFileSync(file, 'utf8'))).toEqual(contentOf(damaged));
});

test('A text that has lost its settings prints its last words for no other program', async () => {
  const { data, get } = await startServers();
  const design: { canvasRecord: { objects: object[] } } = JSON.parse(badge);
  // Only the settings go; the drawn objects in fabricRep keep their number, so one of them is left
  // without its partner.
  design.canvasRecord.objects.splice(5, 1);
  writeFileSync(join(data, 'Badge.tqc'), JSON.stringify(design));
  const answer = await get('print', { design: 'Badge', rows: 'ALL' });
  const error = 'This design is damaged. Can not be shown: an object without its settings';
  expect([answer.status, await answer.json()]).toEqual([500, { error }]);
});
