import { changeUI } from '../../actions/ui';
import { revivePrinter } from '../../model/printingRevival';
import { FontMapRecord } from '../../model/records';
import { FONT_UPDATE, PRINTER_ENUMERATE_SUCCESS, type Store } from '../../model/store';
import { commonHandlers, takeSettings } from './handlers/common';
import type { MessageHandlers } from './installHandlers';

export const Page = () => null;

export const handlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  return {
    ...commonHandlers(store),
    settingsOnce: (settings) => dispatch(takeSettings(settings)),
    documentLists: (lists) => dispatch(changeUI(lists)),
    fontCatalogue: (fonts) => dispatch(FONT_UPDATE({ fonts: FontMapRecord(fonts) })),
    printerList: (printers) => {
      if (printers.length > 0) dispatch(PRINTER_ENUMERATE_SUCCESS({ results: printers.map(revivePrinter) }));
    },
  };
};
