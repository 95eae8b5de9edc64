/*
 * Checks that a written text gives the same date, number and count of labels on the ways a value
 * can take: set in a variable, read from a data row, or sent with a command. The tests build a
 * state with `design`, vary how the text gets in, and compare what `multipassVariableValueMap` or
 * the copies functions make of it. Later tests let the other cells of a column, a scale or a
 * workbook decide how a text is read. They share the faked date and the date locale that are set
 * before the first test.
 */
import { utils, write } from '@e965/xlsx';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { stateForRow, withValues } from '../../actions/variables/variableValues';
import { readRecords } from '../../import/readers/files';
import {
  AppStateRecord,
  CanvasRecord,
  DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  SettingsRecord,
  VariableRecord,
} from '../../model/records';
import { copiesForRows, copiesForValues } from '../../printjobs/amounts';
import { loadDates, setDateLocale } from '../../variables/dates';
import { parseRowStringIntoRows } from '../../variables/rowText';
import { TYPED_ON, writtenDates, writtenNumbers } from '../../variables/testing/asWritten';
import { multipassVariableValueMap } from '../../variables/valueMap';
import { safePayload } from './safePayload';

/** The reader of workbooks takes its time to load on a busy computer. */
const BUSY = { timeout: 60_000 };

// A value is the same, whether it was typed, stands in a data row or came from another program.

beforeAll(async () => {
  // Fakes the date alone. Timers stay real, so that awaited loading and the timeouts of the tests
  // still work.
  vi.useFakeTimers({ now: TYPED_ON, toFake: ['Date'] });
  // The computer's own language writes dates. It reads none.
  setDateLocale('en-US');
  await loadDates();
});
afterAll(() => {
  vi.useRealTimers();
});

/**
 * SUM multiplies VALUE by 1, so its result is the number that the text was read as.
 */
const variables = [
  VariableRecord({ name: 'VALUE', value: '' }),
  VariableRecord({ name: 'ONE', value: '1' }),
  VariableRecord({
    name: 'SUM',
    kind: 'CALC',
    config: { calc_operation: 'CALC_MULTIPLY', calc_input_1: 'VALUE', calc_input_2: 'ONE' },
  }),
];

/**
 * The text goes into the data row alone. The variables keep their own values until `withValues` or
 * `stateForRow` brings it in.
 */
const design = (valuesLocale: string, text: string, records: readonly VariableRecord[]): AppStateRecord => {
  const present = CanvasRecord({ variables: records });
  return AppStateRecord({
    canvasRecord: { past: [], present, future: [], marker: present },
    labelConfig: LabelConfigRecord({ valuesLocale }),
    dataImport: ImportRecord({ header: ['VALUE'], data: [{ VALUE: text }] }),
  });
};

/** The design with the text on each way that values take. */
const ways = (state: AppStateRecord, VALUE: string): AppStateRecord[] => {
  // `state` must have been built with the same text in its row: `stateForRow` takes it from there
  // and not from `VALUE`.
  const command = { variables: { VALUE } };
  const sent = safePayload(command, state.canvasRecord.present.variables).variables;
  return [withValues(state, { VALUE }), stateForRow(state, 0), withValues(state, sent)];
};

test.each(writtenDates)('In %s, %j prints %s on every way', (locale, text, day) => {
  const date = VariableRecord({ name: 'VALUE', kind: 'DATE', config: { format: 'YYYY-MM-DD' } });
  const printed = ways(design(locale, text, [date]), text).map(
    (state) => multipassVariableValueMap(state)['DATE:VALUE'],
  );
  // Three equal results shrink to one entry in the set, so this checks both that the ways agree
  // and that the day is right. A row of the table without a day expects an invalid date.
  expect(new Set(printed)).toEqual(new Set([day ?? 'Invalid Date']));
});

