import { updateLabelConfigVars, updateLabelPrinterConfigWithSheetLabelAsync } from '../../actions/label';
import { altersValue, printerSetting } from '../../actions/labelChanges';
import { selectPrinterId } from '../../actions/printers';
import type { SheetDefinition } from '../../actions/sheetLabel';
import type { Values } from '../../lib/values';
import { MOCK_MODE, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';

/** Before the id of a printer behind the preview printer; alone it means the preview itself. */
const AddressForm = `___${MockPrinterId}___`;

export interface PrinterOptions {
  /** An id, a nickname, "default", or the preview printer's address form with the id of a printer behind it. */
  readonly printer?: string;
  /** The preview printer's output mode and the printer behind it. */
  readonly printerConfig?: Values;
  /** False leaves the label as it is, whatever the printer's media. */
  readonly updateLabelConfig?: boolean;
  readonly sheetPayload?: SheetDefinition;
}

/** What a command's printer stands for. */
export const getPrinterOptions = (printer: string): PrinterOptions => {
  if (printer === '') return {};
  if (/^preview$/i.test(printer)) return { printer: AddressForm };
  if (/^system-/i.test(printer)) return { printer: AddressForm + printer.slice('system-'.length) };
  return { printer };
};

/** Selects the printer that the options mean; rejects when the window has none of that name. */
export const selectPrinterCallback =
  ({
    printer,
    printerConfig = {},
    updateLabelConfig = true,
    sheetPayload,
  }: PrinterOptions): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!printer) return;
    const id = printerIdFor(printer, getState());
    const mode = printerConfig[MOCK_MODE] || null;
    const setPrinterSetting = async (name: string, value: unknown): Promise<void> => {
      const change = printerSetting(name, value);
      if (!altersValue(getState(), change)) return;
      if (await dispatch(updateLabelConfigVars([change]))) return;
      console.error(`selectPrinterCallback: ${name} could not be set`);
      throw new Error('selectPrinterCallback failure');
    };

    if (id.startsWith(AddressForm)) {
      await setPrinterSetting(MOCK_TARGET_PRINTER, id.slice(AddressForm.length) || null);
    } else if (mode) {
      await setPrinterSetting(MOCK_MODE, mode);
      if (MOCK_TARGET_PRINTER in printerConfig)
        await setPrinterSetting(MOCK_TARGET_PRINTER, printerConfig[MOCK_TARGET_PRINTER]);
    }
    const selected = id.startsWith(AddressForm) ? MockPrinterId : id;
    await dispatch(selectPrinterId(selected, updateLabelConfig, false));
    if (mode === MOCK_MODE_SHEET) {
      if (sheetPayload)
        await dispatch(updateLabelPrinterConfigWithSheetLabelAsync(sheetPayload, { mockMode: mode }));
    } else if (mode) await setPrinterSetting(MOCK_MODE, mode);
  };

/** Gives the way back to the printer that the window has now. */
export const rememberPrinter = (): AppThunk<() => Promise<void>> => (dispatch, getState) => {
  const { selectedPrinter, labelConfig } = getState();
  const target = printerSetting(MOCK_TARGET_PRINTER, labelConfig.printerConfig[MOCK_TARGET_PRINTER]);
  return async () => {
    if (altersValue(getState(), target)) await dispatch(updateLabelConfigVars([target]));
    if (selectedPrinter && getState().selectedPrinter?.id !== selectedPrinter.id)
      await dispatch(selectPrinterId(selectedPrinter.id, false, false));
  };
};

const printerIdFor = (name: string, { printers, settings }: AppStateRecord): string => {
  if (name.toLowerCase() === 'default') return defaultPrinterId(settings.defaultPrinter) ?? name;
  const called = printers.find(({ nickname }) => nickname === name);
  if (called) return called.id;
  const behindPreview: readonly PrinterRecord[] = printers[0]?.defaultConfig[MOCK_TARGET_PRINTER] ?? [];
  const target = behindPreview.find(({ nickname }) => nickname === name);
  return target ? AddressForm + target.id : name;
};

const defaultPrinterId = (setting: string | null): string | null => {
  try {
    return JSON.parse(setting ?? '')?.id ?? null;
  } catch (error) {
    console.error('selectPrinterCallback getDefaultPrinterError', error);
    return null;
  }
};
