/*
 * Checks that a design survives being written as text and read again, and that broken, oversized
 * or older files are refused or brought up to date. The helpers build on each other: `canvas`
 * makes a canvas record, `save` puts it into an application state and derives the saved record
 * with its hashes, and `reopen` sends that through JSON and back. Other tests hand raw JSON to the
 * reader, to reach forms that the writer doesn't produce. The last test reads the example designs
 * from disk.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import type { Values } from '../lib/values';
import {
  appSavedRecordFromJSON,
  appSavedRecordToJSON,
  checkSavedIntegrity,
  hashesOf,
  hasSameObjectCount,
  savedRecordForState,
} from './designFile';
import {
  type AppSavedRecord,
  AppStateRecord,
  CanvasObjectRecord,
  CanvasRecord,
  DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  PrinterRecord,
  ScrollBoundsRecord,
  VariableRecord,
} from './records';
import { KV_DATA_KEY, KV_DATA_KEY_LC } from './variableKinds';

const userKeys: ReadonlyMap<string, string> = new Map(
  ['10', '2', 'live', 'ui', 'opts', 'variables', '', '__proto__', '\uE0001', 'a "2": b'].map((key) => [
    key,
    `value of ${key}`,
  ]),
);

/**
 * Serialised objects and their records are given apart, so that a test can let them differ in
 * number or leave one without its partner.
 */
const canvas = (objects: readonly Values[], records: readonly Partial<CanvasObjectRecord>[]) =>
  CanvasRecord({ fabricRep: { objects }, objects: records.map(CanvasObjectRecord) });

/**
 * The circumstances are fixed, so two saves of equal states give equal texts, which the round trip
 * below relies on. `state` is spread last and can replace the canvas, too.
 */
const save = (present: CanvasRecord, state: Partial<AppStateRecord> = {}): AppSavedRecord =>
  savedRecordForState(
    AppStateRecord({ canvasRecord: { past: [], present, future: [], marker: present }, ...state }),
    {
      version: '1.0.0-Linux',
      path: '/labels/a.tqc',
      scrollBounds: ScrollBoundsRecord({ scrollTop: 5 }),
      placeholder: 'placeholder',
    },
  );
const reopen = (saved: AppSavedRecord) => appSavedRecordFromJSON(appSavedRecordToJSON(saved));

test('a design that an earlier version has saved still says in which language its dates were typed', () => {
  // The writer puts the locale into the file twice: in the label's own member and among the
  // printer settings. With the first deleted, the reader has to take it from the second.
  const labelConfig = LabelConfigRecord({ valuesLocale: 'de-DE', printerConfig: { PRINTER_COPIES: 2 } });
  const file = JSON.parse(appSavedRecordToJSON(save(canvas([], []), { labelConfig })));
  // It keeps only the settings that it knows.
  delete file.labelConfig.valuesLocale;
  // Equality also shows that the locale has left the printer settings again: PRINTER_COPIES alone
  // remains there.
  expect(appSavedRecordFromJSON(JSON.stringify(file)).labelConfig).toEqual(labelConfig);
});

