import {
  changeUI,
  selectHelpSettingsIndex,
  setUsbAvailable,
  setUsbError,
  updateBounds,
} from '../../../actions/window/ui';
import { updateOtaRecord } from '../../../actions/window/updates';
import { SettingsPaneIndex, UpdatePaneIndex } from '../../../home/help/panes';
import { retryOperation } from '../../../lib/promises';
import { notify } from '../../../messages/window/messages';
import {
  AppIntegrationRecord,
  OtaStateRecord,
  SettingsRecord,
  WindowBoundsRecord,
} from '../../../model/records';
import { INTEGRATIONS_UPDATE, SETTINGS_UPDATE, SHARED_IMPORT_UPDATE, type Store } from '../../../model/store';
import { setDateLocale } from '../../../variables/dates';
import type { MessageHandlers } from '../installHandlers';

const SETTLE_CHECK_MS = 200;
const SETTLE_CHECKS = 40;

/** Takes over the application's settings; dates are written in their language. */
export const takeSettings = (settings: SettingsRecord) => {
  setDateLocale(settings.locale);
  return SETTINGS_UPDATE({ record: SettingsRecord(settings) });
};

/** Messages that every window understands, Home and design windows alike. */
export const commonHandlers = ({ dispatch, getState }: Store): MessageHandlers => ({
  windowName: (windowName) => dispatch(changeUI({ windowName })),
  settings: (settings) => dispatch(takeSettings(settings)),
  otaState: (ota) => dispatch(updateOtaRecord(OtaStateRecord(ota))),
  usbAvailability: (available) => dispatch(setUsbAvailable(available)),
  usbError: (error) => dispatch(setUsbError(error)),
  integrations: (records) =>
    dispatch(
      INTEGRATIONS_UPDATE({
        integrations: Object.fromEntries(
          Object.entries(records).map(([id, record]) => [id, AppIntegrationRecord(record)]),
        ),
      }),
    ),
  sharedSources: (sharedImports) => dispatch(SHARED_IMPORT_UPDATE({ sharedImports })),
  windowBounds: (bounds) => dispatch(updateBounds(WindowBoundsRecord(bounds))),
  showSettings: () => dispatch(selectHelpSettingsIndex(SettingsPaneIndex)),
  showUpdates: () => dispatch(selectHelpSettingsIndex(UpdatePaneIndex)),

  // A window counts as settled when it knows its printers: what it was opened for may name one of them.
  settleQuery: async () => {
    const check = async () => {
      if (getState().printers.length === 0) throw new Error('waiting for the printer list');
    };
    await retryOperation(check, SETTLE_CHECK_MS, SETTLE_CHECKS, 'settle').catch((error: Error) =>
      console.error(`settleQuery ${error.message}`),
    );
    notify('windowSettled');
  },
});
