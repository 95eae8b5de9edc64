import { join } from 'node:path';
import { closeToOthers, folders } from '../../desktop/main/folders';
import { SharedImportManager } from '../../import/main/SharedImportManager';
import { handle } from '../../messages/main/registry';
import type { DataSourceRecord } from '../../model/records';
import type { AppWindow } from './appWindow';
import type { MainContext } from './mainContext';

interface SharedSources {
  /** Tells one window, or all of them, what there is. */
  readonly tell: (window?: AppWindow) => Promise<void>;
}

/** What windows ask for about files that people share online. All of them know of a change before it is answered. */
export const registerSharedSources = ({ windowManager }: MainContext): SharedSources => {
  const folder = join(folders().userData, 'SHARED_IMPORT');
  // The folder around it may be one that its owner has opened to others.
  closeToOthers(folder);
  const manager = new SharedImportManager(folder);
  const send = (sources: Readonly<Record<string, DataSourceRecord>>, window?: AppWindow) =>
    window ? window.send('sharedSources', sources) : windowManager.sendAll('sharedSources', sources);

  handle('createSharedSource', async (link) => {
    await manager.create(link);
    send(await manager.getAll());
  });
  handle('refreshSharedSource', async (id) => {
    await manager.refresh(id);
    send(await manager.getAll());
  });
  handle('deleteSharedSource', async (id) => {
    await manager.delete(id);
    send(await manager.getAll());
  });
  return {
    tell: async (window) => {
      try {
        send(await manager.getAll(), window);
      } catch (error) {
        console.error('shared sources can not be read:', error);
      }
    },
  };
};
