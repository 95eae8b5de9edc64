/*
 * Keeps this window's copy of the settings in the store and sends single changes on to the main
 * process. A whole record coming in only replaces the copy. A change made here updates the copy
 * first; its key then decides between a printer source request, a setting request and a mere
 * warning.
 */
import type { RequestPayload } from '../../messages/toMain';
import { request } from '../../messages/window/messages';
import { printerSwitches } from '../../model/printerGroups';
import { REPORTED_SETTINGS, SettingsRecord } from '../../model/records';
import { type AppThunk, SETTINGS_UPDATE } from '../../model/store';
import { setDateLocale } from '../../variables/dates';

export const updateSettings = (record: SettingsRecord) => SETTINGS_UPDATE({ record });

/** Takes over the application's settings; dates are written in their language. */
export const takeSettings = (settings: SettingsRecord) => {
  setDateLocale(settings.locale);
  return updateSettings(SettingsRecord(settings));
};

/** Changes a setting in this window at once and asks the main process to keep it for every window. */
export const setSetting =
  <Key extends keyof SettingsRecord>(key: Key, value: SettingsRecord[Key]): AppThunk =>
  (dispatch, getState) => {
    dispatch(updateSettings({ ...getState().settings, [key]: value }));
    // An unknown key yields no promise, hence the `?.`. A failed request is only logged, and the
    // store keeps the new value.
    storeSetting(key, value)?.catch((error: Error) => console.error(`setSetting ${key}: ${error.message}`));
  };

const storeSetting = (key: string, value: unknown): Promise<void> | undefined => {
  if (printerSources.has(key)) return request('setPrinterSource', { source: key, enabled: value === true });
  if (Object.hasOwn(SettingsRecord.defaults, key) && !reported.has(key))
    return request('setSetting', { key, value } as RequestPayload<'setSetting'>);
  console.warn(`setSetting unknown setting: ${key}`);
};

const reported: ReadonlySet<string> = new Set(REPORTED_SETTINGS);

const printerSources: ReadonlySet<string> = new Set(printerSwitches);
