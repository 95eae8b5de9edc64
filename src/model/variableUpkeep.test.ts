import { describe, expect, test } from 'vitest';
import type { Values } from '../lib/values';
import { CanvasObjectRecord, CanvasRecord, VariableRecord } from './records';
import { KV_DATA_KEY, LOOKUP_KV_KEY } from './variableKinds';
import { resolveObjectsToVariables } from './variableUpkeep';

const design = (texts: readonly string[], variables: readonly VariableRecord[] = []) =>
  CanvasRecord({
    objects: texts.map((text, i) => CanvasObjectRecord({ id: String(i), config: { text } })),
    variables,
    variablesCached: variables,
  });
const variable = (name: string, fields: Partial<VariableRecord> = {}) => VariableRecord({ name, ...fields });
const upkeep = (record: CanvasRecord, header: string[] = [], copies: unknown = null, sets: unknown = null) =>
  resolveObjectsToVariables(record, header, copies, sets);
const names = (variables: readonly VariableRecord[]) => variables.map(({ name }) => name);

describe('a variable appears with the first reference to it', () => {
  test('with the kind and the defaults of its reference', () => {
    const { variables, variablesCached } = upkeep(design(['{NAME} {DATE:D}']));
    expect(variables).toEqual([
      variable('NAME'),
      variable('D', { kind: 'DATE', config: { format: 'll' }, inUse: true }),
    ]);
    expect(variablesCached).toEqual(variables);
  });

  test('also when a value of that name is there already', () => {
    const [date] = upkeep(design(['{DATE:D}'], [variable('D', { value: 'now' })])).variables;
    expect(date).toMatchObject({ kind: 'DATE', value: 'now', config: { format: 'll' } });
  });

  test('also in print quantities and in the settings of colours and visibility', () => {
    const keys: Values = { strokeKey: '{STROKE}', fillKey: '{FILL}', hideOnPrintKey: '{HIDE}' };
    const record = { ...design([]), objects: [CanvasObjectRecord({ config: keys })] };
    expect(names(upkeep(record, [], '{QTY}', '{SETS}').variables)).toEqual([
      'STROKE',
      'FILL',
      'HIDE',
      'QTY',
      'SETS',
    ]);
  });

  test('also as the table of a lookup', () => {
    const lookup = variable('L', { kind: 'LOOKUP', value: 'x', config: { [LOOKUP_KV_KEY]: 'KV:COLORS' } });
    const table = upkeep(design(['{LOOKUP:L}'], [lookup])).variables.find(({ name }) => name === 'COLORS')!;
    expect(table.kind).toBe('KV');
    expect([...table.config[KV_DATA_KEY].keys()].join('')).toBe('RGBCMYK');
  });
});

describe('when the last reference is gone', () => {
  const date = { kind: 'DATE', config: { format: 'LL' } };
  test.each<[string, VariableRecord, string[], Partial<VariableRecord> | undefined]>([
    ['an empty variable is dropped', variable('D', date), [], undefined],
    [
      'a value keeps it, without its kind',
      variable('D', { ...date, value: 'now' }),
      [],
      { inUse: false, kind: null, value: 'now', config: { format: 'LL' } },
    ],
    [
      'a column keeps its kind',
      variable('D', { ...date, value: 'now' }),
      ['DATE:D'],
      { inUse: false, kind: 'DATE' },
    ],
    [
      'a system counter is dropped with its value',
      variable('$COPY', { kind: 'TV', value: '1' }),
      [],
      undefined,
    ],
  ])('%s', (_, stored, header, expected) => {
    const [left] = upkeep(design([], [stored]), header).variables;
    expected ? expect(left).toMatchObject(expected) : expect(left).toBeUndefined();
  });
});

test('what was set up comes back with its reference, and goes when it is deleted', () => {
  const table = new Map([['nl', 'the Netherlands']]);
  const stored = [
    variable('ORIGIN', { kind: 'LOOKUP', config: { [LOOKUP_KV_KEY]: 'KV:COUNTRIES' } }),
    variable('COUNTRIES', { kind: 'KV', config: { [KV_DATA_KEY]: table } }),
  ];
  const twice = (record: CanvasRecord) => upkeep(upkeep(record));
  const cut = twice(design([], stored));
  const used = upkeep(design(['{LOOKUP:ORIGIN}'], stored));
  expect(used.variables.map(({ value }) => value)).toEqual([null, null]);
  const put = upkeep({ ...cut, objects: design(['{LOOKUP:ORIGIN}']).objects });
  expect(put.variables).toMatchObject(stored.map(({ name, kind, config }) => ({ name, kind, config })));

  const deleted = cut.variables.map((known) => ({ ...known, value: null }));
  expect(names(twice({ ...cut, variables: deleted }).variables)).toEqual(['COUNTRIES']);
});

test('a tare keeps its kind when only the weight that it belongs to names it', () => {
  const net = variable('NET', { kind: 'WEIGHT', value: '5 g', config: { WEIGHT_TARE: 'WEIGHT:TARE' } });
  const tare = variable('TARE', { kind: 'WEIGHT', value: '1 g' });
  expect(upkeep(design(['{WEIGHT:NET}'], [net, tare])).variables[1]).toMatchObject({
    kind: 'WEIGHT',
    inUse: true,
  });
});

test('a column gives its kind back that was lost while the data was not there', () => {
  const before = upkeep(design([], [variable('TARE', { kind: 'WEIGHT', value: '1 g' })]));
  expect(before.variables[0]!.kind).toBeNull();
  expect(upkeep(before, ['WEIGHT:TARE']).variables[0]).toMatchObject({ kind: 'WEIGHT', dataBacked: true });
  const usedPlain = { ...before, objects: design(['{TARE}']).objects };
  expect(upkeep(usedPlain, ['WEIGHT:TARE']).variables[0]).toMatchObject({ kind: null, inUse: true });
});

test('variables resolve in the order of the header, those outside it first', () => {
  const stored = ['A', 'B', 'C'].map((name) => variable(name, { value: '1' }));
  expect(names(upkeep(design(['{C}'], stored), ['B', 'A']).variables)).toEqual(['C', 'B', 'A']);
});

test('the user keeps the order of the list', () => {
  const [a, b] = [variable('A'), variable('B')];
  const ordered = { ...design(['{A}{B}{C}'], [a, b]), variablesCached: [b, a] };
  const withNew = upkeep(ordered);
  expect(names(withNew.variablesCached)).toEqual(['B', 'A', 'C']);
  expect(names(upkeep({ ...withNew, objects: design(['{B}{C}']).objects }).variablesCached)).toEqual([
    'B',
    'C',
  ]);
});

test('a record whose variables stay as they are is given back itself', () => {
  const settled = upkeep(design(['{DATE:D}{KV:T}']));
  expect(upkeep(settled)).toBe(settled);
});
