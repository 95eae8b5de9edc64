import { followTyping } from '../../actions/window/windowMeta';
import type { Store } from '../../model/store';
import { followPrinting } from '../../printjobs/closing';
import { commonHandlers } from './handlers/common';
import { designHandlers } from './handlers/design';
import { menuHandlers } from './handlers/menu';
import { printHandlers } from './handlers/print';
import { printQueueHandlers } from './handlers/printQueue';
import { remoteHandlers } from './handlers/remote';
import type { MessageHandlers } from './installHandlers';

export { DocumentPage as Page } from './DocumentPage';

export const handlers = (store: Store): MessageHandlers => {
  followTyping(store);
  followPrinting(store);
  return {
    ...commonHandlers(store),
    ...designHandlers(store),
    ...menuHandlers(store),
    ...printHandlers(store),
    ...printQueueHandlers(store),
    ...remoteHandlers(store),
  };
};
