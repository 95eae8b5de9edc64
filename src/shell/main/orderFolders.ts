import type { WindowId } from '../../desktop/main/shell';
import { stemOf } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import type { MainContext } from './mainContext';

// The orders of a folder are for one of the open designs: a copy of it would print some of them.

export const registerOrderFolders = (context: MainContext): void => {
  const { windowManager } = context;
  const folders = new Map<WindowId, string>();

  handle('takeOrderFolder', async (folder, id) => {
    folders.delete(id);
    if (folder === null) return false;
    const otherId = [...folders.keys()].find((window) => folders.get(window) === folder);
    const other = otherId && (await windowManager.windowOf(otherId));
    if (other) {
      const otherName = stemOf(other.firstTitle);
      const own = stemOf((await windowManager.windowOf(id))?.firstTitle ?? '');
      const name = own === otherName ? 'This Design' : own;
      const { response } = await (await context.shell).messageBox(id, {
        type: 'question',
        title: 'Which Design Prints Them?',
        message: `${otherName} prints the files that are put into the folder ${folder}. Each design must have a folder of its own.`,
        buttons: [`Only ${name}`, `Only ${otherName}`],
        defaultId: 1,
        cancelId: 1,
      });
      if (response !== 0) return false;
    }
    if (otherId) folders.delete(otherId);
    folders.set(id, folder);
    return true;
  });
};
