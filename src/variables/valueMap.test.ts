/*
 * Builds small designs in memory, works out all their values in one pass and compares what comes
 * out under compound and bare names. Short tuples become variable records with the default
 * settings of their kind, which a tuple's own settings override. Tests that need an import or a
 * locale build their state by hand. Many lists put a variable before the ones it reads, so that
 * they pass only while the pass sorts by dependency.
 */
import { expect, test } from 'vitest';
import {
  AppStateRecord,
  CanvasRecord,
  ImportRecord,
  LabelConfigRecord,
  VariableRecord,
} from '../model/records';
import { defaultConfigForKind } from '../model/variableKinds';
import { loadDates, setDateLocale } from './dates';
import { multipassVariableValueMap } from './valueMap';
import { resolveVariableValue } from './variableValue';

type Variables = [compoundName: string, value: unknown, config?: object][];

const stateWith = (...variables: Variables): AppStateRecord => {
  const records = variables.map(([compoundName, value, config]) => {
    // "CALC:NO" reversed gives the name "NO" and then the kind "CALC"; "NAME" has no second part,
    // so its kind becomes null.
    const [name, kind = null] = compoundName.split(':').reverse();
    return VariableRecord({ name, kind, value, config: { ...defaultConfigForKind(kind), ...config } });
  });
  const present = CanvasRecord({ variables: records });
  return AppStateRecord({ canvasRecord: { past: [], present, future: [], marker: present } });
};

const printed = (...variables: Variables) => multipassVariableValueMap(stateWith(...variables));

// toEqual also fails on keys too many, so this shows that CALC:NO leaves no bare NO behind.
// Without a formula, a calculation falls back to its raw text and keeps the zeros.
test('plain text and counters print what they hold', () => {
  expect(printed(['NAME', 'Ann'], ['QTY', 3], ['EMPTY', null], ['CALC:NO', '0099'])).toEqual({
    NAME: 'Ann',
    QTY: '3',
    EMPTY: null,
    'CALC:NO': '0099',
  });
});

// One cell can settle the order for the whole column: 13/04 can only be day first, 03/14 only
// month first. Where no cell settles it, or two contradict each other as in the fourth row, the
// locale decides, and en-US reads 03/04 as 4 March.
test.each<[string[], string, string?]>([
  [['03/04/2027', '13/04/2027'], '3 April'],
  [['03/04/2027', '03/14/2027'], '4 March'],
  [['03/04/2027', '05/04/2027'], '4 March'],
  [['03/04/2027 10:30', '13/04/2027', '04/13/2027'], '4 March'],
  [['27/12/31'], '31 December', 'ja'],
])('in the column %j, the first date is the %s', async (dates, day, valuesLocale = 'en-US') => {
  await loadDates();
  setDateLocale('en-US');
  const data = dates.map((EXP) => ({ EXP }));
  const variable = VariableRecord({
    name: 'EXP',
    kind: 'DATE',
    value: dates[0],
    config: { format: 'D MMMM' },
  });
  const present = CanvasRecord({ variables: [variable] });
  const canvasRecord = { past: [], present, future: [], marker: present };
  const dataImport = ImportRecord({ header: ['EXP'], data, selectedRow: 0 });
  const labelConfig = LabelConfigRecord({ valuesLocale });
  const state = AppStateRecord({ canvasRecord, dataImport, labelConfig });
  expect(multipassVariableValueMap(state)['DATE:EXP']).toBe(day);
});

// The alias stands before its input and still prints 2.50, because the input is resolved first.
// Its own raw text "Alias" appears nowhere.
test('an alias gives its compound name the value and its bare name the name of its input', () => {
  expect(printed(['ALIAS:X', 'Alias', { alias_input_1: 'FORMAT:F' }], ['FORMAT:F', '2.5'])).toEqual({
    F: '2.5',
    'FORMAT:F': '2.50',
    X: 'FORMAT:F',
    'ALIAS:X': '2.50',
  });
});

test.each([
  ['WEIGHT:W', '2.00 lb'],
  ['CALC:SERIAL', '0042'],
  ['SCRIPT:S', 'Code'],
])('an alias of %s prints what that does', (input, expected) => {
  const alias = { alias_input_1: input };
  const variables: Variables = [
    ['ALIAS:A', 'Alias', alias],
    ['WEIGHT:W', '2'],
    ['CALC:SERIAL', '0042'],
    ['SCRIPT:S', 'Code', { js: '' }],
  ];
  expect(printed(...variables)['ALIAS:A']).toBe(expected);
});

// PRICE is found by its bare name, which holds the raw 2 of FORMAT:PRICE.
test('a setting may name a variable without its kind', () => {
  const sum = { calc_operation: 'CALC_ADDITION', calc_input_1: 'PRICE', calc_input_2: 'PRICE' };
  expect(printed(['CALC:SUM', '', sum], ['FORMAT:PRICE', '2'])['CALC:SUM']).toBe('4.00');
});

