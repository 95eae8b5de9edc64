import type { Values } from '../../lib/values';
import {
  CUPS_DRIVER_OPTIONS,
  DYMO_IGNORE_UNPRINTABLE_AREA,
  JOB_HANDLES_COPIES,
  MOCK_MODE_PRINT,
  MOCK_TARGET_PRINTER_SETTINGS,
  PRINT_SETTINGS_WIN,
} from '../../model/constants';
import type { DriverOptionMap } from '../../model/driverOptions';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { AppStateRecord } from '../../model/records';
import { outputMode } from '../output/outputMode';
import { printerSelection, targetPrinters } from '../printers/printerChoices';

export interface OfferedPageSettings {
  /** The printer behind the preview printer on Windows, which prints with kept driver settings or on a paper. */
  readonly windowsPrinter: { readonly id: string; readonly keepsSettings: boolean } | null;
  /** Of the printer behind the preview printer. */
  readonly driverOptions: DriverOptionMap | null;
  readonly copies: boolean;
  readonly orientation: boolean;
  readonly dymoMargin: boolean;
}

/** What can be said about the pages, for the selected printer and the output mode. */
export const offeredPageSettings = (
  state: Pick<AppStateRecord, 'selectedPrinter' | 'labelConfig' | 'printers'>,
  platform: string,
): OfferedPageSettings => {
  const { targetId } = printerSelection(state);
  const { selectedPrinter, labelConfig, printers } = state;
  const isPreview = isPreviewPrinter(selectedPrinter?.id ?? '');
  const abilities: Values = selectedPrinter?.defaultConfig ?? {};
  const isSingle = outputMode(state) === MOCK_MODE_PRINT;
  const kept = labelConfig.printerConfig[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_SETTINGS_WIN] ?? null;
  const isWindows = platform === 'Win';
  const target = targetPrinters(printers).find(({ id }) => id === targetId);
  return {
    windowsPrinter: isWindows && targetId !== null ? { id: targetId, keepsSettings: kept !== null } : null,
    driverOptions: (!isWindows && target?.defaultConfig?.[CUPS_DRIVER_OPTIONS]) || null,
    copies: Boolean(abilities[JOB_HANDLES_COPIES]) && isSingle && (!isPreview || targetId !== null),
    orientation: isSingle && targetId !== null,
    dymoMargin: !isPreview && DYMO_IGNORE_UNPRINTABLE_AREA in abilities,
  };
};