test.each(writtenNumbers)('In %s, %j counts as %d on every way', async (locale, text, number) => {
  const state = design(locale, text, variables);
  const sums = ways(state, text).map((way) => Number(multipassVariableValueMap(way)['CALC:SUM']));
  // A set counts NaN as equal to itself, so a text that is no number on the three ways still
  // leaves one entry.
  expect(new Set(sums)).toEqual(new Set([number ?? Number.NaN]));

  const select = (condition: string) => parseRowStringIntoRows(condition, state.dataImport, locale);
  // Both conditions find row 0, and the comma adds up their results, hence 0 twice. For 1250 they
  // read `VALUE > 1249.9900` and `VALUE < 1250.0100`: a text taken for 1.25 would miss the first.
  if (number && number > 0)
    expect(select(`VALUE > ${(number - 0.01).toFixed(4)}, VALUE < ${(number + 0.01).toFixed(4)}`)).toEqual([
      0, 0,
    ]);

  // `\p{Nd}` takes digits of any script. Texts that begin with a sign or another character are
  // left out, as a count reads them differently: -1 asks for one label in the table below.
  if (Number.isInteger(number) && /^\p{Nd}/u.test(text))
    expect(await copiesOf(text, state)).toEqual([number]);
});

/** As a cell, as a value of a program and as the design's own copies. */
const copiesOf = async (text: string, state: AppStateRecord) => [
  ...new Set([
    (await copiesForRows('{VALUE}', [0], state)).get(0),
    copiesForValues('{VALUE}', withValues(state, { VALUE: text })),
  ]),
];

// Null marks a text that must be refused. 1.200 is 1200 in German, but neither a thousand nor a
// plain count in the other two languages, while 2.5 just loses its fraction.
test.each([
  ['en-US', '2.5', 2],
  ['en-US', '-1', 1],
  ['en-US', '0', 0],
  ['en-US', 'off', 0],
  ['en-US', '12 pcs', 12],
  ['de-DE', '1.200', 1200],
  ['en-US', '1.200', null],
  ['fr-FR', '1.200', null],
])('In %s, %j asks for %s labels', async (locale, text, copies) => {
  // Not awaited yet: `copiesOf` is async, so a refusal arrives as a rejection, which the next line
  // has to receive.
  const asked = copiesOf(text, design(locale, text, variables));
  if (copies === null) await expect(asked).rejects.toThrow(`"${text}" is no number of labels.`);
  else expect(await asked).toEqual([copies]);
});

// Other programs write their lists as they like, whatever the language of those who print them.
test.each([
  ['de-DE', 'a.xlsx', ['1.250', '0.750'], 1.25],
  ['de-DE', 'a.xlsx', ['1.250', '1.234,50'], 1250],
  ['de-DE', 'a.xlsx', ['1.250', '0.750', '0,750'], 1250],
  ['en-US', 'a.csv', ['1,250', '0,750'], 1.25],
  // Other columns count where the language can't tell.
  ['fr-FR', 'a.csv', ['1.250', '2.500'], 1.25],
  ['de-DE', 'a.csv', ['1.250', '2.500'], 1250],
  ['en-US', 'a.csv', ['1,250', '2,500'], 1250],
])('In %s, the column of %s with %j begins with %d', async (locale, path, cells, number) => {
  // The price uses the decimal sign that the cells suggest, and so can settle what 1.250 means in
  // a list. The workbook rows get `x` instead, which tells nothing: there the column's own cells
  // have to decide, as 0.750 does, since no thousand begins with a zero.
  const PRICE = cells.some((cell) => cell.includes(',')) ? '4,99' : '4.99';
  const weight = { fromUnit: 'kg', toUnit: 'kg', precision: 3 };
  const state = {
    ...design(locale, '', [...variables, VariableRecord({ name: 'KG', kind: 'WEIGHT', config: weight })]),
    dataImport: ImportRecord({
      header: ['VALUE', 'KG', 'PRICE'],
      data: cells.map((text) => ({ VALUE: text, KG: text, PRICE: path.endsWith('csv') ? PRICE : 'x' })),
      dataSource: DataSourceRecord({ config: { path } }),
    }),
  };
  const printed = multipassVariableValueMap(stateForRow(state, 0));
  expect([printed['CALC:SUM'], printed['WEIGHT:KG']].map((text) => Number.parseFloat(text!))).toEqual([
    number,
    number,
  ]);
  // Copies are read by the same rule as the column and rounded down: 1.25 asks for one label, 1250
  // for 1250.
  expect((await copiesForRows('{VALUE}', [0], state)).get(0)).toBe(Math.floor(number));
});

