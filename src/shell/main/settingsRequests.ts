import { mergeDeeply } from '../../lib/values';
import { handle } from '../../messages/main/registry';
import { type MainContext, syncSettingsToAll } from './mainContext';

/** The canvases of all windows are drawn again this long after the locale has changed. */
const rerenderDelay = 500;

/** Requests of windows that change settings. Each change is stored at once and reaches every window. */
export const registerSettingsHandlers = (context: MainContext): void => {
  const { settings, startupCallbacks, windowManager } = context;

  handle('setSetting', (change) => {
    const { key, value } = change;
    // A choice about usage data or the language counts as one even when it confirms the default.
    const isChoice = key === 'trackUsage' || key === 'locale';
    if (settings.settingValue(key) === value && !isChoice) return;
    settings.store(key === 'trackUsage' ? { trackUsage: value, trackUsageTs: Date.now() } : { [key]: value });
    syncSettingsToAll(context);
    if (key === 'mqttEnabled') startupCallbacks.switchMQTT?.(value);
    if (key === 'httpEnabled') startupCallbacks.switchHTTP?.(value);
    if (key === 'locale') setTimeout(() => windowManager.sendAll('rerender'), rerenderDelay);
  });

  handle('setPrinterSource', ({ source, enabled }) => {
    if (!source.startsWith('PRINTER_SOURCE_')) {
      console.warn(`MainEventHandler unsupported ${source}`);
      return;
    }
    settings.store({ [source]: enabled });
    syncSettingsToAll(context);
    startupCallbacks.switchPrinterSource?.(source, enabled);
  });

  handle('printerSettingsSet', (changes) => {
    const merged = mergeDeeply(settings.settingValue('printerSettings'), changes);
    settings.store({ printerSettings: merged });
    startupCallbacks.printerSettingsChanged?.(merged);
  });
};
