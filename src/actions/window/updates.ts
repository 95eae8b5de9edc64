import { request } from '../../messages/window/messages';
import type { OtaStateRecord } from '../../model/records';
import { type AppThunk, OTA_UPDATE } from '../../model/store';

export const updateOtaRecord = (record: OtaStateRecord) => OTA_UPDATE({ record });

/** Asks for it unless what is known of the update rules it out. The answer comes as a new record. */
const ask =
  (
    name: 'otaCheckForUpdates' | 'otaDownload' | 'otaCancel' | 'otaInstall',
    isPossible: (ota: OtaStateRecord) => boolean,
  ) =>
  (): AppThunk =>
  (_dispatch, getState) => {
    if (isPossible(getState().ota))
      request(name).catch((error: Error) => console.error(`${name}: ${error.message}`));
  };

export const checkForUpdates = ask('otaCheckForUpdates', ({ checkingForOta }) => !checkingForOta);
export const download = ask('otaDownload', ({ updateAvailable }) => updateAvailable === true);
export const cancel = ask('otaCancel', () => true);
export const install = ask('otaInstall', ({ progress }) => progress === 100);