// SUM is 1 + 2 = 3, EARLY 3 + 1 = 4 and TOTAL 3 + 2 = 5. The lookup reads printed texts, so its
// key has to be "5.00" and not "5".
test('calculations and lookups read each other wherever they stand', () => {
  const sum = (a: string, b: string) => ({
    calc_operation: 'CALC_ADDITION',
    calc_input_1: a,
    calc_input_2: b,
  });
  const values = printed(
    ['CALC:EARLY', null, sum('CALC:SUM', 'A')],
    ['CALC:SUM', null, sum('A', 'B')],
    ['CALC:TOTAL', null, sum('CALC:SUM', 'B')],
    ['LOOKUP:L', null, { lookup_kv: 'KV:COLOURS', lookup_input_1: 'CALC:TOTAL' }],
    ['KV:COLOURS', null, { KV_DATA_KEY_LC: new Map([['5.00', 'red']]) }],
    ['A', '1'],
    ['B', '2'],
  );
  expect(values).toMatchObject({
    'CALC:EARLY': '4.00',
    'CALC:SUM': '3.00',
    'CALC:TOTAL': '5.00',
    'LOOKUP:L': 'red',
  });
  expect(values).not.toHaveProperty('SUM');
});

// The lower-case table has room for one value where Co and CO meet, so the exact table must be
// asked first. LOOKUP:A writes no bare value and leaves the text A as it is.
test('without case, a lookup still prefers the key as it is written', () => {
  const table = {
    KV_DATA_KEY: new Map([
      ['Co', 'cobalt'],
      ['CO', 'carbon monoxide'],
    ]),
    KV_DATA_KEY_LC: new Map([['co', 'carbon monoxide']]),
  };
  const lookup = (input: string) => ({ lookup_kv: 'KV:GASES', lookup_input_1: input });
  expect(
    printed(
      ['KV:GASES', null, table],
      ['A', 'Co'],
      ['B', 'co'],
      ['LOOKUP:A', null, lookup('A')],
      ['LOOKUP:B', null, lookup('B')],
    ),
  ).toMatchObject({ 'LOOKUP:A': 'cobalt', 'LOOKUP:B': 'carbon monoxide' });
});

// 24 oz are 1.5 lb, so 10 becomes 8.50 and 5 becomes 3.50. The bare name keeps the weight as
// entered, before the tare.
test('a weight finds its tare wherever that stands in the list', () => {
  const tare = { WEIGHT_TARE: 'WEIGHT:BOX' };
  const values = printed(['WEIGHT:FIRST', '10', tare], ['WEIGHT:BOX', '24 oz'], ['WEIGHT:LAST', '5', tare]);
  expect(values).toMatchObject({ 'WEIGHT:FIRST': '8.50 lb', 'WEIGHT:LAST': '3.50 lb', FIRST: '10' });
});

// The box prints 0.08 lb, which is about 36.3 g: a tare taken from that text would leave 64 g
// instead of 65. An alias leads to the box itself, while a lookup gives a text that is read as a
// weight.
test('a tare weighs what was entered, not what it prints', () => {
  const grams = { fromUnit: 'g', toUnit: 'g', precision: 0 };
  expect(
    printed(
      ['WEIGHT:NET', '100', { ...grams, WEIGHT_TARE: 'WEIGHT:BOX' }],
      ['WEIGHT:BOX', '35 g'],
      ['WEIGHT:ALIASED', '100', { ...grams, WEIGHT_TARE: 'ALIAS:A' }],
      ['ALIAS:A', null, { alias_input_1: 'WEIGHT:BOX' }],
      ['WEIGHT:LOOKED', '100', { ...grams, WEIGHT_TARE: 'LOOKUP:L' }],
      ['LOOKUP:L', null, { lookup_kv: 'KV:BOXES', lookup_input_1: 'SIZE' }],
      ['KV:BOXES', null, { KV_DATA_KEY_LC: new Map([['small', '35 g']]) }],
      ['SIZE', 'Small'],
    ),
  ).toMatchObject({
    'WEIGHT:BOX': '0.08 lb',
    'WEIGHT:NET': '65 g',
    'WEIGHT:ALIASED': '65 g',
    'WEIGHT:LOOKED': '65 g',
  });
});

test('nothing is weighed without a tare that is less than nothing', () => {
  const values = printed(
    ['WEIGHT:NET', '10', { WEIGHT_TARE: 'WEIGHT:BOX' }],
    ['WEIGHT:BOX', '1', { WEIGHT_TARE: 'WEIGHT:LID' }],
    ['WEIGHT:LID', '2'],
  );
  expect(values).toMatchObject({ 'WEIGHT:BOX': 'Negative Weight', 'WEIGHT:NET': 'Invalid Weight' });
});

test('weights that are the tare of each other can be worked out again, as in their editor', () => {
  const state = stateWith(
    ['WEIGHT:A', '10', { WEIGHT_TARE: 'WEIGHT:B' }],
    ['WEIGHT:B', '2', { WEIGHT_TARE: 'WEIGHT:A' }],
  );
  const values = multipassVariableValueMap(state);
  const [first] = state.canvasRecord.present.variables;
  // All values are known by now, so only the list of outer weights ends the circle. A asks for B,
  // B asks for A, and that A counts as 10 without a tare. B is then 2 - 10, less than nothing,
  // which makes it an invalid tare for A.
  expect(resolveVariableValue(first!, state, values)).toBe('Invalid Weight');
});

