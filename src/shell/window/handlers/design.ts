/*
 * Routes messages about the design, printers, scales and fonts to their actions. Most go through
 * the store's dispatch; the script host, the notes and the lost work are reached by direct calls.
 * The handler for closing is built once with the map, since it remembers whether its question is
 * open.
 */
import { beginDesign, beginWithPageLayout, takeDefaults } from '../../../actions/document/beginDesign';
import { openWindowDesign } from '../../../actions/document/documentLoad';
import { noteLostWork, noteOfWindow } from '../../../actions/document/notes';
import { drawAnew } from '../../../actions/objects/objectRefresh';
import { takePrinters } from '../../../actions/printers/foundPrinters';
import { takeScales } from '../../../actions/variables/scaleReadings';
import { takeFonts } from '../../../actions/window/fonts';
import { existsSync } from '../../../desktop/window/files';
import { ScaleRecord } from '../../../model/records';
import type { Store } from '../../../model/store';
import { serviceQueue } from '../../../printjobs/queue';
import { setScriptHost } from '../../../variables/scriptHost';
import type { MessageHandlers } from '../installHandlers';
import { savePrompt } from './savePrompt';

/** Messages about a window's design, its printer and its fonts. */
export const designHandlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  return {
    // The script host gets this window's existsSync beside the computer's name, and the store
    // isn't involved.
    applicationGlobals: ({ computerName }) => setScriptHost({ existsSync, computerName }),
    settingsOnce: (settings) => dispatch(takeDefaults(settings)),
    fontCatalogue: (catalogue) => dispatch(takeFonts(catalogue)),
    printerList: async (printers) => {
      // The queue is served after the new printers have been taken. If taking them fails, the
      // queue is left alone and the error goes to the caller.
      await dispatch(takePrinters(printers));
      await dispatch(serviceQueue());
    },
    // Each plain scale becomes a ScaleRecord first. An empty list is dispatched as well.
    scaleList: (scales) => dispatch(takeScales(scales.map((scale) => ScaleRecord(scale)))),
    rerender: () => dispatch(drawAnew()),

    newDesign: () => dispatch(beginDesign()),
    loadPageLayout: (payload) => dispatch(beginWithPageLayout(payload)),
    openDesign: (path) => dispatch(openWindowDesign(path)),
    // Shares its action with openDesign, but hands on the folder that came with the path.
    openTemporaryDesign: ({ path, folder }) => dispatch(openWindowDesign(path, false, folder)),
    workLost: noteLostWork,
    note: (text) => noteOfWindow(text),
    savePrompt: savePrompt(store),
  };
};
