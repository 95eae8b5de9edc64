/*
 * Computes what a saved design would print and returns it as a text table, with a column for each
 * variable and a line for each chosen row. The design is wrapped into an application state, the
 * libraries and scripts are loaded, and then each row is resolved on its own copy of that state.
 */
import { existsSync } from 'node:fs';
import { hostname } from 'node:os';
import { resolveVariableStateForRow } from '../src/actions/variables/variableValues';
import { appStateWithCanvas } from '../src/model/designFile';
import { type AppSavedRecord, AppStateRecord } from '../src/model/records';
import { variableRecordToCompoundName } from '../src/model/references';
import { prepareVariables } from '../src/variables/libraries';
import { parseRowStringIntoRows } from '../src/variables/rowText';
import { setScriptHost } from '../src/variables/scriptHost';
import { loadScripts } from '../src/variables/scripts';
import { multipassVariableValueMap } from '../src/variables/valueMap';
import { valuesLocale } from '../src/variables/valuesLocale';
import { table } from './designCommand';

const MAX_WIDTH = 32;

/** What each variable prints on the labels of these rows ("1-3", "CITY=Rome"), a line for each label. */
export const describeValues = async (design: AppSavedRecord, rows: string): Promise<string> => {
  const { canvasRecord, dataImport, labelConfig } = design;
  const history = { past: [], present: canvasRecord, future: [], marker: canvasRecord };
  const state = AppStateRecord({ saved: design, canvasRecord: history, dataImport, labelConfig });
  setScriptHost({ existsSync, computerName: hostname() });
  // The values below are computed without awaiting, so everything they may need has to be loaded
  // by now.
  await Promise.all([prepareVariables(state), loadScripts()]);

  const names = canvasRecord.variablesCached.map(variableRecordToCompoundName);
  // Without a row list there is still one line, under index -1, and its Row cell stays empty.
  const labels = parseRowStringIntoRows(rows, dataImport, valuesLocale(state)) ?? [-1];
  const lines = labels.map((row) => {
    const forRow = { ...state, dataImport: { ...dataImport, selectedRow: row } };
    const values = multipassVariableValueMap(
      appStateWithCanvas(forRow, resolveVariableStateForRow(forRow, row)),
    );
    // Rows count from 0 inside and from 1 in the table.
    return [row < 0 ? '' : String(row + 1), ...names.map((name) => oneLine(values[name] ?? ''))];
  });
  return table([['Row', ...names], ...lines]).join('\n');
};

/**
 * Keeps a value on one table line. Line breaks turn into a visible \n before the length is
 * measured; a 40 character value keeps its first 31 and gets an ellipsis, 32 in all.
 */
const oneLine = (value: string): string => {
  const line = value.replaceAll('\n', '\\n');
  return line.length > MAX_WIDTH ? `${line.slice(0, MAX_WIDTH - 1)}…` : line;
};
