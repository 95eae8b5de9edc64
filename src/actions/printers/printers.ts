import { SUPPORT_EMAIL } from '../../lib/identity';
import { isEqual, type Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import {
  MOCK_TARGET_PRINTER,
  MOCK_TARGET_PRINTER_SETTINGS,
  MockPrinterId,
  PRINT_PAPERS_LIST,
  PRINT_SETTINGS_WIN,
} from '../../model/constants';
import { printerOfDesign } from '../../model/designPrinter';
import { isPreviewPrinter, offersFullColor } from '../../model/labelForPrinter';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from '../../model/records';
import {
  type AppThunk,
  DESIGN_PRINTER_UPDATE,
  PRINTER_ENUMERATE_SUCCESS,
  PRINTER_SELECT,
} from '../../model/store';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { updateLabelConfig, updateLabelConfigVars } from '../label/label';
import { firstColors, firstPage } from '../label/newDesign';
import { fitToPrinter } from '../label/printerLabel';
import { resolveDynamicSizes } from '../objects/dynamicSizes';
import { withoutCounting } from '../record/baseline';
import { updateCanvasRecord } from '../record/canvasRecord';
import { showErrorBox } from '../window/windowDialogs';
import { updatedSavedWindowState } from '../window/windowMeta';
import { keepDesignPrinter } from './designPrinter';

/** Takes over a new printer list. */
export const enumerateSuccess =
  (results: readonly PrinterRecord[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState();
    if (isEqual(before.printers, results)) return;
    if (!isUntouched(before)) dispatch(keepDesignPrinter());
    const { designPrinter, selectedPrinter } = getState();
    dispatch(PRINTER_ENUMERATE_SUCCESS({ results }));
    // One that was found for a design without its own stays, whichever others come.
    const isFound = !designPrinter?.id && selectedPrinter && !isPreviewPrinter(selectedPrinter.id);
    await dispatch(showDesignPrinter(isFound ? results.find(({ id }) => id === selectedPrinter.id) : null));
  };

/**
 * Selects the design's printer, or the preview while that isn't there. Whatever is plugged in, a label stays as it was
 * left: only a new one that nobody has touched is fitted to the printer.
 */
const showDesignPrinter =
  (found: PrinterRecord | null = null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const { designPrinter, selectedPrinter: before, printers } = state;
    const printer = found ?? printerOfDesign(state) ?? printers.find(({ id }) => id === MockPrinterId);
    if (!printer) return reportMissing(MockPrinterId);
    // Files of earlier versions don't say what people call it.
    if (printer.id === designPrinter?.id && !designPrinter.name)
      dispatch(DESIGN_PRINTER_UPDATE({ printer: { ...designPrinter, name: printer.name } }));
    if (!isEqual(printer, before)) await dispatch(showOnPrinter(printer));
    // What it can do and does by default is nothing that the label follows.
    const isNews = !before || !isEqual(withoutCapabilities(printer), withoutCapabilities(before));
    // Who has a default printer is given that one next, and no label in the size and resolution of another.
    if (isNews && !state.settings.defaultPrinter) await dispatch(fitToShownPrinter());
  };

/** For a new design that nobody has touched. */
export const fitToShownPrinter = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const state = getState();
  if (isUntouched(state)) await dispatch(updateUsingPrinter(state.selectedPrinter, false));
};

/** The window prints on it from now on, and shows its pictures in the colours that come out there. */
const showOnPrinter =
  (printer: PrinterRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState().selectedPrinter;
    dispatch(PRINTER_SELECT(printer));
    if (before && offersFullColor(before) !== offersFullColor(printer))
      await dispatch(updateLabelConfigVars([], { byPrinter: true }));
  };

const withoutCapabilities = (printer: PrinterRecord): PrinterRecord => ({ ...printer, defaultConfig: {} });

/** A new design, as the program has set it up. */
const isUntouched = ({ designPrinter, saved, canvasRecord }: AppStateRecord): boolean =>
  designPrinter === null &&
  saved === null &&
  canvasRecord.present.objects.length === 0 &&
  canvasRecord.past.length === 0;

/**
 * Makes a printer the design's own, as its user wishes. The label adapts to it. Rejects when the window doesn't know the
 * printer.
 */
export const selectPrinterId =
  (id: string | null | undefined, adaptLabel = true, showError = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const wanted = id || MockPrinterId;
    const printer = getState().printers.find((listed) => listed.id === wanted);
    if (!printer) {
      console.warn(`selectPrinterId no printer ${wanted}`);
      if (showError) await reportMissing(wanted);
      throw new Error(`Printer ${wanted} not found`);
    }
    dispatch(DESIGN_PRINTER_UPDATE({ printer }));
    await dispatch(showOnPrinter(printer));
    if (adaptLabel) await dispatch(updateUsingPrinter(printer));
    await dispatch(updatedSavedWindowState());
  };

const reportMissing = async (id: string): Promise<void> => {
  if (id !== MockPrinterId) {
    request('printerNotFound', id).catch((error) => console.error('selectPrinterId report:', error));
    return;
  }
  await showErrorBox(
    'Tavrel - Printer List',
    `Some printers could not be loaded. Reset USB connections and restart Tavrel. Email main.log to ${SUPPORT_EMAIL} for further assistance.`,
  );
  await request('showLogs');
};

/** Adapts the label to a printer: resolution, media, margins, colours and output. */
export const updateUsingPrinter =
  (printer: PrinterRecord | null, isChosen = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!printer) return;
    const { definesSize } = fitToPrinter(getState(), printer, isChosen);
    if (definesSize) await dispatch(resolveDynamicSizes());
    // Another one may have been chosen before it is this one's turn.
    const changes = (state: AppStateRecord) =>
      state.selectedPrinter?.id === printer.id
        ? [
            ...fitToPrinter(state, printer, isChosen).changes,
            ...(isPreviewPrinter(printer.id) ? firstPage(state) : []),
          ]
        : [];
    await dispatch(updateLabelConfigVars(changes, { byPrinter: true, isOfChosenPrinter: isChosen }));
    LabelSizeShapeHandler.getInstance().resizeLabel(getState().labelConfig);
    if (!definesSize) await dispatch(resolveDynamicSizes());

    dispatch(readPapers());
  };

