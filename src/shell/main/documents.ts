import { copyFile, rm } from 'node:fs/promises';
import { fileFailure } from '../../desktop/main/fileFailure';
import { reach } from '../../desktop/main/reach';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { extensionOf, folderOf } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import type { AppWindow, WindowCallback } from './appWindow';
import {
  addRecent,
  type DocumentLists,
  movePinned,
  pin,
  removeRecent,
  replaceMissing,
  unpin,
} from './documentLists';
import { type MainContext, showErrorBox } from './mainContext';
import { checkReadable, tryOpenDesignAtPath } from './openDesign';
import type { SettingsStore } from './settings';

/** The pinned and recent designs that Home shows. */
export const documentLists = (settings: SettingsStore): DocumentLists => ({
  pinnedDocs: settings.settingValue('pinnedDocs'),
  pinnedDocsMeta: settings.settingValue('pinnedDocsMeta'),
  recentDocs: settings.settingValue('recentDocs'),
  recentDocsMeta: settings.settingValue('recentDocsMeta'),
});

/** Requests of windows about design files. */
export const registerDocumentHandlers = (context: MainContext): void => {
  handle('recentDocumentAdded', ({ filePath, pngUrl }) =>
    changeLists(context, (lists) => addRecent(lists, filePath, pngUrl)),
  );
  handle('recentDocumentRemoved', (path) => changeLists(context, (lists) => removeRecent(lists, path)));
  handle('pinToggled', (path) => togglePinned(context, path));
  handle('pinnedOrderChanged', ({ from, to }) =>
    changeLists(context, (lists) => {
      const moved = movePinned(lists, from, to);
      if (!moved) console.warn(`movePinnedDocument: no place ${from} or ${to} among the pinned designs`);
      return moved ?? lists;
    }),
  );
  handle('openDesign', async ({ filePath, replaceIfMissing }) => {
    if ((await tryOpenDesignAtPath(context, filePath)) || !replaceIfMissing) return;
    await showOpenDocumentDialog(context, ({ name }) => replacePinned(context, filePath, name));
  });
  handle('openTemporaryCopy', async (path) => {
    await tryOpenDesignAtPath(context, path, { userFile: false, folder: null });
  });
  handle('duplicateAndOpen', (path) => openDuplicate(context, path));
  handle('openDocumentDialog', () => showOpenDocumentDialog(context));
};

/** Lets the user choose a design, which then opens in its window. */
export const showOpenDocumentDialog = async (
  context: MainContext,
  onShow?: WindowCallback,
  parent?: AppWindow,
): Promise<void> => {
  const { links } = context;
  const batchFiles = links.openBatchFile ? ['tqb'] : [];
  const { filePaths } = await (await context.shell).openDialog(parent?.id ?? null, {
    title: 'Open Tavrel Document',
    filters: [{ name: 'Tavrel', extensions: ['tqc', 'tqt', ...batchFiles] }],
    properties: ['openFile'],
  });
  const [path] = filePaths;
  if (!path) return;
  if (extensionOf(path) === '.tqb') await links.openBatchFile?.(path);
  else await tryOpenDesignAtPath(context, path, { onShow });
};

/** Stores the new lists and shows them on Home. */
const changeLists = (context: MainContext, change: (lists: DocumentLists) => DocumentLists): void => {
  const before = documentLists(context.settings);
  const after = change(before);
  if (after === before) return;
  context.settings.store(after);
  context.windowManager.sendHome('documentLists', after);
  context.startupCallbacks.pinnedChanged?.(after.pinnedDocs);
};

const togglePinned = (context: MainContext, path: string): void => {
  const lists = documentLists(context.settings);
  const toggled = lists.pinnedDocs.includes(path) ? unpin(lists, path) : pin(lists, path);
  if (toggled) changeLists(context, () => toggled);
  else refuseDuplicateName(context);
};

const replacePinned = (context: MainContext, missing: string, found: string): void => {
  const replaced = replaceMissing(documentLists(context.settings), missing, found);
  if (replaced) changeLists(context, () => replaced);
  else refuseDuplicateName(context);
};

const refuseDuplicateName = (context: MainContext): void => {
  showErrorBox(context, 'Duplicate Name', 'Two files of the same name can not be pinned together.');
};

/** The copy stays after the program ends: its window may still be the only place that holds the design. */
const openDuplicate = async (context: MainContext, path: string): Promise<void> => {
  if (!(await checkReadable(context, path))) return;
  const copy = temporaryPath('.tqc', { stays: true });
  try {
    await reach(path, () => copyFile(path, copy));
  } catch (error) {
    await rm(copy, { force: true });
    await showErrorBox(context, 'Design can not be duplicated', fileFailure(error as Error, copy).message);
    return;
  }
  await tryOpenDesignAtPath(context, copy, { userFile: false, folder: folderOf(path) });
};
