/*
 * Connects remote printing with the application's windows, settings and error boxes. A command is
 * checked against its design's file, then opens the design, and goes to the window once that is
 * shown; requestCallbacks follows the request meanwhile. The remote side is given functions to act
 * with and returns its own, which are put into startupCallbacks and links for others to call. When
 * a window is lost, its requests fail, so that their senders don't wait for ever.
 */
import { readFile, realpath } from 'node:fs/promises';
import { openExternal } from '../../desktop/main/openExternal';
import { startRemotePrinting } from '../../remote/main/remotePrinting';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { documentLists } from './documents';
import { ErrorBoxes } from './errorBoxes';
import { type MainContext, showErrorBox, syncSettingsToAll } from './mainContext';
import { checkReadable, readingFault, readingFaultText, tryOpenDesignAtPath } from './openDesign';
import { registerRemoteHandlers } from './remoteRequests';
import type { WindowManager } from './windowManager';

/** The settings page would lose the text when the new settings came after it. */
const faultDelay = 250;

/** Starts what lets other programs print, with the application's windows and settings. */
export const startRemote = (context: MainContext): void => {
  const { links, settings, startupCallbacks, windowManager } = context;
  const errorBoxes = new ErrorBoxes((title, text) => showErrorBox(context, title, text));
  const remote = startRemotePrinting({
    designs: () => documentLists(settings),
    runCommand: async (path, command) => {
      // The order counts: damage resolves the path outside its try, and so expects a file in which
      // readingFault found nothing wrong.
      const fault = (await readingFault(path)) ?? (await damage(windowManager, path));
      if (fault) {
        // The user is told as well. Whoever sent the command doesn't wait until the box is closed.
        void errorBoxes.add(fault, readingFaultText(path, fault));
        throw new Error(`${fault}: ${path}`);
      }
      await tryOpenDesignAtPath(context, path, {
        activeBehavior: typeof command.window === 'string' && command.window ? command.window : undefined,
        isForRequest: command.isForeign,
        onShow: (window) => {
          // Opening a window takes time, and the request may have failed meanwhile. Its command
          // must not print then.
          if (requestCallbacks.hasFailed(command.requestRef)) return;
          // From here on the request belongs to the window's id, by which onLost finds it. This
          // comes before the command is sent, so that a window closing while it prints fails the
          // right request.
          requestCallbacks.handOver(command.requestRef, window.id ?? path);
          windowManager.startCommand(window);
          window.send('remoteCommand', command);
        },
      });
    },
    stopCommand: async (id, requestRef) =>
      (await windowManager.windowOf(id))?.send('stopCommand', requestRef),
    isEnabled: (setting) => settings.settingValue(setting),
    reportListening: (setting, listening, fault) => {
      // The setting follows what really happened: if it is on but listening failed, it is stored
      // as off. This is done before the sync, so that the windows get the new value.
      if (settings.settingValue(setting) !== listening) settings.store({ [setting]: listening });
      syncSettingsToAll(context);
      if (!fault) return;
      if (setting === 'httpEnabled') showErrorBox(context, 'HTTP Error', fault);
      else setTimeout(() => windowManager.sendAll('mqttError', fault), faultDelay);
    },
    showErrorBox: (title, text) => void errorBoxes.add(title, text),
    checkReadable: (path) => checkReadable(context, path),
    openPageLayout: (payload) =>
      void windowManager.newWindow({ onNew: (window) => window.send('loadPageLayout', payload) }),
    openExternal: (address) => void openExternal(address),
  });
  startupCallbacks.switchHTTP = remote.switchHTTP;
  startupCallbacks.switchMQTT = remote.switchMQTT;
  links.handleURLOpen = remote.handleURLOpen;
  links.openBatchFile = remote.openBatchFile;
  registerRemoteHandlers(context, remote, errorBoxes);
  windowManager.onLost = ({ id }) => {
    if (id) requestCallbacks.fail(id, "The design's window closed before it had printed.");
  };
};

/** A damaged design would only tell its window's user, who may never see a window that prints out of sight. */
const damage = async (windowManager: WindowManager, path: string): Promise<string | null> => {
  // A design that is already open is not read from the disk again. Its window is looked up by the
  // real path, so a link leads to it as well.
  if (windowManager.windowOfFile(await realpath(path))) return null;
  const { appSavedRecordFromJSON, DesignTooLarge } = await import('../../model/designFile');
  try {
    // Only whether this throws matters; the design it returns is dropped, and the window reads the
    // file for itself.
    appSavedRecordFromJSON(await readFile(path, 'utf8'));
    return null;
  } catch (error) {
    // A design that is too large brings its own message. Other errors, a failed read among them,
    // share one title.
    return error instanceof DesignTooLarge ? error.message : 'File Could Not Be Opened';
  }
};
