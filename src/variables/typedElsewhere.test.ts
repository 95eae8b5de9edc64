import { beforeAll, expect, test } from 'vitest';
import { appStateWithCanvas } from '../model/designFile';
import { AppStateRecord, LabelConfigRecord, SettingsRecord, VariableRecord } from '../model/records';
import { loadDates } from './dates';
import { refusalOf } from './refusals';
import { withTypedText } from './typedElsewhere';
import { multipassVariableValueMap } from './valueMap';

beforeAll(loadDates);

const UNCLEAR_DAY = '"04/06/2027" can be two days. Please write the year first, or the month as a word.';
const UNCLEAR_SUM = 'PRICE: "1.250" is not clear. Please write 1250 or 1.2500.';

test.each([
  ['en-US', 'de-DE', 'DATE:BEST', '04/06/2027', UNCLEAR_DAY],
  ['de-DE', 'en-US', 'DATE:BEST', '04/06/2027', UNCLEAR_DAY],
  ['de-DE', 'en-US', 'DATE:BEST', '04.06.2027', null],
  ['en-US', 'de-DE', 'DATE:BEST', '04/13/2027', null],
  ['pl-PL', 'de-DE', 'DATE:BEST', '04/06/2027', null],
  ['en-US', 'en-US', 'DATE:BEST', '04/06/2027', null],
  ['en-US', 'de-DE', 'CALC:SUM', '1.250', UNCLEAR_SUM],
  ['en-US', 'de-DE', 'CALC:SUM', '1.5', null],
  ['en-US', 'de-DE', 'PRICE', '1.250', null],
])('Typed on a computer in %s into a design in %s: %s of %s', (locale, design, name, text, refusal) => {
  const empty = AppStateRecord({
    labelConfig: LabelConfigRecord({ valuesLocale: design }),
    settings: SettingsRecord({ locale }),
  });
  const config = { calc_operation: 'CALC_MULTIPLY', calc_input_1: 'PRICE', calc_input_2: 'ONE' };
  const variables = [
    withTypedText(VariableRecord({ name: 'BEST', kind: 'DATE', value: text }), empty),
    withTypedText(VariableRecord({ name: 'PRICE', value: text }), empty),
    VariableRecord({ name: 'ONE', value: '1' }),
    VariableRecord({ name: 'SUM', kind: 'CALC', config }),
  ];
  const state = appStateWithCanvas(empty, { ...empty.canvasRecord.present, variables });
  expect(refusalOf(name, state, multipassVariableValueMap(state))).toBe(refusal);
});
