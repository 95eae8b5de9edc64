/*
 * Runs resolveObjectsToVariables on small records and checks which variables come out, with what
 * kind, settings and order. One helper builds a record from label texts, another supplies empty
 * defaults for the header and the print quantities. Some tests feed a result into a second run,
 * since what one step filled in must not change what the next one decides.
 */
import { describe, expect, test } from 'vitest';
import type { Values } from '../lib/values';
import { CanvasObjectRecord, CanvasRecord, VariableRecord } from './records';
import { KV_DATA_KEY, LOOKUP_KV_KEY } from './variableKinds';
import { resolveObjectsToVariables } from './variableUpkeep';

/**
 * Both orders start as the same list here; a test about the user's own order replaces
 * variablesCached afterwards.
 */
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
    // NAME has no prefix and gets the kind null, while D takes DATE from its prefix and with it
    // the default format.
    const { variables, variablesCached } = upkeep(design(['{NAME} {DATE:D}']));
    expect(variables).toEqual([
      variable('NAME'),
      variable('D', { kind: 'DATE', config: { format: 'll' }, inUse: true }),
    ]);
    expect(variablesCached).toEqual(variables);
  });

  test('also when a value of that name is there already', () => {
    // The stored D has no kind and the text names it only as DATE, so it is retyped. With no
    // settings of its own it takes the defaults of DATE, and its value stays.
    const [date] = upkeep(design(['{DATE:D}'], [variable('D', { value: 'now' })])).variables;
    expect(date).toMatchObject({ kind: 'DATE', value: 'now', config: { format: 'll' } });
  });

  test('also in print quantities and in the settings of colours and visibility', () => {
    const keys: Values = { strokeKey: '{STROKE}', fillKey: '{FILL}', hideOnPrintKey: '{HIDE}' };
    const record = { ...design([]), objects: [CanvasObjectRecord({ config: keys })] };
    // The order is that of reading: the settings of an object first, stroke before fill before
    // visibility, then the copies and the sets.
    expect(names(upkeep(record, [], '{QTY}', '{SETS}').variables)).toEqual([
      'STROKE',
      'FILL',
      'HIDE',
      'QTY',
      'SETS',
    ]);
  });

  test('also as the table of a lookup', () => {
    // No text names COLORS. It comes from the lookup's setting alone, whose prefix KV gives the
    // new variable its kind and its default rows.
    const lookup = variable('L', { kind: 'LOOKUP', value: 'x', config: { [LOOKUP_KV_KEY]: 'KV:COLORS' } });
    const table = upkeep(design(['{LOOKUP:L}'], [lookup])).variables.find(({ name }) => name === 'COLORS')!;
    expect(table.kind).toBe('KV');
    expect([...table.config[KV_DATA_KEY].keys()].join('')).toBe('RGBCMYK');
  });
});

const table = { [KV_DATA_KEY]: new Map([['nl', 'the Netherlands']]) };

// The last column tells whether the variable outlives its references. It does with a setting that
// differs from the defaults of its kind, or with a value, unless it is a system counter, whose
// value alone doesn't hold it.
test.each<[string, Partial<VariableRecord>, boolean]>([
  ['an empty variable', { kind: 'DATE', config: { format: 'll' } }, false],
  ['a system counter', { kind: 'TV', value: '1' }, false],
  ['a typed value', { value: 'now' }, true],
  ['a value of a kind', { kind: 'STRESS', value: 'Rye, milk', config: { stress_terms: 'milk' } }, true],
  ['a table', { kind: 'KV', config: table }, true],
  ['the width of a counter', { kind: 'TV', value: '1', config: { format_pad_length: '4' } }, true],
])('with its last reference, %s goes or stays as it was set up', (_, fields, stays) => {
  const stored = variable('X', fields);
  const { variables } = upkeep(upkeep(design([], [stored])));
  // The config is taken from the result because the step adds the defaults of the kind; the next
  // check makes sure that the stored settings are still among them.
  expect(variables).toEqual(stays ? [{ ...stored, config: variables[0]?.config, inUse: false }] : []);
  expect(variables[0]?.config ?? {}).toMatchObject(stays ? stored.config : {});
});