// Calculations read the number from before the styling, also through an alias and from a styled
// calculation: 12.5 × 3 = 37.5, and 37.5 × 3 = 112.50.
test.each([
  [{ superscript_trailing_pad: true, hide_decimal: true }, '12<^>50</^>'],
  [{ underline_trailing_pad: true, decimal_alt_char: ',' }, '12,<u>50</u>'],
  [{ format_text_prefix: '2 for ' }, '2 for 12.50'],
])('a value shaped by %j counts as its number', (shape, text) => {
  const product = { calc_operation: 'CALC_MULTIPLY', calc_input_2: 'QTY' };
  expect(
    printed(
      ['FORMAT:PRICE', '12.5', shape],
      ['QTY', '3'],
      ['ALIAS:A', null, { alias_input_1: 'FORMAT:PRICE' }],
      ['CALC:SUM', null, { ...product, ...shape, calc_input_1: 'ALIAS:A' }],
      ['CALC:TOTAL', null, { ...product, calc_input_1: 'CALC:SUM' }],
    ),
  ).toMatchObject({ 'FORMAT:PRICE': text, 'ALIAS:A': text, 'CALC:TOTAL': '112.50' });
});

test('system counters are shaped by their own settings, where they count, and have no bare name', () => {
  const padded = { format_pad_left_char: '0', format_pad_length: '3' };
  expect(printed(['TV:$ROW', '7', padded], ['TV:$ROWS', 'NA', padded])).toEqual({
    'TV:$ROW': '007',
    'TV:$ROWS': 'NA',
  });
  // No rows are imported here, so the count of rows comes from the system defaults.
  expect(printed(['TV:$ROW', null], ['TV:$ROWS', null])).toEqual({ 'TV:$ROW': '1', 'TV:$ROWS': 'X' });
});

// Lower case alone doesn't find these: "findik" lacks the dotless letters and the Greek capitals
// have no accent. PECHE folds to the same letters as two keys with different values, so neither is
// taken.
test.each([
  ['FINDIK', 'nuts'],
  ['ΑΜΥΓΔΑΛΑ', 'almonds'],
  // Either of two.
  ['PECHE', ''],
])('a lookup finds what %s is in capitals: %j', (input, found) => {
  const keys = [
    ['fındık', 'nuts'],
    ['αμύγδαλα', 'almonds'],
    ['pêche', 'peach'],
    ['péché', 'sin'],
  ] as const;
  const table = { KV_DATA_KEY: new Map(keys), KV_DATA_KEY_LC: new Map(keys) };
  const lookup = { lookup_kv: 'KV:WORDS', lookup_input_1: 'A' };
  const values = printed(['KV:WORDS', null, table], ['A', input], ['LOOKUP:L', null, lookup]);
  expect(values['LOOKUP:L']).toBe(found);
});

// A number that the program wrote, or that arrived as a number, has a decimal point: 1.234 × 2 =
// 2.468, printed as 2.47. The same characters as typed text are German, where the point separates
// thousands: 1234 × 2 = 2468.
test.each([
  // The total of a label is written with a point, whatever language its prices are typed in.
  [['CALC:A', null, 1], ['VALUE', '1,234'], '2.47'],
  [['WEIGHT:A', '1234 g', 1], ['VALUE', '2'], '2.47'],
  [['A', 1.234, 0], ['VALUE', '2'], '2.47'],
  [['FORMAT:A', 1.234, 0], ['VALUE', '2'], '2.47'],
  [['A', '1.234', 0], ['VALUE', '2'], '2468.00'],
  [['FORMAT:A', '1.234', 0], ['VALUE', '2'], '2468.00'],
] as const)('in German, twice %j with %j is %s', ([first, value], [, other], twice) => {
  const times = (a: string, b: string) => ({
    calc_operation: 'CALC_MULTIPLY',
    calc_input_1: a,
    calc_input_2: b,
  });
  const [name, kind = null] = first.split(':').reverse();
  // One config serves every row, since each kind reads only its own settings: the calculation its
  // inputs, the weight its units. Three decimals matter, as "1.234" is the form that German could
  // mistake for thousands.
  const config = { ...times('VALUE', 'ONE'), precision: 3, fromUnit: 'g', toUnit: 'kg', showUnit: true };
  const variables = [
    VariableRecord({ name: 'VALUE', value: other }),
    VariableRecord({ name: 'ONE', value: '1' }),
    VariableRecord({ name: 'TWO', value: '2' }),
    VariableRecord({ name, kind, value, config }),
    VariableRecord({
      name: 'SUM',
      kind: 'CALC',
      config: { ...defaultConfigForKind('CALC'), ...times(first, 'TWO') },
    }),
  ];
  const present = CanvasRecord({ variables });
  const canvasRecord = { past: [], present, future: [], marker: present };
  const labelConfig = LabelConfigRecord({ valuesLocale: 'de-DE' });
  expect(multipassVariableValueMap(AppStateRecord({ canvasRecord, labelConfig }))['CALC:SUM']).toBe(twice);
});
