/*
 * Lets a window take a folder of orders, and asks the user when another open window has it. The
 * folder is noted on the window itself, so it is free again once that window is no longer found.
 */
import { stemOf } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import type { MainContext } from './mainContext';

// The orders of a folder are for one of the open designs: a copy of it would print some of them.

export const registerOrderFolders = (context: MainContext): void => {
  const { windowManager } = context;

  handle('takeOrderFolder', async (folder, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return false;
    // Given up before the search, so that the window can't find itself; it stays given up if the
    // user declines.
    window.orderFolder = null;
    if (folder === null) return false;
    const other = windowManager.windowOfOrders(folder);
    if (other) {
      const otherName = stemOf(other.firstTitle);
      const own = stemOf(window.firstTitle);
      const name = own === otherName ? 'This Design' : own;
      const { response } = await (await context.shell).messageBox(id, {
        type: 'question',
        title: 'Which Design Prints Them?',
        message: `${otherName} prints the files that are put into the folder ${folder}. Each design must have a folder of its own.`,
        buttons: [`Only ${name}`, `Only ${otherName}`],
        defaultId: 1,
        cancelId: 1,
      });
      // Cancelling counts as 1, so only a clear choice moves the folder.
      if (response !== 0) return false;
      other.orderFolder = null;
    }
    window.orderFolder = folder;
    return true;
  });
};