// Only the third row changes the kind: its texts write DATE and never WEIGHT. In the first row
// WEIGHT is among the kinds written, in the second the text writes none, and a column doesn't
// overrule a kind that is stored.
test.each<[string, string[], string[], string | null]>([
  ['its own kind, among others', ['{DATE:X}', '{WEIGHT:X}'], [], 'WEIGHT'],
  ['its bare name', ['{X}'], ['DATE:X'], 'WEIGHT'],
  ['another kind only', ['{X}{DATE:X}'], [], 'DATE'],
  ['a column of another kind', [], ['DATE:X'], 'WEIGHT'],
])('a weight that is named by %s', (_, texts, header, kind) => {
  // The unit differs from the defaults, so it counts as set up by the user and has to survive even
  // the change to DATE.
  const weight = variable('X', { kind: 'WEIGHT', value: '5 g', config: { toUnit: 'kg' } });
  const [known] = upkeep(design(texts, [weight]), header).variables;
  expect(known).toMatchObject({ kind, value: '5 g', config: { toUnit: 'kg' } });
});

// Stored names join the list whole, without being split at the colon, so no variable Q turns up
// beside this one.
test('a name that holds a colon, as older designs may have it, is no second variable', () => {
  const stored = variable('XLIST:Q', { value: '1' });
  expect(names(upkeep(design([], [stored])).variables)).toEqual(['XLIST:Q']);
});

// ORIGIN stays because of its table setting, and that setting counts as a use of the empty
// COUNTRIES. Once ORIGIN is gone, nothing holds COUNTRIES and it goes too.
test('what a set-up variable names stays with it', () => {
  const stored = [
    variable('ORIGIN', { kind: 'LOOKUP', config: { [LOOKUP_KV_KEY]: 'KV:COUNTRIES' } }),
    variable('COUNTRIES', { kind: 'KV' }),
  ];
  expect(names(upkeep(upkeep(design([], stored))).variables)).toEqual(['ORIGIN', 'COUNTRIES']);
  expect(names(upkeep(design([], stored.slice(1))).variables)).toEqual([]);
});

// A name in another variable's settings counts as use but not as a text, and only texts can retype
// a variable.
test('a tare keeps its kind when only the weight that it belongs to names it', () => {
  const net = variable('NET', { kind: 'WEIGHT', value: '5 g', config: { WEIGHT_TARE: 'WEIGHT:TARE' } });
  const tare = variable('TARE', { kind: 'WEIGHT', value: '1 g' });
  expect(upkeep(design(['{WEIGHT:NET}'], [net, tare])).variables[1]).toMatchObject({
    kind: 'WEIGHT',
    inUse: true,
  });
});

// The column's kind fills in only where none is stored and no label uses the variable. Once a
// label writes plain {TARE}, the missing kind is taken as meant and stays null.
test('a column gives its kind back that was lost while the data was not there', () => {
  const before = design([], [variable('TARE', { value: '1 g' })]);
  expect(upkeep(before, ['WEIGHT:TARE']).variables[0]).toMatchObject({ kind: 'WEIGHT', dataBacked: true });
  const usedPlain = { ...before, objects: design(['{TARE}']).objects };
  expect(upkeep(usedPlain, ['WEIGHT:TARE']).variables[0]).toMatchObject({ kind: null, inUse: true });
});

// C is outside the header and sorts as -1, B and A by their columns as 0 and 1.
test('variables resolve in the order of the header, those outside it first', () => {
  const stored = ['A', 'B', 'C'].map((name) => variable(name, { value: '1' }));
  expect(names(upkeep(design(['{C}'], stored), ['B', 'A']).variables)).toEqual(['C', 'B', 'A']);
});

// The list that the user sees keeps its own order: new variables go to its end, and one that is
// dropped leaves the others in place.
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

// The second step writes inUse and dataBacked into records that the first one had left at their
// defaults, so this identity also depends on those defaults matching.
test('a record whose variables stay as they are is given back itself', () => {
  const settled = upkeep(design(['{DATE:D}{KV:T}']));
  expect(upkeep(settled)).toBe(settled);
});
