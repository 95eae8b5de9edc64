import {
  updateLabelConfig,
  updateLabelConfigVars,
  updateLabelPrinterConfigWithSheetLabelAsync,
} from '../../actions/label/label';
import { printerSetting } from '../../actions/label/labelChanges';
import type { SheetDefinition } from '../../actions/label/sheetLabel';
import { selectPrinterId } from '../../actions/printers/printers';
import { withoutCounting } from '../../actions/record/baseline';
import type { Values } from '../../lib/values';
import { MOCK_MODE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import { defaultPrinterId } from '../../model/defaultPrinter';
import { TARGET_ADDRESS } from '../../model/printerGroups';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';

export interface PrinterOptions {
  /** An id, a nickname, "default", or the preview printer's address form with the id of a printer behind it. */
  readonly printer?: string;
  /** The preview printer's output mode. */
  readonly printerConfig?: Values;
  readonly sheetPayload?: SheetDefinition;
}

/** What a command's printer stands for. */
const getPrinterOptions = (printer: string): PrinterOptions => {
  if (printer === '') return {};
  if (/^preview$/i.test(printer)) return { printer: TARGET_ADDRESS };
  if (/^system-/i.test(printer)) return { printer: TARGET_ADDRESS + printer.slice('system-'.length) };
  return { printer };
};

/** Selects the printer that the options mean; rejects when the window has none of that name. */
export const selectPrinterCallback =
  ({ printer, printerConfig = {}, sheetPayload }: PrinterOptions): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!printer) return;
    const { id, target } = printerNamed(printer, getState());
    const mode = printerConfig[MOCK_MODE] || null;
    const setMode = () => dispatch(updateLabelConfigVars([printerSetting(MOCK_MODE, mode)]));

    if (target !== undefined) dispatch(setTargetPrinter(target));
    else if (mode) await setMode();
    await dispatch(selectPrinterId(id, true, false));
    if (mode !== MOCK_MODE_SHEET) {
      if (mode) await setMode();
    } else if (sheetPayload)
      await dispatch(updateLabelPrinterConfigWithSheetLabelAsync(sheetPayload, { mockMode: mode }));
  };

/** Where a command prints: the window's own choice stays as it is. */
export interface CommandPrinter {
  readonly printer: PrinterRecord;
  /** The printer behind the preview printer. */
  readonly target: string | null;
}

/** The printer that a command names, or for an empty name the one that the window has selected. */
export const printerOfCommand = (name: string, state: AppStateRecord): CommandPrinter => {
  const { labelConfig, printers, selectedPrinter } = state;
  const shownTarget: string | null = labelConfig.printerConfig[MOCK_TARGET_PRINTER] || null;
  const wanted = getPrinterOptions(name).printer ?? selectedPrinter?.id ?? MockPrinterId;
  const { id, target = shownTarget } = printerNamed(wanted, state);
  const printer = printers.find((listed) => listed.id === id);
  if (!printer) throw new Error(`Printer ${id} not found`);
  return { printer, target };
};

/** Where a command prints is no work of the user's that closing the window could lose. */
const setTargetPrinter =
  (target: string | null): AppThunk =>
  (dispatch, getState) => {
    const { labelConfig } = getState();
    const { printerConfig } = labelConfig;
    if ((printerConfig[MOCK_TARGET_PRINTER] || null) === target) return;
    const config = { ...labelConfig, printerConfig: { ...printerConfig, [MOCK_TARGET_PRINTER]: target } };
    dispatch(withoutCounting((change) => change(updateLabelConfig(config))));
  };

/** The printer's id; that of the preview printer comes with the one behind it, null for none, where the name says so. */
const printerNamed = (
  name: string,
  state: AppStateRecord,
): { readonly id: string; readonly target?: string | null } => {
  const id = idOrAddress(name, state);
  if (!id.startsWith(TARGET_ADDRESS)) return { id };
  return { id: MockPrinterId, target: id.slice(TARGET_ADDRESS.length) || null };
};

const idOrAddress = (name: string, { printers, settings }: AppStateRecord): string => {
  if (name.toLowerCase() === 'default') return defaultPrinterId(settings.defaultPrinter) ?? name;
  const called = printers.find(({ nickname }) => nickname === name);
  if (called) return called.id;
  const behindPreview: readonly PrinterRecord[] = printers[0]?.defaultConfig[MOCK_TARGET_PRINTER] ?? [];
  const target = behindPreview.find(({ nickname }) => nickname === name);
  return target ? TARGET_ADDRESS + target.id : name;
};
