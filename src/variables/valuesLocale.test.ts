/*
 * Checks which locale a design keeps when it is saved, and which one its values are read in. The
 * open design always holds the same date and note, while the saved one varies, so that
 * localeToKeep sees a change or none.
 */
import { expect, test } from 'vitest';
import {
  AppSavedRecord,
  AppStateRecord,
  CanvasRecord,
  LabelConfigRecord,
  SettingsRecord,
  VariableRecord,
} from '../model/records';
import { localeToKeep, valuesLocale } from './valuesLocale';

/**
 * A date always counts as a value that depends on the locale, a note only with a number such as
 * 1.250 in it.
 */
const canvas = (value: string, note = 'Keep dry') =>
  CanvasRecord({
    variables: [
      VariableRecord({ name: 'EXP', kind: 'DATE', value }),
      VariableRecord({ name: 'NOTE', value: note }),
    ],
  });
const onComputer = (locale: string, labelLocale: string | undefined, saved: AppSavedRecord | null) => {
  const present = canvas('05/03/2027');
  return AppStateRecord({
    canvasRecord: { past: [], present, future: [], marker: present },
    labelConfig: LabelConfigRecord({ valuesLocale: labelLocale }),
    settings: SettingsRecord({ locale }),
    saved,
  });
};
const file = (value: string, path = '/a.tqc', note?: string) =>
  AppSavedRecord({ path, canvasRecord: canvas(value, note) });

// A locale that the design names stays, even after its date has changed. Without one, the
// computer's is kept only if a date or an ambiguous number differs from the file: "250 g" can't be
// misread and changes nothing, "1.250" can.
test.each([
  ['a new design', 'en-GB', undefined, null, 'en-GB'],
  ['a new design from a template', 'en-GB', undefined, file('05/03/2027', ''), 'en-GB'],
  ['a design of a colleague', 'en-US', 'en-GB', file('1/1/2027'), 'en-GB'],
  ['an older design', 'en-US', undefined, file('05/03/2027'), undefined],
  ['an older design with another note', 'en-US', undefined, file('05/03/2027', '/a.tqc', '250 g'), undefined],
  ['an older design with another number', 'en-US', undefined, file('05/03/2027', '/a.tqc', '1.250'), 'en-US'],
  ['an older design with another date', 'en-US', undefined, file('1/1/2027'), 'en-US'],
])('%s that is saved on a computer in %s', (_, computer, said, saved, kept) => {
  expect(localeToKeep(onComputer(computer, said, saved))).toBe(kept);
});

test('The design decides before the computer', () => {
  expect(valuesLocale(onComputer('en-US', 'en-GB', null))).toBe('en-GB');
  expect(valuesLocale(onComputer('en-US', undefined, null))).toBe('en-US');
});