describe('a saved design', () => {
  // One map can serve as both tables because its keys are in lower case already.
  const table = { [KV_DATA_KEY]: userKeys, [KV_DATA_KEY_LC]: userKeys };
  // A strokeWidth without strokeUniform is mended while saving. If that happened on opening alone,
  // the reopened record would differ from the saved one and its canvas hash would fail.
  const present = {
    ...canvas(
      [{ uuid: 't', type: 'textbox', strokeWidth: 1, styles: { 0: { 12: { fill: 'red' } } } }],
      [{ id: 't', type: 'ELEMENT_TEXT', config: { text: '{KV:T}' } }],
    ),
    variables: [VariableRecord({ name: 'T', kind: 'KV', config: table })],
  };
  // The column 7 comes before A in a plain object, whatever order it was written in.
  const dataImport = ImportRecord({ header: ['A'], data: [{ A: '1', 7: 'seven' }] });

  test('opens again as it was, key/value tables in their order, and is the same text when saved again', () => {
    const saved = save(present, {
      dataImport,
      selectedPrinter: PrinterRecord({ id: 'P', nickname: 'Desk' }),
    });
    const reopened = reopen(saved);
    expect(reopened).toEqual(saved);
    const read = reopened.canvasRecord.variables[0]!.config;
    // `toEqual` ignores the order of a map's entries, so they are compared as a list, where the
    // position counts.
    expect([...read[KV_DATA_KEY]]).toEqual([...userKeys]);
    expect(checkSavedIntegrity(reopened)).toBe(true);
    // The printer isn't part of the canvas or the data, so it is given again; otherwise the second
    // text would lack its id and nickname.
    const again = save(reopened.canvasRecord, {
      dataImport: reopened.dataImport,
      selectedPrinter: PrinterRecord({ id: 'P', nickname: 'Desk' }),
    });
    expect(appSavedRecordToJSON(again)).toBe(appSavedRecordToJSON(saved));
  });

  test('no longer matches its hashes when a part was changed', () => {
    // `replace` changes the first match alone. The text stays valid JSON, but the canvas hash in
    // it was taken from the old value.
    const text = appSavedRecordToJSON(save(present)).replace('value of 10', 'value of 11');
    expect(checkSavedIntegrity(appSavedRecordFromJSON(text))).toBe(false);
  });

  test('keeps no picture of a data row, no shared configuration and no recent documents', () => {
    // The record's type decides, found by matching its id with the object's uuid: 'i' is dynamic
    // and loses its picture, while 'j' keeps its own.
    const image = canvas(
      [
        { uuid: 'i', type: 'image', src: 'row 1' },
        { uuid: 'j', type: 'image', src: 'logo' },
      ],
      [
        { id: 'i', type: 'ELEMENT_IMAGE_DYNAMIC' },
        { id: 'j', type: 'ELEMENT_IMAGE' },
      ],
    );
    const dataSource = DataSourceRecord({ config: { path: '/a.csv' }, sharedConfig: { url: 'secret' } });
    const state = AppStateRecord();
    const saved = save(image, {
      dataImport: ImportRecord({ dataSource }),
      ui: { ...state.ui, recentDocs: ['/b.tqc'] },
    });
    expect(saved.canvasRecord.fabricRep.objects.map(({ src }: Values) => src)).toEqual([
      'placeholder',
      'logo',
    ]);
    expect(saved.dataImport.dataSource).toMatchObject({ config: { path: '/a.csv' }, sharedConfig: {} });
    expect(saved.ui.recentDocs).toEqual([]);
  });
});

test('a design with more than a window can show is refused', () => {
  // Returns a function, because `expect` must make the call itself to catch the error.
  const open = (canvasRecord: object) => () => appSavedRecordFromJSON(JSON.stringify({ canvasRecord }));
  const shapes = (count: number) => Array.from({ length: count }, () => ({}));
  let nested: object = {};
  // Builds a chain with one object per level. Its 2,000 shapes stay far below the limit of 20,000,
  // so it is the depth, more than 500, that gets it refused.
  for (let level = 0; level < 2000; level++) nested = { objects: [nested] };
  // The cases pass the limits in turn: 2,001 records, 2,001 serialised objects, 20,002 shapes (the
  // object, its clip path and the 20,000 inside) and the depth. One message serves them all.
  const tooLarge = [
    { objects: shapes(2001) },
    { fabricRep: { objects: shapes(2001) } },
    { fabricRep: { objects: [{ clipPath: { objects: shapes(20_000) } }] } },
    { fabricRep: { objects: [nested] } },
  ];
  for (const canvas of tooLarge) expect(open(canvas)).toThrow('more than 2,000 objects');
  // A group counts as one object, so 2,001 shapes inside it make 2,002 shapes in all, which is
  // allowed.
  expect(open({ fabricRep: { objects: [{ objects: shapes(2001) }] } })).not.toThrow();
});

describe('what is no design fails with the reason', () => {
  // Cut short, this text still starts with a brace, so it passes the first check and fails in the
  // parser. Trimming leaves NUL characters in place, so those fail at the first check.
  const design = appSavedRecordToJSON(save(canvas([], [])));
  test.each([
    ['', 'possible corruption'],
    ['\0'.repeat(64), 'possible corruption'],
    ['[]', 'possible corruption'],
    [design.slice(0, -20), 'JSON'],
    ['{"canvasRecord": {"objects": 3}}', '"objects" is no list'],
    ['{"labelConfig": "wide"}', '"labelConfig" is no object'],
  ])('%j', (text, reason) => {
    expect(() => appSavedRecordFromJSON(text)).toThrow(reason);
  });
});

