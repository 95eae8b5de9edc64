import { hostname } from 'node:os';
import { folders } from '../../desktop/main/folders';
import { HOME_WINDOW_ID } from '../../messages/toWindow';
import type { FontMapRecord, PrinterRecord } from '../../model/records';
import type { AppWindow } from './appWindow';
import { documentLists } from './documents';
import type { SettingsStore } from './settings';
import { usbAvailable } from './usbAvailability';

/** What a window needs beside the settings before it can show anything. */
interface ApplicationState {
  readonly fonts: FontMapRecord;
  readonly fontDiagFile: string | null;
  readonly printers: readonly PrinterRecord[];
  readonly usbError: string | null;
}

/** Gives a window that has just loaded all it needs. It answers `windowSettled` once it can take work. */
export const handleLoadState = (
  window: AppWindow,
  settings: SettingsStore,
  state: ApplicationState,
): void => {
  const { userData, logs } = folders();
  const { fontDiagFile } = state;
  window.send('windowName', window.name);
  window.send('applicationGlobals', {
    userData,
    computerName: hostname(),
    ...(fontDiagFile ? { fontDiagLogDir: logs, fontDiagFile } : {}),
  });
  window.send('settingsOnce', settings.settingsSnapshot());
  if (window.name === HOME_WINDOW_ID) window.send('documentLists', documentLists(settings));
  window.send('fontCatalogue', state.fonts);
  window.send('usbAvailability', usbAvailable());
  window.send('printerList', state.printers);
  window.send('usbError', state.usbError);
  window.send('settleQuery');
};
