import { startRemotePrinting } from '../../remote/main/remotePrinting';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { documentLists } from './documents';
import { type MainContext, showErrorBox, syncSettingsToAll } from './mainContext';
import { readingFault, tryOpenDesignAtPath } from './openDesign';

/** Starts what lets other programs print, with the application's windows and settings. */
export const startRemote = (context: MainContext): void => {
  const { settings, startupCallbacks, windowManager } = context;
  const remote = startRemotePrinting({
    designs: () => documentLists(settings),
    runCommand: async (path, command) => {
      const fault = await readingFault(path);
      const opened = tryOpenDesignAtPath(context, path, {
        activeBehavior: typeof command.window === 'string' && command.window ? command.window : undefined,
        onShow: (window) => window.send('remoteCommand', command),
      });
      // The user is told as well. Whoever sent the command doesn't wait until the box is closed.
      if (fault) throw new Error(`${fault}: ${path}`);
      await opened;
    },
    showErrorBox: (title, text) => void showErrorBox(context, title, text),
    isEnabled: (server) => settings.settingValue(server),
    reportListening: (server, listening) => {
      if (settings.settingValue(server) !== listening) settings.store({ [server]: listening });
      syncSettingsToAll(context);
    },
  });
  startupCallbacks.switchHTTP = remote.switchHTTP;
  windowManager.onLost = ({ name }) =>
    requestCallbacks.fail(name, "The design's window closed before it had printed.");
};
