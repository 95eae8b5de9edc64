/*
 * Types texts on a computer of one language into a design of another and checks what gets printed.
 * withTypedText notes the computer's locale beside each text, and multipassVariableValueMap must
 * then read dates and numbers by that note, not by the design's locale.
 */
import { beforeAll, expect, test } from 'vitest';
import { appStateWithCanvas } from '../model/designFile';
import { AppStateRecord, LabelConfigRecord, SettingsRecord, VariableRecord } from '../model/records';
import { loadDates } from './dates';
import { withTypedText } from './typedElsewhere';
import { multipassVariableValueMap } from './valueMap';

beforeAll(loadDates);

test.each([
  ['en-US', 'de-DE', 'DATE:BEST', '04/06/2027', '2027-04-06'],
  ['de-DE', 'en-US', 'DATE:BEST', '04/06/2027', '2027-06-04'],
  ['de-DE', 'en-US', 'DATE:BEST', '04.06.2027', '2027-06-04'],
  ['en-US', 'de-DE', 'CALC:SUM', '1.250', '1.25'],
  ['de-DE', 'en-US', 'CALC:SUM', '1.250', '1250'],
  ['en-US', 'de-DE', 'PRICE', '1.250', '1.250'],
])('Typed on a computer in %s into a design in %s: %s of %s', (locale, design, name, text, printed) => {
  const empty = AppStateRecord({
    labelConfig: LabelConfigRecord({ valuesLocale: design }),
    settings: SettingsRecord({ locale }),
  });
  // Multiplied by ONE, the sum prints the number that PRICE was read as: 1.250 is 1.25 when typed
  // in en-US and 1250 when typed in de-DE.
  const config = { calc_operation: 'CALC_MULTIPLY', calc_input_1: 'PRICE', calc_input_2: 'ONE' };
  const date = { name: 'BEST', kind: 'DATE', value: text, config: { format: 'YYYY-MM-DD' } };
  // The date and PRICE both get the text of the row, though only the named value is compared.
  const variables = [
    withTypedText(VariableRecord(date), empty),
    withTypedText(VariableRecord({ name: 'PRICE', value: text }), empty),
    VariableRecord({ name: 'ONE', value: '1' }),
    VariableRecord({ name: 'SUM', kind: 'CALC', config }),
  ];
  const state = appStateWithCanvas(empty, { ...empty.canvasRecord.present, variables });
  expect(multipassVariableValueMap(state)[name]).toBe(printed);
});