/** A design that is opened stays as it is. It only gets what its file leaves open: colours and a first page. */
export const openOnPrinter = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await dispatch(showDesignPrinter());
  const { designPrinter } = getState();
  if (designPrinter?.id && printerOfDesign(getState()) === null) await reportMissing(designPrinter.id);
  await dispatch(completeLabel());
};

/** Gives the label what its file leaves open. */
export const completeLabel = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const isPreview = isPreviewPrinter(getState().selectedPrinter?.id ?? '');
  const changes = (state: AppStateRecord) => [...firstColors(state), ...(isPreview ? firstPage(state) : [])];
  await dispatch(updateLabelConfigVars(changes, { byPrinter: true }));
  dispatch(readPapers());
};

/** Those of the printer behind the preview printer. */
const readPapers = (): AppThunk => (dispatch, getState) => {
  const { selectedPrinter, labelConfig } = getState();
  const target =
    isPreviewPrinter(selectedPrinter?.id ?? '') && labelConfig.printerConfig[MOCK_TARGET_PRINTER];
  if (target)
    dispatch(refreshPrinterPaperSizes(target)).catch((error) =>
      console.error(`refreshPrinterPaperSizes error: ${error}`),
    );
};

/** Lets the user change a system printer's driver settings, and keeps them with the design. */
export const editSystemPrinterOptions =
  (name: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    let settings: unknown;
    try {
      settings = await request('printerGenerateSystemOptions', name);
    } catch (error) {
      console.error('editSystemPrinterOptions error:', error);
      return;
    }
    if (typeof settings !== 'string' && settings !== null && settings !== undefined)
      console.warn(
        `editSystemPrinterOptions received invalid settings type: ${typeof settings}, storing as null`,
      );
    await dispatch(storeDriverSettings(typeof settings === 'string' && settings ? settings : null));
  };

export const clearSystemPrinterOptions = () => storeDriverSettings(null);

const storeDriverSettings =
  (settings: string | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(
      updateLabelConfig(withTargetSettings(getState().labelConfig, { [PRINT_SETTINGS_WIN]: settings })),
    );
    await dispatch(updateCanvasRecord(getState().canvasRecord.present));
  };

/** Reads the papers of a system printer into the design. What it offers is no work of the user's. */
export const refreshPrinterPaperSizes =
  (name: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const papers = await request('printerListPapers', name);
    dispatch(withoutCounting(storePapers(name, papers)));
  };

const storePapers =
  (name: string, papers: readonly Values[]): AppThunk =>
  (dispatch, getState) => {
    const { labelConfig } = getState();
    const known = labelConfig.printerConfig[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_PAPERS_LIST];
    const lists = { ...known, [name]: papers };
    dispatch(updateLabelConfig(withTargetSettings(labelConfig, { [PRINT_PAPERS_LIST]: lists })));
  };

const withTargetSettings = (labelConfig: LabelConfigRecord, settings: Values): LabelConfigRecord => {
  const { printerConfig } = labelConfig;
  const target = { ...printerConfig[MOCK_TARGET_PRINTER_SETTINGS], ...settings };
  return { ...labelConfig, printerConfig: { ...printerConfig, [MOCK_TARGET_PRINTER_SETTINGS]: target } };
};
