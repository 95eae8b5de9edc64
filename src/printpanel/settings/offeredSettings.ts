import type { Values } from '../../lib/values';
import { OWN_DEFAULTS } from '../../model/constants';
import { isPreviewPrinter, settingsForPrinter } from '../../model/labelForPrinter';
import type { PrinterRecord } from '../../model/records';
import { type ListedSetting, listedSettings, type Named } from '../options';

export interface OfferedSetting extends Named<ListedSetting> {
  /** The values that the printer takes. */
  readonly listed: readonly unknown[];
  /** The value that prints now. */
  readonly current: unknown;
}

/** What can be set for a printer. The preview printer has no such settings, nor have the printers behind it. */
export const offeredSettings = (printer: PrinterRecord | null, design: Values): readonly OfferedSetting[] => {
  if (!printer || isPreviewPrinter(printer.id)) return [];
  const { defaultConfig } = printer;
  const known = settingsForPrinter(design, printer);
  return listedSettings.flatMap((setting) => {
    const { name, worthFrom = 1, printerDefault = '', fallback = first } = setting;
    const listed: readonly unknown[] = defaultConfig[name] ?? [];
    if (listed.length < worthFrom) return [];
    const ownDefaults: Values = defaultConfig[OWN_DEFAULTS] ?? {};
    const said = [known[name], defaultConfig[printerDefault], ownDefaults[printerDefault]].find(isSet);
    return { ...setting, listed, current: said ?? fallback(listed) };
  });
};

const first = (listed: readonly unknown[]): unknown => listed[0];

const isSet = (value: unknown): boolean => value !== undefined && value !== null && value !== '';
