/*
 * Lets a window be driven from outside: it selects the printer that the window was opened for and
 * runs or stops remote commands. One commander serves both the messages and the batch folder, so
 * it is made first and given to followBatchFolder. Building the handlers starts that following,
 * which is why they are to be built once for a store.
 */
import { followDataFile } from '../../../actions/data/followDataFile';
import { beginOnPrinter } from '../../../actions/document/beginDesign';
import { fitToShownPrinter } from '../../../actions/printers/printers';
import type { NewWindowOptions } from '../../../messages/toMain';
import { MOCK_MODE, MOCK_MODE_DEFAULT, MockPrinterId } from '../../../model/constants';
import type { Store } from '../../../model/store';
import { giveUpLabels } from '../../../printjobs/PrintQueueActions';
import { followBatchFolder } from '../../../remote/window/batchFolder';
import { RendererCommander } from '../../../remote/window/RendererCommander';
import { selectPrinterCallback } from '../../../remote/window/selectPrinter';
import type { MessageHandlers } from '../installHandlers';

/** What other programs ask of the window, and the printer that a new window was opened for. */
export const remoteHandlers = (store: Store): MessageHandlers => {
  const commander = new RendererCommander(store, followDataFile(store));
  followBatchFolder(store, commander);
  return {
    selectPrinter: async (options) => {
      // A label begins on the only label printer, and on the preview without one.
      if (isPlainLabel(options) && !store.getState().settings.defaultPrinter) return;
      // Passed on as a function, so that beginOnPrinter decides when the printer is chosen.
      const choosePrinter = () => store.dispatch(selectPrinterCallback(options));
      try {
        await store.dispatch(beginOnPrinter(choosePrinter));
      } catch (error) {
        // When the choice fails, the design is fitted to the printer that is shown, and only then
        // does the error go on to installHandlers, which logs it.
        await store.dispatch(fitToShownPrinter());
        throw error;
      }
    },
    remoteCommand: (command) => commander.handleCommandPayload(command),
    stopCommand: (id) => {
      // Stopping takes both steps: the commander is told first, then the labels under the same id
      // are given up in the store.
      commander.stopCommand(id);
      store.dispatch(giveUpLabels(id));
    },
  };
};

/**
 * Missing settings count as the default: the mock printer without a printerConfig, or with one
 * that lacks MOCK_MODE, is a plain label. Another mode makes it a real choice.
 */
const isPlainLabel = ({ printer, printerConfig = {} }: NewWindowOptions): boolean =>
  printer === MockPrinterId && (printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT) === MOCK_MODE_DEFAULT;
