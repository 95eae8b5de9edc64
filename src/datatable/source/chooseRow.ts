import { loadImportedVariableRow } from '../../actions/data/dataImport';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import type { ImportRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { LabelsMissing } from '../../printjobs/PrintQueueActions';
import { matchingOptions, wholeMatches } from '../../widgets/selectOptions';
import { rowOptions } from './rowOptions';

let loading: number | null = null;

/** Shows a data row on the label. A print that follows at once, as after a barcode scan, waits for it. */
export const chooseRow =
  (index: number): AppThunk =>
  (dispatch, getState) => {
    loading = index;
    search = null;
    codeColumn = columnOf(lastTyped, getState().dataImport, index) ?? codeColumn;
    lastTyped = null;
    const load = dispatch(loadImportedVariableRow(index)).finally(() => {
      if (loading === index) loading = null;
    });
    void registerPendingOperation(load);
  };

let search: string | null = null;

/** Keeps in mind what is typed into the search of rows and has chosen none yet. */
export const noteSearch = (text: string | null): void => {
  search = text;
  lastTyped = text ?? lastTyped;
};

let lastTyped: string | null = null;
/** Holds what is scanned to find a row. */
let codeColumn: string | null = null;

const columnOf = (text: string | null, { header, data }: ImportRecord, row: number): string | undefined =>
  header.find((name) => text !== null && data[row]?.[name]?.trim() === text.trim());

/** The column to which a text belongs that was scanned into the field of another one: the cursor still stood there. */
export const columnOfStrayCode = (text: string, field: string, { data }: ImportRecord): string | null => {
  const column = codeColumn;
  if (column === null || column === field) return null;
  return data.some((row) => row[column]?.trim() === text.trim()) ? column : null;
};

/** Whoever prints with a row typed, but not chosen, means that one. Fails where it isn't clear which it is. */
export const chooseSearched = (): AppThunk => (dispatch, getState) => {
  const text = search?.trim();
  search = null;
  if (!text) return;
  const { dataImport } = getState();
  const found = wholeMatches(matchingOptions(rowOptions(dataImport), text, dataImport), text);
  if (found.length !== 1) throw unclearSearch(text, dataImport);
  dispatch(chooseRow(Number(found[0]!.value)));
};

/** Why a text chooses no row. */
const unclearSearch = (text: string, dataImport: ImportRecord): Error => {
  const found = matchingOptions(rowOptions(dataImport), text, dataImport);
  const { length } = wholeMatches(found, text);
  if (found.length === 0) return new LabelsMissing(`No row has "${text}".`);
  const reason =
    length > 1
      ? `${length} rows have "${text}". Please choose one with the arrow keys or by a click.`
      : `No row has just "${text}". Please choose one that contains it with the arrow keys or by a click.`;
  return new Error(`Nothing was printed. ${reason}`);
};

/** The row that was chosen, while it is not on the label yet. */
export const rowOnItsWay = (): number | null => loading;
