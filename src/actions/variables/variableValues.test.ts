/*
 * Checks which column of a data row fills a variable when titles and label differ in kind. The
 * exact compound title wins over the bare name, and a title with another kind comes last.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, CanvasRecord, ImportRecord, VariableRecord } from '../../model/records';
import { resolveVariableStateForRow } from './variableValues';

test.each<[string, Record<string, string>, Partial<VariableRecord>, string]>([
  ['of its kind', { 'DATE:DUE': 'today', DUE: 'x' }, { kind: 'DATE' }, 'today'],
  ['without a kind', { DUE: 'today' }, { kind: 'DATE' }, 'today'],
  ['of the kind that it had before', { 'DATE:DUE': 'today' }, { kind: 'FORMAT' }, 'today'],
  ['that the label names without its kind', { 'DATE:DUE': 'today' }, {}, 'today'],
  ['of another variable', { 'DATE:OVERDUE': 'today' }, {}, ''],
])('a variable takes its value from the column %s', (_, row, fields, expected) => {
  // Being data-backed matters here: only then is another kind's column tried, and a missing one
  // gives an empty value instead of keeping "before". OVERDUE doesn't match, since the title must
  // end in ":DUE".
  const present = CanvasRecord({
    variables: [VariableRecord({ name: 'DUE', value: 'before', dataBacked: true, ...fields })],
  });
  const state = AppStateRecord({
    canvasRecord: { past: [], present, future: [], marker: present },
    dataImport: ImportRecord({ header: Object.keys(row), data: [row] }),
  });
  expect(resolveVariableStateForRow(state, 0).variables[0]!.value).toBe(expected);
});
