import { SUPPORT_EMAIL } from '../../lib/identity';
import { isEqual, type Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import {
  MOCK_TARGET_PRINTER,
  MOCK_TARGET_PRINTER_SETTINGS,
  MockPrinterId,
  PRINT_PAPERS_LIST,
  PRINT_SETTINGS_WIN,
  SHEET_SIZE_HEIGHT,
} from '../../model/constants';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from '../../model/records';
import { DefaultLoadingSheetLabel } from '../../model/sheets';
import { type AppThunk, PRINTER_ENUMERATE_SUCCESS, PRINTER_SELECT } from '../../model/store';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { updateLabelConfig, updateLabelConfigVars } from '../label/label';
import { type LabelChange, printerSetting } from '../label/labelChanges';
import { fitToPrinter, isPreviewPrinter } from '../label/printerLabel';
import { changesForSheet } from '../label/sheetLabel';
import { resolveDynamicSizes } from '../objects/dynamicSizes';
import { withoutCounting } from '../record/baseline';
import { refreshCanvas } from '../record/canvasRecord';
import { showErrorBox } from '../window/windowDialogs';
import { awaitNoPrinter, awaitPrinter, takeAwaitedPrinter } from './awaitedPrinter';
import { asGuest, follow, isFollowed } from './followedPrinter';
import { onlyPrinter, printerToSelect } from './printerChoice';

/** Takes over a new printer list and keeps the selected printer valid. */
export const enumerateSuccess =
  (results: readonly PrinterRecord[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    if (isEqual(state.printers, results)) return;
    dispatch(PRINTER_ENUMERATE_SUCCESS({ results }));
    const id = takeAwaitedPrinter(results) ?? printerToSelect(state, results);
    const { selectedPrinter } = state;
    if (id === null) {
      // What it can do and does by default is nothing that the label follows.
      const printer = results.find((listed) => listed.id === selectedPrinter!.id)!;
      dispatch(PRINTER_SELECT(isFollowed(selectedPrinter!) ? printer : asGuest(printer)));
      return;
    }
    const isGuest = id === selectedPrinter?.id && !isFollowed(selectedPrinter);
    // The only label printer takes the place of the one that is gone.
    if (id !== selectedPrinter?.id && id !== MockPrinterId) awaitNoPrinter();
    await dispatch(selectPrinterId(id, false));
    const isListed = results.some((listed) => listed.id === selectedPrinter?.id);
    if (selectedPrinter && isFollowed(selectedPrinter) && !isListed) {
      awaitPrinter(selectedPrinter);
      // Nobody has chosen the printer that the design printed on before that one.
      const noTarget = printerSetting(MOCK_TARGET_PRINTER, null);
      await dispatch(updateLabelConfigVars([noTarget], { byPrinter: true }));
    }
    if (!isGuest) await dispatch(updateUsingPrinter(getState().selectedPrinter, false));
  };

/**
 * Selects a printer. The label adapts to it, unless that is chosen for a single print. Rejects when the window doesn't
 * know the printer.
 */
export const selectPrinterId =
  (id: string | null | undefined, adaptLabel = true, showError = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { printers, selectedPrinter: previous } = getState();
    const wanted = id || MockPrinterId;
    const printer = printers.find((listed) => listed.id === wanted);
    if (!printer) {
      console.warn(`selectPrinterId no printer ${wanted}`);
      if (showError) await reportMissing(wanted);
      throw new Error(`Printer ${wanted} not found`);
    }
    // One for a single print doesn't take the place of the design's own.
    if (adaptLabel) awaitNoPrinter();
    const isNew = previous?.id !== printer.id || !isFollowed(previous);
    dispatch(PRINTER_SELECT(!adaptLabel && isNew ? asGuest(printer) : printer));
    if (adaptLabel) await dispatch(updateUsingPrinter(printer));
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

export const selectFirstPrinterWithPrefix =
  (prefix: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const printer = prefix && getState().printers.find(({ id }) => id.startsWith(prefix));
    if (printer) await dispatch(selectPrinterId(printer.id));
  };

/** For a new design, which begins on the preview: the only label printer takes its place, as if plugged in now. */
export const selectOnlyPrinter = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { labelConfig, selectedPrinter, printers, settings } = getState();
  const id =
    selectedPrinter && !settings.defaultPrinter && onlyPrinter(labelConfig, selectedPrinter, printers);
  if (id) await dispatch(selectPrinterId(id));
};

/** Adapts the label to a printer: resolution, media, margins, colours and output. */
export const updateUsingPrinter =
  (printer: PrinterRecord | null, isChosen = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!printer) return;
    follow(printer);
    const { definesSize } = fitToPrinter(getState(), printer, isChosen);
    if (definesSize) await dispatch(resolveDynamicSizes());
    const changes = (state: AppStateRecord) => [
      ...fitToPrinter(state, printer, isChosen).changes,
      ...(isPreviewPrinter(printer.id) ? firstPage(state) : []),
    ];
    await dispatch(updateLabelConfigVars(changes, { byPrinter: true }));
    LabelSizeShapeHandler.getInstance().resizeLabel(getState().labelConfig);
    if (!definesSize) await dispatch(resolveDynamicSizes());

    const target = isPreviewPrinter(printer.id) && getState().labelConfig.printerConfig[MOCK_TARGET_PRINTER];
    if (target)
      dispatch(refreshPrinterPaperSizes(target)).catch((error) =>
        console.error(`refreshPrinterPaperSizes error: ${error}`),
      );
  };

/**
 * The page for a design that nobody has given one, nor another size than the one it began with. Only a new design
 * also takes the turn and corners of the page's labels.
 */
const firstPage = ({ labelConfig, saved }: AppStateRecord): readonly LabelChange[] => {
  const isFresh =
    !labelConfig.metric &&
    !labelConfig.printerConfig[SHEET_SIZE_HEIGHT] &&
    labelConfig.heightMeasure === '1' &&
    labelConfig.widthMeasure === '2.625';
  if (!isFresh) return [];
  const changes = changesForSheet(DefaultLoadingSheetLabel, false);
  return saved === null ? changes : changes.filter(({ name }) => name === 'printerConfig');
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
    await dispatch(refreshCanvas());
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
