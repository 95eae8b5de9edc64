/*
 * Prepares a design window's page to work on its store. Calling handlers is more than a lookup: it
 * first hooks up everything that follows the store and the intake of dropped files, then returns
 * one table of message handlers gathered from six groups. A second call would hook all of it up
 * again.
 */
import { followFile } from '../../actions/document/newerFile';
import { followPictures } from '../../actions/objects/changedPictures';
import { addDroppedPictures, isPictureFile } from '../../actions/objects/pictureFiles';
import { followDay } from '../../actions/record/newDay';
import { tellOfTyping } from '../../actions/window/windowMeta';
import type { Store } from '../../model/store';
import { followPrinting } from '../../printjobs/closing';
import { followCounters } from '../../printjobs/serialNumbers';
import { setEngineStarter } from '../../variables/scriptPool';
import { startScriptThread } from '../../variables/window/scriptThread';
import { takeDroppedFiles } from './droppedFiles';
import { commonHandlers } from './handlers/common';
import { dataHandlers } from './handlers/data';
import { designHandlers } from './handlers/design';
import { menuHandlers } from './handlers/menu';
import { printQueueHandlers } from './handlers/printQueue';
import { remoteHandlers } from './handlers/remote';
import type { MessageHandlers } from './installHandlers';

export { DocumentPage as Page } from './DocumentPage';

export const handlers = (store: Store): MessageHandlers => {
  // A browser that shares no memory runs scripts in the page: their limits are less strict there.
  if (typeof SharedArrayBuffer === 'function') setEngineStarter(startScriptThread);
  tellOfTyping(store);
  followDay(store);
  followFile(store);
  followPictures(store);
  followPrinting(store);
  followCounters(store);
  takeDroppedFiles(isPictureFile, (paths) => store.dispatch(addDroppedPictures(paths)));
  // Where two groups handle the same message, the later one replaces the earlier.
  return {
    ...commonHandlers(store),
    ...designHandlers(store),
    ...dataHandlers(store),
    ...menuHandlers(store),
    ...printQueueHandlers(store),
    ...remoteHandlers(store),
  };
};
