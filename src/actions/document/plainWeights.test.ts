/*
 * Puts a design that names no language for its values through loading, then resolves its weight in
 * a German state, before and after the text changes.
 */
import { expect, test } from 'vitest';
import {
  AppSavedRecord,
  AppStateRecord,
  CanvasRecord,
  LabelConfigRecord,
  VariableRecord,
} from '../../model/records';
import { resolveVariableValue } from '../../variables/variableValue';
import { transmogrifySavedRecord } from './loadedDesign';

test('A weight that was typed before designs had a language stays what it was, until another is typed', () => {
  const config = { fromUnit: 'kg', toUnit: 'kg', precision: 3 };
  const weight = VariableRecord({ name: 'NET', kind: 'WEIGHT', value: '1.234 kg', config });
  const saved = AppSavedRecord({ canvasRecord: CanvasRecord({ variables: [weight] }) });
  const { canvasRecord } = transmogrifySavedRecord(saved);
  const state = AppStateRecord({ labelConfig: LabelConfigRecord({ valuesLocale: 'de' }) });
  const [loaded] = canvasRecord.variables;
  expect(resolveVariableValue(loaded!, state)).toBe('1.234');
  // The new text differs from the one kept at loading, so it is read in German: the dot groups
  // thousands, and 1.235 becomes 1235.
  expect(resolveVariableValue({ ...loaded!, value: '1.235 kg' }, state)).toBe('1235');
});
