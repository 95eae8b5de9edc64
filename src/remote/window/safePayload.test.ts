/*
 * Feeds commands as senders write them through safePayload and checks the typed fields, defaults,
 * warnings and refusals that come out. Most cases share three design variables, one of them
 * calculated; the last builds its own design, with a lookup of column titles.
 */
import { expect, test } from 'vitest';
import { columnWithTitle } from '../../import/columnTitles';
import { DataSourceRecord, VariableRecord } from '../../model/records';
import type { CommandPayload } from '../command';
import { safePayload } from './safePayload';

const variables = [
  VariableRecord({ name: 'NAME' }),
  VariableRecord({ name: 'SIZES', kind: 'LIST' }),
  VariableRecord({ name: 'TOTAL', kind: 'CALC' }),
];

// Each row pairs a command with the fields it is about; toMatchObject ignores the others. Digits
// become numbers, so '3' gives 3, while '{QTY}' and '1,200' stay texts for the print to read. A
// skip of 'x' has no leading integer and falls back to 0.
test.each<[CommandPayload, object]>([
  [{}, { command: 'print', printer: 'preview', copies: 1, sets: 1, skip: 0, rows: null, variables: {} }],
  [
    { printer: '', copies: '3', sets: '{QTY}', skip: 'x' },
    { printer: '', copies: 3, sets: '{QTY}', skip: 0 },
  ],
  [
    { copies: 0, sets: 2, rows: 7, skip: '4' },
    { copies: 1, sets: 2, rows: '7', skip: 4 },
  ],
  [
    { copies: 2.5, sets: 2 },
    { copies: 2.5, sets: 2 },
  ],
  [{ copies: '1,200' }, { copies: '1,200' }],
  [
    { rotate: 'no', ignoreWarnings: 'yes' },
    { rotate: false, ignoreWarnings: true },
  ],
  [
    { rotate: '0', ignoreWarnings: '' },
    { rotate: true, ignoreWarnings: null },
  ],
  [
    { tuneX: '12 dots', tuneY: null },
    { tuneX: 12, tuneY: 0 },
  ],
  // Any spelling of a name sets its variable; what the design doesn't know is told.
  [
    { variables: { 'text:name': 5, sizes: null, OTHER: 'x', 'CALC:TOTAL': '9' } },
    {
      variables: { NAME: '5', TOTAL: '9' },
      warnings: [
        "variable 'OTHER' not found in design",
        "variable 'TOTAL' is dynamic CALC and automatically generated",
      ],
    },
  ],
  [{ variables: [{ NAME: 'A' }, null, 'x'] }, { variables: [{ NAME: 'A' }, {}, {}], warnings: [] }],
])('the command %j', (command, expected) => {
  expect(safePayload(command, variables)).toMatchObject(expected);
});

test('an empty list prints no label, and not those of the design; rows beside it still count', () => {
  expect(() => safePayload({ variables: [] }, variables)).toThrow('there is no label to print');
  // Rows given beside the empty list get past the check that throws above.
  expect(safePayload({ variables: [], rows: '1-2' }, variables)).toMatchObject({ rows: '1-2' });
});

test('a command prints with fields of its sender beside those that are known', () => {
  const command = { rows: '1', metadata: { shop: 3 }, tags: ['a'], note: 'first', name: 'till 4' };
  const { warnings, rows } = safePayload(command, variables);
  expect([warnings, rows]).toEqual([[], '1']);
  // Without variables the command may lack rows too: only an empty list is refused.
  expect(() => safePayload({ ...command, rows: undefined }, variables)).not.toThrow();
});

test('less than no copies can not be printed', () => {
  expect(() => safePayload({ copies: -1 }, variables)).toThrow('copies must not be negative');
});

test('a column may be named by its title, unless two have that', () => {
  // COL_B and COL_C share a title, so it names neither, and the warning shows the key in capitals
  // as it was looked up. The key 'name' matches its variable before titles are tried.
  const columnTitles = { COL_A: 'Προϊόν', COL_B: 'Τιμή', COL_C: 'Τιμή' };
  const config = { columnTitles, wholeTitles: { PREO: 'Preço' }, titlesInAllLetters: true };
  const header = ['COL_A', 'COL_B', 'COL_C', 'PREO', 'SERIAL_NO', 'NAME'];
  const source = { header, dataSource: DataSourceRecord({ resource: 'filename', config }) };
  const sent = { variables: { προϊόν: 'Λάδι', Preço: '9,90', Τιμή: '5', 'Serial No.': 7, name: 'x' } };
  const design = header.map((name) => VariableRecord({ name }));
  expect(safePayload(sent, design, (title) => columnWithTitle(source, title))).toMatchObject({
    variables: { COL_A: 'Λάδι', PREO: '9,90', SERIAL_NO: '7', NAME: 'x' },
    warnings: ["variable 'ΤΙΜΉ' not found in design"],
  });
});
