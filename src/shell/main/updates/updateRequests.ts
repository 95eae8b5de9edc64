/*
 * Links the updater to the windows: their requests start its checks, downloads and cancelling, and
 * every change of its record goes to all of them. Installing only prepares the switch and asks the
 * program to quit; the work is done at exit.
 */
import { handle } from '../../../messages/main/registry';
import type { AppWindow } from '../appWindow';
import { type MainContext, showErrorBox } from '../mainContext';
import { findInstallation, removePrevious, startInstalled, switchRelease } from './installation';
import { OtaUpdater } from './OtaUpdater';

export interface Updates {
  /** Tells a window what is known of newer releases; the first one shows that this release has started. */
  readonly tell: (window: AppWindow) => void;
}

/** Keeps the program up to date, as far as the user wants it. */
export const registerUpdates = (context: MainContext): Updates => {
  const { settings, windowManager } = context;
  const installation = findInstallation();
  const updater = new OtaUpdater({
    installation,
    address: settings.settingValue('updateAddress'),
    onChange: (record) => windowManager.sendAll('otaState', record),
    onError: (message) => void showErrorBox(context, 'Update Error', message),
  });
  handle('otaCheckForUpdates', () => void updater.checkForUpdates());
  handle('otaDownload', () => void updater.download());
  handle('otaCancel', () => updater.cancel());
  handle('otaInstall', () => {
    const version = updater.ready;
    if (!installation || !version) return;
    // Only options are taken over. Files named at the start are dropped, since the designs open
    // now are passed instead.
    const options = process.argv.slice(2).filter((argument) => argument.startsWith('--'));
    const designs = windowManager.openDesigns();
    windowManager.atExit = () => {
      // The link has to change first, because the start script starts whatever it points to.
      switchRelease(installation, version);
      startInstalled(installation, [...options, ...designs]);
    };
    windowManager.beforeQuit();
  });

  let hasStarted = false;
  return {
    tell: (window) => {
      window.send('otaState', updater.record);
      if (!installation || hasStarted) return;
      // Set before the removal begins, so a second window can't start it again.
      hasStarted = true;
      removePrevious(installation).catch((error) => console.error('removePrevious:', error));
    },
  };
};
