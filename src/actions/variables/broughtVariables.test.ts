/*
 * Checks which variables copied objects take along, and what becomes of them in a design that may
 * already have some of the same name. Small helpers build one text object and its variables; the
 * tests pass these to bringVariables and compare the text, the variables and the notes that come
 * back. Its last argument says whether the objects return to the design they were copied from.
 */
import { expect, test } from 'vitest';
import { CanvasObjectRecord, VariableRecord } from '../../model/records';
import { bringVariables, variablesOf } from './broughtVariables';

const showing = (text: string) => [CanvasObjectRecord({ id: 'a', config: { text } })];
const variable = (name: string, fields: Partial<VariableRecord> = {}) => VariableRecord({ name, ...fields });
const allergens = (terms: string, fields: Partial<VariableRecord> = {}) =>
  variable('CONTAINS', { kind: 'STRESS', value: 'Rye, milk', config: { stress_terms: terms }, ...fields });
const milk = allergens('milk');

test('objects take along what they show, and what that needs in turn', () => {
  const variables = [
    variable('ORIGIN', { kind: 'LOOKUP', config: { lookup_kv: 'KV:LANDS', lookup_input_1: 'CODE' } }),
    variable('LANDS', { kind: 'KV' }),
    variable('CODE', { kind: 'SCRIPT', config: { js: "context.variables['WEIGHT:NET'] + variables.SHOP" } }),
    variable('NET', { kind: 'WEIGHT' }),
    variable('SHOP'),
    variable('PRICE'),
  ];
  // The result keeps the order of the list, whatever leads to a variable. ORIGIN needs LANDS and
  // CODE through its settings, and CODE needs NET and SHOP through the words of its script.
  // Nothing names PRICE, so it stays out.
  const taken = (text: string) => variablesOf(showing(text), variables).map(({ name }) => name);
  expect(taken('From {LOOKUP:ORIGIN}')).toEqual(['ORIGIN', 'LANDS', 'CODE', 'NET', 'SHOP']);
  expect(taken('{PRICE} {NONE}')).toEqual(['PRICE']);
});

// Each row holds the present variables, the text and variables expected afterwards, and whether a
// note is due. Other terms put milk beside the present variable as CONTAINS_2, and a repeated
// paste finds that entry again instead of adding CONTAINS_3. A data column gets no second
// variable: a plain one takes the settings but keeps Figs, and one with its own terms stays
// unchanged.
test.each<[string, VariableRecord[], string, VariableRecord[], boolean]>([
  ['nothing of that name', [], '{STRESS:CONTAINS}', [milk], false],
  [
    'the same settings',
    [{ ...milk, value: 'Figs' }],
    '{STRESS:CONTAINS}',
    [{ ...milk, value: 'Figs' }],
    false,
  ],
  [
    'other terms',
    [allergens('nuts')],
    '{STRESS:CONTAINS_2}',
    [allergens('nuts'), { ...milk, name: 'CONTAINS_2' }],
    true,
  ],
  [
    'other terms, and what an earlier paste has brought',
    [allergens('nuts'), { ...milk, name: 'CONTAINS_2' }],
    '{STRESS:CONTAINS_2}',
    [allergens('nuts'), { ...milk, name: 'CONTAINS_2' }],
    true,
  ],
  [
    'a column that its labels show plain',
    [variable('CONTAINS', { value: 'Figs', dataBacked: true })],
    '{STRESS:CONTAINS}',
    [{ ...milk, value: 'Figs', dataBacked: true }],
    false,
  ],
  [
    'a column with other terms',
    [allergens('nuts', { dataBacked: true })],
    '{STRESS:CONTAINS}',
    [allergens('nuts', { dataBacked: true })],
    true,
  ],
])(
  'in a design with %s, pasted allergens are marked and nothing changes',
  (_, present, text, after, isTold) => {
    const copied = { objects: showing('{STRESS:CONTAINS}'), variables: [milk] };
    const brought = bringVariables(present, copied, false);
    expect(brought.objects[0]!.config.text).toBe(text);
    expect(brought.variables).toEqual(after);
    expect(brought.notes).toHaveLength(isTold ? 1 : 0);
  },
);

test('a text with a date shows the one that was typed in the other design', () => {
  // Settings are compared for STRESS only. Two DATE variables match by kind alone, so the formats
  // L and LL lead to no EXP_2.
  const expiry = (value: string, format: string) =>
    variable('EXP', { kind: 'DATE', value, config: { format } });
  const copied = { objects: showing('{DATE:EXP}'), variables: [expiry('2027-05-03', 'L')] };
  const known = expiry('2027-12-24', 'LL');
  const brought = bringVariables([known], copied, false);
  expect(brought).toMatchObject({ variables: [known], notes: [] });
  expect(brought.objects[0]!.config.text).toBe('{DATE:EXP}');
});

test('what a renamed variable feeds knows its new name', () => {
  // AGAIN comes before milk, so it is added before CONTAINS_2 is chosen. Its input still changes
  // because renamings are applied after the loop.
  const copied = {
    objects: showing('{ALIAS:AGAIN}'),
    variables: [variable('AGAIN', { kind: 'ALIAS', config: { alias_input_1: 'STRESS:CONTAINS' } }), milk],
  };
  const { variables } = bringVariables([allergens('nuts')], copied, false);
  expect(variables.map(({ name }) => name)).toEqual(['CONTAINS', 'AGAIN', 'CONTAINS_2']);
  expect(variables[1]!.config.alias_input_1).toBe('STRESS:CONTAINS_2');
});

test('an object that comes back to its own design shows the variable as it is by now', () => {
  const copied = { objects: showing('{STRESS:CONTAINS}'), variables: [milk] };
  // In its own design, a changed kind brings neither a second variable nor a note; only the
  // reference is rewritten.
  const now = variable('CONTAINS', { kind: 'FORMAT', value: 'Figs', config: { format_max_length: 3 } });
  const brought = bringVariables([now], copied, true);
  expect(brought).toMatchObject({ variables: [now], notes: [] });
  expect(brought.objects[0]!.config.text).toBe('{FORMAT:CONTAINS}');
});

test('a counter counts by itself in another design, and goes on in its own', () => {
  const serial = variable('NO', { kind: 'CALC', value: '0007', config: { calc_counter: 'one' } });
  const copied = { objects: showing('{CALC:NO}'), variables: [serial] };
  const counter = (isOwn: boolean) => bringVariables([], copied, isOwn).variables[0]!.config.calc_counter;
  expect([counter(true), counter(false)]).toEqual(['one', undefined]);
  // Name and kind match, so the design's own counter stays, with its count.
  const other = { ...serial, config: { calc_counter: 'two' } };
  expect(bringVariables([other], copied, false)).toMatchObject({ variables: [other], notes: [] });
});
