import { isLoading } from '../../model/busy';
import {
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
  RENDER_COUNT_LOADING,
  UI_TAB_PRINT,
} from '../../model/constants';
import { LabelConfigRecord, type SettingsRecord } from '../../model/records';
import { decodePayload } from '../../model/sheets';
import type { AppThunk } from '../../model/store';
import {
  updateLabelConfig,
  updateLabelConfigVars,
  updateLabelPrinterConfigWithSheetLabelAsync,
} from '../label/label';
import { printerSetting } from '../label/labelChanges';
import { defaultChanges, withDefaultDpi } from '../label/newDesign';
import { printersTaken, printersTakenAfter } from '../printers/foundPrinters';
import { selectPrinterId } from '../printers/printers';
import { takeSettings } from '../window/settings';
import { incrementRendering, setShowDimensions } from '../window/ui';
import { updatedSavedWindowState } from '../window/windowMeta';

// How a window begins a design that no file holds yet. What stands in it is decided in `label/newDesign.ts`.

/** The first settings also are the defaults of a new design; one that is opened brings its own. */
export const takeDefaults =
  (settings: SettingsRecord): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(takeSettings(settings));
    if (settings.SHOW_DIMENSIONS) dispatch(setShowDimensions(true));
    await dispatch(beginLabel());
  };

const beginLabel = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { settings } = getState();
  const labelConfig = LabelConfigRecord();
  dispatch(updateLabelConfig(withDefaultDpi(labelConfig, settings)));
  await dispatch(updateLabelConfigVars(defaultChanges(labelConfig, settings), { byPrinter: true }));
};

/** Begins with a printer that was chosen: the only label printer may have fitted the label to itself by then. */
export const beginOnPrinter =
  (choosePrinter: () => Promise<void>): AppThunk<Promise<void>> =>
  (dispatch) =>
    printersTakenAfter(async () => {
      await dispatch(beginLabel());
      await choosePrinter();
    });

/** Shows it once the label has the size that its printer has. */
export const beginDesign = (): AppThunk<Promise<void>> => async (dispatch) => {
  await printersTaken();
  dispatch(endLoading());
};

/** Begins with the page layout that a link holds. */
export const beginWithPageLayout =
  (payload: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await printersTaken();
    await dispatch(beginLabel());
    dispatch(endLoading());
    const layout = decodePayload(payload);
    if (!layout) return;
    await dispatch(
      updateLabelConfigVars([
        printerSetting(MOCK_TARGET_PRINTER, null),
        printerSetting(MOCK_MODE, MOCK_MODE_SHEET),
      ]),
    );
    await dispatch(selectPrinterId(MockPrinterId));
    await dispatch(updateLabelPrinterConfigWithSheetLabelAsync(layout, { tabIndex: UI_TAB_PRINT }));
  };

/** The window will not load a design. What other work has added to the busy counter stays. */
const endLoading = (): AppThunk => (dispatch, getState) => {
  if (isLoading(getState())) dispatch(incrementRendering(-RENDER_COUNT_LOADING));
  void dispatch(updatedSavedWindowState());
};