test.each(['en-US', 'de-DE'])('In %s, a scale that says 1,250 kg or 1.250 kg means the same', (locale) => {
  // With a `scale_device` the three digits after either sign are decimals, even where the language
  // would read 1250.
  const config = { scale_device: 'S', toUnit: 'kg', precision: 3 };
  const printed = ['1,250 kg', '1.250 kg'].map((value) => {
    const variable = VariableRecord({ name: 'NET', kind: 'WEIGHT', value, config });
    return multipassVariableValueMap(design(locale, '', [variable]))['WEIGHT:NET'];
  });
  expect(printed).toEqual(['1.25', '1.25']);
});

test('Typed dates and the date cells of a workbook are the same days on every computer', BUSY, async () => {
  // Among them are the Sunday on which European clocks change, the last day of a year and a leap
  // day, where an hour's shift or a wrong calendar rule would show.
  const days = ['2027-03-05', '2027-03-28', '2027-12-31', '2028-02-29'];
  // Workbooks count days, with 1970-01-01 as 25569. `Date.parse` takes such a text as UTC, so the
  // result is whole in any zone: 2027-03-05 is day 20882 and becomes 46451. The format `m/d/yy`
  // makes the number a date.
  const cells = days.map((day) => [
    { t: 'n', v: Date.parse(day) / 86_400_000 + 25_569, z: 'm/d/yy' },
    { t: 's', v: 'x' },
  ]);
  const sheet = utils.aoa_to_sheet([['VALUE', 'B'], ...cells]);
  const book = new Uint8Array(write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'array' }));
  const date = VariableRecord({ name: 'VALUE', kind: 'DATE', config: { format: 'YYYY-MM-DD' } });
  const typed = ['05/03/2027', '28/03/2027', '31/12/2027', '29/02/2028'];
  const systems = [
    ['en-US', 'America/New_York'],
    ['en-GB', 'Europe/London'],
    ['en-DE', 'Europe/Berlin'],
    // A service.
    ['en-US', 'UTC'],
    ['de-CH', 'Europe/Zurich'],
    ['ja-JP', 'Asia/Tokyo'],
    ['th-TH', 'Asia/Bangkok'],
    ['ar-EG', 'Africa/Cairo'],
    ['hu-HU', 'Europe/Budapest'],
    ['es-CL', 'America/Santiago'],
  ] as const;
  // Also runs when an expectation fails, so that the last zone doesn't stay set for other tests.
  onTestFinished(() => {
    vi.unstubAllEnvs();
  });
  for (const [locale, zone] of systems) {
    vi.stubEnv('TZ', zone);
    const printed = (text: string, typedIn?: string) => {
      const state = withValues(design('en', text, [date]), { VALUE: text });
      const labelConfig = LabelConfigRecord({ valuesLocale: typedIn });
      const there = { ...state, labelConfig, settings: SettingsRecord({ locale }) };
      return multipassVariableValueMap(there)['DATE:VALUE'];
    };
    // The locale stands on both sides so that a failure names the system it happened on.
    expect([locale, typed.map((text) => printed(text, 'en-GB'))]).toEqual([locale, days]);
    const { records } = await readRecords('a.xlsx', book, {}, [], locale);
    expect([
      locale,
      Array.from(records)
        .slice(1)
        .map(([text]) => printed(text!)),
    ]).toEqual([locale, days]);
  }
});
