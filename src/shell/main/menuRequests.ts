/*
 * Turns one menu request into one action: a message to the window, a call of the window manager, a
 * call of the shell, or something opened outside the program. The table must have an entry for
 * each request name, so a new name without an action fails the type check.
 */
import { folders } from '../../desktop/main/folders';
import { openExternal } from '../../desktop/main/openExternal';
import type { Shell } from '../../desktop/main/shell';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { WEBSITE_MAIN } from '../../lib/links';
import type { AppWindow } from './appWindow';
import { showOpenDocumentDialog } from './documents';
import type { MainContext } from './mainContext';
import type { MenuRequest } from './menus';
import { openLink } from './openOutside';
import { openLogFolder } from './systemRequests';
import { newDesign } from './windowRequests';

/** Carries out what was chosen in a window's menu. */
export const didRequest = async (
  context: MainContext,
  window: AppWindow,
  request: MenuRequest,
): Promise<void> => {
  const { windowManager } = context;
  // Waits for the shell and for `window.opened`, which gives the id that the shell's calls need; a
  // choice made while the window still opens waits for it.
  const inShell = async (action: (shell: Shell, id: string) => Promise<unknown>) => {
    await action(await context.shell, await window.opened);
  };
  // The entries are functions, so building the table runs nothing.
  const actions: Readonly<Record<MenuRequest, () => unknown>> = {
    new: () => newDesign(context),
    open: () => showOpenDocumentDialog(context, undefined, window),
    save: () => window.send('menuSave'),
    duplicateFile: () => window.send('menuFileDuplicate', temporaryPath('.tqc', { stays: true })),
    close: () => windowManager.requestClose(window),
    quit: () => windowManager.beforeQuit(),
    print: () => window.send('menuPrint'),
    printLast: () => window.send('menuPrintLast'),
    undo: () => window.send('menuEdit', 'undo'),
    redo: () => window.send('menuEdit', 'redo'),
    cut: () => window.send('menuEdit', 'cut'),
    copy: () => window.send('menuEdit', 'copy'),
    paste: () => window.send('menuEdit', 'paste'),
    duplicate: () => window.send('menuEdit', 'duplicate'),
    selectAll: () => window.send('menuEdit', 'selectAll'),
    reload: () => inShell((shell, id) => shell.reload(id)),
    home: () => windowManager.showHomeWindow(),
    // The message goes to the Home window that the callback gets, not to `window`, which may hold
    // a design.
    preferences: () => windowManager.showHomeWindow((home) => home.send('showSettings')),
    updates: () => windowManager.showHomeWindow((home) => home.send('showUpdates')),
    fullScreen: () => inShell((shell, id) => shell.page(id).setFullScreen()),
    logs: openLogFolder,
    temporaryFiles: () => openExternal(folders().temp),
    website: () => openLink(WEBSITE_MAIN),
  };
  // Awaits promises and plain values alike, so that a failed action rejects for the caller.
  await actions[request]();
};
