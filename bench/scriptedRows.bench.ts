/*
 * Builds an application state in memory, without a window, and computes the variable values for
 * one data row after another. Every result is checked, so a script that fails or reads the wrong
 * row ends the benchmark instead of giving a good time.
 */
import { resolveVariableStateForRow } from '../src/actions/variables/variableValues';
import { appStateWithCanvas } from '../src/model/designFile';
import { AppStateRecord, CanvasRecord, ImportRecord, VariableRecord } from '../src/model/records';
import { prepareVariables } from '../src/variables/libraries';
import { multipassVariableValueMap } from '../src/variables/valueMap';
import { figure } from './figures';

// The values of 10,000 labels, each with one script that reads a variable and its own row of the data.
const header = Array.from({ length: 10 }, (_, column) => `COLUMN_${column}`);
const data = Array.from({ length: 10_000 }, (_, row) =>
  Object.fromEntries(header.map((name) => [name, `${name} of row ${row}`])),
);
const js = 'context.result = context.variables.COLUMN_1.toUpperCase() + context.data[context.row].COLUMN_2';
const present = CanvasRecord({
  variables: [
    ...header.map((name) => VariableRecord({ name, dataBacked: true })),
    VariableRecord({ name: 'S', kind: 'SCRIPT', config: { js } }),
  ],
});
const state = AppStateRecord({
  canvasRecord: { past: [], present, future: [], marker: present },
  dataImport: ImportRecord({ header, data }),
});

const printAllRows = async () => {
  const start = performance.now();
  for (const row of data.keys()) {
    // The copies are shallow: the rows are shared and just the selected row differs.
    const forRow = { ...state, dataImport: { ...state.dataImport, selectedRow: row } };
    const values = multipassVariableValueMap(
      appStateWithCanvas(forRow, resolveVariableStateForRow(forRow, row)),
    );
    // Row 3 must give "COLUMN_1 OF ROW 3COLUMN_2 of row 3": capitals from the variable, the rest
    // from the data.
    const expected = `COLUMN_1 OF ROW ${row}COLUMN_2 of row ${row}`;
    if (values['SCRIPT:S'] !== expected) throw new Error(`Row ${row} printed ${values['SCRIPT:S']}`);
  }
  return (performance.now() - start) / 1000;
};

// Preparation is awaited first and stays outside the measured time.
await prepareVariables(state);
await figure('Values of 10,000 rows with a script each', 's', printAllRows, 1);
