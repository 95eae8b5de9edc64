import { loadImportedVariableRow } from '../../actions/data/dataImport';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import type { AppThunk } from '../../model/store';
import { matchingOptions, meantOption, type SelectOption, wholeMatches } from '../../widgets/selectOptions';
import { rowOptions } from './rowOptions';

let loading: number | null = null;

/** Shows a data row on the label. A print that follows at once, as after a barcode scan, waits for it. */
export const chooseRow =
  (index: number): AppThunk =>
  (dispatch) => {
    loading = index;
    search = null;
    const load = dispatch(loadImportedVariableRow(index)).finally(() => {
      if (loading === index) loading = null;
    });
    void registerPendingOperation(load);
  };

let search: string | null = null;

/** Keeps in mind what is typed into the search of rows and has chosen none yet; null once that is given up. */
export const noteSearch = (text: string | null): void => {
  search = text;
};

/**
 * Whoever prints with a row typed, but not chosen, means that one. Fails where it isn't clear which it is.
 * `isListOpen`: the list of rows still shows one that the next Enter takes.
 */
export const chooseSearched =
  (isListOpen: boolean): AppThunk =>
  (dispatch, getState) => {
    const text = search?.trim();
    search = null;
    if (!text) return;
    const { dataImport } = getState();
    const found = matchingOptions(rowOptions(dataImport), text, dataImport);
    const meant = meantOption(found, text);
    if (!meant) throw new Error(`Nothing was printed. ${whyUnclear(found, text, isListOpen)}`);
    dispatch(chooseRow(Number(meant.value)));
  };

/** Why a text chooses no row, and what does. */
const whyUnclear = (found: readonly SelectOption[], text: string, isListOpen: boolean): string => {
  if (found.length === 0) return `No row has "${text}".`;
  const choice = 'with the arrow keys or by a click.';
  if (found.length === 1)
    return `"${text}" is a part of a longer number. ${isListOpen ? 'Press Enter again for the row that has it.' : `Please choose its row ${choice}`}`;
  const { length } = wholeMatches(found, text);
  const next = isListOpen
    ? `Press Enter again for the highlighted one, or choose another ${choice}`
    : `Please choose one ${choice}`;
  return `${length || found.length} rows have "${text}". ${next}`;
};

/** The row that was chosen, while it is not on the label yet. */
export const rowOnItsWay = (): number | null => loading;
