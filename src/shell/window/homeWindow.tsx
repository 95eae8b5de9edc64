/*
 * Supplies the Home window with its page and its message handlers, under the names Page and
 * handlers that the start code reads from whichever window module it loads. The common and
 * printing handlers are spread first, so an entry of the same name written below them would win.
 */
import { takeSettings } from '../../actions/window/settings';
import { changeUI } from '../../actions/window/ui';
import { RENDER_COUNT_READY } from '../../model/constants';
import { FontMapRecord } from '../../model/records';
import { FONT_UPDATE, PRINTER_ENUMERATE_SUCCESS, SHARED_IMPORT_UPDATE, type Store } from '../../model/store';
import { serviceQueue } from '../../printjobs/queue';
import { commonHandlers } from './handlers/common';
import { homePrintingHandlers } from './handlers/homePrinting';
import type { MessageHandlers } from './installHandlers';

export { Home as Page } from '../../home/Home';

export const handlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  return {
    ...commonHandlers(store),
    ...homePrintingHandlers(store),
    settingsOnce: (settings) => dispatch(takeSettings(settings)),
    sharedSources: (sharedImports) => dispatch(SHARED_IMPORT_UPDATE({ sharedImports })),
    // The lists and the ready count go into one action, so no state shows one without the other.
    documentLists: (lists) => dispatch(changeUI({ ...lists, renderCount: RENDER_COUNT_READY })),
    fontCatalogue: (fonts) => dispatch(FONT_UPDATE({ fonts: FontMapRecord(fonts) })),
    printerList: (printers) => {
      // An empty list leaves the printers in the store as they were. The queue is served either
      // way.
      if (printers.length > 0) dispatch(PRINTER_ENUMERATE_SUCCESS({ results: printers }));
      return dispatch(serviceQueue());
    },
  };
};
