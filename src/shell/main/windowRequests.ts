/*
 * Connects messages from window pages to the window manager. A page's request about itself comes
 * with its window id, which is turned into the window before anything is done to it; other
 * requests go straight to the manager, which also keeps the shared clipboard. Untitled designs are
 * opened here too, and their first content is sent once the page takes work.
 */
import { realpath } from 'node:fs/promises';
import { reach } from '../../desktop/main/reach';
import type { WindowId } from '../../desktop/main/shell';
import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import type { NewWindowOptions } from '../../messages/toMain';
import { MockPrinterId } from '../../model/constants';
import type { AppWindow, WindowCallback } from './appWindow';
import type { MainContext } from './mainContext';
import { keepOutputFolders } from './outputFolders';

/** Requests of windows about themselves and for new ones. */
export const registerWindowHandlers = (context: MainContext): void => {
  const { windowManager } = context;
  const withSender = async (id: WindowId, action: (window: AppWindow) => unknown): Promise<void> => {
    const window = await windowManager.windowOf(id);
    if (window) await action(window);
    else console.error(`a message came from the unknown window ${id}`);
  };

  handle('windowMeta', (meta, id) => withSender(id, (window) => window.updateMeta(meta)));
  handle('windowFiledUnderPath', async (path, id) => {
    // The real path is found first: if that fails, the window keeps its former name, file and
    // restore.
    const file = await reach(path, () => realpath(path));
    await withSender(id, (window) => {
      window.name = path;
      window.file = file;
      window.firstTitle = baseName(path);
      keepOutputFolders(context, window);
      // From now on a page that loads anew opens the saved file instead of repeating the content
      // the window began with.
      window.restore = (opened) => opened.send('openDesign', path);
    });
  });
  handle('closeWindow', (_, id) => withSender(id, (window) => window.close()));
  handle('showHome', () => windowManager.showHomeWindow());
  handle('newWindow', (options) => newDesign(context, options));
  handle('quitNow', () => windowManager.beforeQuit());
  listen('quitCancelled', () => windowManager.cancelQuit());

  handle('storeSharedClipboard', (payload) => {
    windowManager.sharedClipboard = payload;
  });
  handle('readSharedClipboard', () => windowManager.sharedClipboard);
};

/** Opens an untitled design, on the preview printer unless the options say otherwise. */
export const newDesign = (
  { windowManager }: MainContext,
  options: NewWindowOptions = { printer: MockPrinterId },
  onShow?: WindowCallback,
): void => {
  // The default printer applies only when options is left out; an object with neither printer nor
  // printerConfig selects none.
  const { printer, printerConfig, integration, sharedImportId } = options;
  windowManager.newWindow({
    onNew: (window) => {
      if (printer || printerConfig) window.send('selectPrinter', options);
      if (integration) window.send('loadIntegration', { id: integration });
      if (sharedImportId) window.send('loadSharedSource', { id: sharedImportId });
      window.send('newDesign');
    },
    onShow,
  });
};
