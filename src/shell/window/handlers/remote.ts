import { fitToShownPrinter, selectOnlyPrinter } from '../../../actions/printers/printers';
import type { Store } from '../../../model/store';
import { followBatchFolder } from '../../../remote/window/batchFolder';
import { followDataFile } from '../../../remote/window/dataFile';
import { followPictures } from '../../../remote/window/followPictures';
import { RendererCommander } from '../../../remote/window/RendererCommander';
import type { MessageHandlers } from '../installHandlers';

/** What other programs ask of the window, and the printer that a new window was opened for. */
export const remoteHandlers = (store: Store): MessageHandlers => {
  const commander = new RendererCommander(store, followDataFile(store));
  followBatchFolder(store, commander);
  followPictures(store);
  return {
    selectPrinter: async (options) => {
      try {
        await commander.selectPrinterCallback(options);
      } catch (error) {
        await store.dispatch(fitToShownPrinter());
        throw error;
      }
      await store.dispatch(selectOnlyPrinter());
    },
    remoteCommand: (command) => commander.handleCommandPayload(command),
    stopCommand: (requestRef) => commander.stopCommand(requestRef),
  };
};