test('a design from before the hashes opens with defaults and passes its check', () => {
  const saved = appSavedRecordFromJSON('\uFEFF\n {"canvasRecord": {"fill": "#fff"}, "stray": 1}');
  expect(saved).toMatchObject({
    version: null,
    printerId: '',
    canvasRecord: { fill: '#fff', variables: [] },
  });
  expect(saved).not.toHaveProperty('stray');
  expect(checkSavedIntegrity(saved)).toBe(true);
  // With a version the hashes count, and this file brought none.
  expect(checkSavedIntegrity({ ...saved, version: '1' })).toBe(false);
});

test('a key/value table written by hand can be looked up in either case', () => {
  const variables = [{ name: 'T', kind: 'KV', config: { KV_DATA_KEY: { B: 'x', A: 'y' } } }];
  const { canvasRecord } = appSavedRecordFromJSON(JSON.stringify({ canvasRecord: { variables } }));
  // The second table is derived from the first and keeps its order, B before A, instead of being
  // sorted.
  expect([...canvasRecord.variables[0]!.config[KV_DATA_KEY_LC]]).toEqual([
    ['b', 'x'],
    ['a', 'y'],
  ]);
});

test('objects of older versions are brought up to date', () => {
  vi.spyOn(console, 'log').mockReturnValue();
  // The null entry is dropped. Only 'c' is an old circle, by its version and by an angle between 6
  // and 7. A strokeWidth of 0 counts as set, null doesn't.
  const objects = [
    null,
    { uuid: 'c', type: 'circle', version: '4.6.0', endAngle: 6.283 },
    { uuid: 'd', type: 'circle', version: '5.2.4', endAngle: 180, strokeWidth: 2 },
    { uuid: 'i', type: 'image', strokeWidth: 0 },
    { uuid: 'g', type: 'group', strokeWidth: null },
  ];
  const records = [
    { id: 'c', fabricRep: {}, config: { strokeDash: 5, opts: { '': true, parse: true } } },
    { id: 'd', fabricRep: {} },
  ];
  const { canvasRecord } = appSavedRecordFromJSON(
    JSON.stringify({ canvasRecord: { fabricRep: { objects }, objects: records } }),
  );
  expect(canvasRecord.fabricRep.objects).toEqual([
    { uuid: 'c', type: 'circle', version: '4.6.0', endAngle: 360, strokeDashArray: [5, 5] },
    { uuid: 'd', type: 'circle', version: '5.2.4', endAngle: 180, strokeWidth: 2, strokeUniform: true },
    { uuid: 'i', type: 'image', strokeWidth: 0, strokeUniform: true, minimumScaleTrigger: 1 },
    { uuid: 'g', type: 'group', strokeWidth: null },
  ]);
  expect(canvasRecord.objects[0]!.config.opts).toEqual({ parse: true });
});

test.each([
  [{ canvasRecord: canvas([{}, {}], [{}, {}]) }, true],
  [{ canvasRecord: canvas([{}, {}], [{}, {}, {}]) }, false],
  [{ canvasRecord: CanvasRecord({ fabricRep: {} }) }, false],
])('whether records and serialised objects are as many', (saved, expected) => {
  expect(hasSameObjectCount(saved)).toBe(expected);
});

const examples = join(import.meta.dirname, '../../examples');

// The folder is read while the tests are collected, so each design becomes a test under its own
// name.
test.each(readdirSync(examples).filter((name) => name.endsWith('.tqc')))(
  'the example %s is whole, and the same file when written again',
  (name) => {
    const text = readFileSync(join(examples, name), 'utf8');
    const design = appSavedRecordFromJSON(text);
    expect(checkSavedIntegrity(design) && hasSameObjectCount(design)).toBe(true);
    // The hashes are computed anew, so an equal text proves that reading has changed none of the
    // hashed parts.
    expect(appSavedRecordToJSON({ ...design, hashes: hashesOf(design) })).toBe(text);
  },
);
