/*
 * Answers what windows ask of the system: message and file dialogs, the clipboard's files,
 * folders, links and network addresses. Each handler that needs a dialog first awaits the shell
 * from the context and passes on the asking window. Saving comes in two forms: one handler only
 * chooses a path and refuses a design that another window holds, the other chooses and writes in
 * one go.
 */
import { realpath } from 'node:fs/promises';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { fileFailure } from '../../desktop/main/fileFailure';
import { folders } from '../../desktop/main/folders';
import { openExternal, showInFolder } from '../../desktop/main/openExternal';
import { replaceFile } from '../../desktop/main/replaceFile';
import type { WindowId } from '../../desktop/main/shell';
import type { SaveDialogOptions, SaveDialogResult } from '../../desktop/types';
import { numbersToCSV } from '../../import/main/numbers';
import { baseName } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import { type MainContext, showErrorBox } from './mainContext';
import { openFile, openLink } from './openOutside';
import { outputFoldersChosen } from './outputFolders';

/** Requests of windows for dialogs and for services of the system. */
export const registerSystemHandlers = (context: MainContext): void => {
  handle('messageBox', async (options, window) => (await context.shell).messageBox(window, options));
  handle('errorBox', async ({ title, content }, window) => {
    await (await context.shell).messageBox(window, { type: 'error', title, message: content });
  });
  handle('openDialog', async (options, window) => {
    const result = await (await context.shell).openDialog(window, options);
    // Awaited before the window gets its answer, so whatever is done about a chosen folder is
    // finished by the time the window uses it.
    if (options.properties?.includes('openDirectory')) await outputFoldersChosen(context, window, result);
    return result;
  });
  handle('saveDialog', (options, window) => chooseSavePath(context, options, window));
  handle('saveData', async ({ options, data }, window) => {
    const { filePath } = await (await context.shell).saveDialog(window, options);
    // A dialog closed without a path is no error: nothing is written and the window gets no
    // message.
    if (!filePath) return;
    try {
      await replaceFile(filePath, data);
    } catch (error) {
      // The window's request still succeeds after a failed write; the user learns of it from this
      // box alone.
      await showErrorBox(context, 'File can not be saved', fileFailure(error as Error, filePath).message);
    }
  });
  handle('clipboardFilePaths', async (_, window) => (await context.shell).clipboardFiles(window));

  handle('showInFolder', async (path) => {
    await showInFolder(path);
  });
  handle('showLogs', openLogFolder);
  handle('openLink', async (link) => {
    if (!(await openLink(link))) console.error(`openExternal error: ${link}`);
  });
  handle('openFile', openFile);
  handle('numbersToCSV', (path) => numbersToCSV(path, join(import.meta.dirname, '../../external')));
  // An interface may have no address list, which counts as empty. Loopback and IPv6 addresses are
  // left out, so a computer without a network gives an empty list.
  handle('networkAddresses', () =>
    Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .filter(({ family, internal }) => family === 'IPv4' && !internal)
      .map(({ address }) => address),
  );
};

/** A design that is open in another window can't be replaced: the next save there would undo this one. */
const chooseSavePath = async (
  context: MainContext,
  options: SaveDialogOptions,
  window: WindowId,
): Promise<SaveDialogResult> => {
  const shell = await context.shell;
  const result = await shell.saveDialog(window, options);
  const { filePath } = result;
  if (!filePath) return result;
  // Links are resolved so that another way to the same file still finds its window. A new file has
  // no real path yet, and `realpath` rejects; the path as chosen then serves.
  const holder = context.windowManager.windowOfFile(await realpath(filePath).catch(() => filePath));
  if (!holder || holder.id === window) return result;
  await shell.messageBox(window, {
    type: 'error',
    title: `${baseName(filePath)} is open in another window`,
    message: 'Close that window first, or choose another name.',
  });
  // Asks again with the refused path filled in, until the user picks a free one or cancels.
  return chooseSavePath(context, { ...options, defaultPath: filePath }, window);
};

export const openLogFolder = async (): Promise<void> => {
  await openExternal(folders().logs);
};
