/*
 * Turns messages of the main process into store actions. Each handler returns what its dispatch
 * gives back, so that installHandlers can await it and log a failure. Update states, integrations
 * and window bounds arrive as plain objects and are made into records on the way; the other
 * payloads are passed on as they are.
 */
import { takeSettings } from '../../../actions/window/settings';
import { tellSettled } from '../../../actions/window/settled';
import {
  changeUI,
  selectHelpSettingsIndex,
  setUsbAvailable,
  setUsbError,
  updateBounds,
} from '../../../actions/window/ui';
import { updateOtaRecord } from '../../../actions/window/updates';
import { SettingsPaneIndex, UpdatePaneIndex } from '../../../home/help/panes';
import { AppIntegrationRecord, OtaStateRecord, WindowBoundsRecord } from '../../../model/records';
import { INTEGRATIONS_UPDATE, type Store } from '../../../model/store';
import type { MessageHandlers } from '../installHandlers';

/** Messages that every window understands, Home and design windows alike. */
export const commonHandlers = ({ dispatch }: Store): MessageHandlers => ({
  windowName: (windowName) => dispatch(changeUI({ windowName })),
  settings: (settings) => dispatch(takeSettings(settings)),
  otaState: (ota) => dispatch(updateOtaRecord(OtaStateRecord(ota))),
  usbAvailability: (available) => dispatch(setUsbAvailable(available)),
  usbError: (error) => dispatch(setUsbError(error)),
  // Keeps the ids as keys and wraps each value: { a: {...} } becomes { a:
  // AppIntegrationRecord({...}) }. An empty object is dispatched too, as an empty set of
  // integrations.
  integrations: (records) =>
    dispatch(
      INTEGRATIONS_UPDATE({
        integrations: Object.fromEntries(
          Object.entries(records).map(([id, record]) => [id, AppIntegrationRecord(record)]),
        ),
      }),
    ),
  windowBounds: (bounds) => dispatch(updateBounds(WindowBoundsRecord(bounds))),
  showSettings: () => dispatch(selectHelpSettingsIndex(SettingsPaneIndex)),
  showUpdates: () => dispatch(selectHelpSettingsIndex(UpdatePaneIndex)),

  settleQuery: () => dispatch(tellSettled()),
});
