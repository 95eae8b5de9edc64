import type { PlainSettings, RequestPayload } from '../../messages/toMain';
import { request } from '../../messages/window/messages';
import { PRINTER_SOURCE_NETWORK_IPP, PRINTER_SOURCE_SYSTEM, PRINTER_SOURCE_USB } from '../../model/constants';
import type { SettingsRecord } from '../../model/records';
import { type AppThunk, SETTINGS_UPDATE } from '../../model/store';

export const updateSettings = (record: SettingsRecord) => SETTINGS_UPDATE({ record });

/** Changes a setting in this window at once and asks the main process to keep it for every window. */
export const setSetting =
  <Key extends keyof SettingsRecord>(key: Key, value: SettingsRecord[Key]): AppThunk =>
  (dispatch, getState) => {
    dispatch(updateSettings({ ...getState().settings, [key]: value }));
    storeSetting(key, value)?.catch((error: Error) => console.error(`setSetting ${key}: ${error.message}`));
  };

const storeSetting = (key: string, value: unknown): Promise<void> | undefined => {
  if (printerSources.has(key)) return request('setPrinterSource', { source: key, enabled: value === true });
  if (Object.hasOwn(plainSettings, key))
    return request('setSetting', { key, value } as RequestPayload<'setSetting'>);
  console.warn(`setSetting unknown setting: ${key}`);
};

const printerSources: ReadonlySet<string> = new Set([
  PRINTER_SOURCE_USB,
  PRINTER_SOURCE_SYSTEM,
  PRINTER_SOURCE_NETWORK_IPP,
]);

/** What a window may change. The accepted agreement has an action of its own. */
const plainSettings: Readonly<Record<Exclude<keyof PlainSettings, 'eulaAcceptedTs'>, true>> = {
  rulerEnabled: true,
  showGrid: true,
  snapToGrid: true,
  metric: true,
  fullColor: true,
  defaultDPI: true,
  defaultPrinter: true,
  scaleSupportFTDI: true,
  RESTORE_WINDOW_SIZE: true,
  DEFAULT_FONT: true,
  PRINTER_SOURCE_SHOW_HINTS: true,
  PRINTER_IGNORE_MISSING: true,
  SHOW_DIMENSIONS: true,
  locale: true,
  mqttEnabled: true,
  httpEnabled: true,
  trackUsage: true,
};
