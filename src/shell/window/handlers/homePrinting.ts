/*
 * Lets Home queue PDF files, print the last job again and finish printing before it closes.
 * Following the prints starts when the handlers are built, so they are to be built once for a
 * store. The handlers for sent jobs are shared with other windows through printQueueHandlers.
 */
import { forceCloseWindow, showErrorBox } from '../../../actions/window/windowDialogs';
import { askWhenStopped } from '../../../home/askWhenStopped';
import { wait } from '../../../lib/promises';
import { notify } from '../../../messages/window/messages';
import type { AppThunk, Store } from '../../../model/store';
import { endPrinting, followPrinting } from '../../../printjobs/closing';
import { queuePDFPaths } from '../../../printjobs/pdfJobs';
import { printLast } from '../../../printjobs/queue';
import type { MessageHandlers } from '../installHandlers';
import { printQueueHandlers } from './printQueue';

/**
 * With 20 checks this waits at most 20 × 250 ms = 5 seconds.
 */
const SEARCH_CHECK_MS = 250;
const SEARCH_CHECKS = 20;

/** Home prints PDF files. */
export const homePrintingHandlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  followPrinting(store);
  askWhenStopped(store);
  return {
    ...printQueueHandlers(store),
    // The files are queued at once; isReady is a promise that travels with them and settles when
    // the printer search has had its time.
    printPDFs: (files) => dispatch(queuePDFPaths({ ...files, isReady: dispatch(waitForPrinters()) })),
    menuPrintLast: () => dispatch(printLast()),
    workLost: () => showErrorBox('Printing has stopped', 'Pages that were not printed yet are lost.'),
    savePrompt: async () => {
      if (await dispatch(endPrinting())) await forceCloseWindow();
      else notify('quitCancelled');
    },
  };
};

/** The program may have been started by the PDF file: its first search for printers takes a moment. */
const waitForPrinters = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  // Two printers in the list end the wait, at once if they are there already. With none or one,
  // all 20 checks pass and the promise still resolves, so a missing printer never rejects it.
  for (let left = SEARCH_CHECKS; left > 0 && getState().printers.length < 2; left--)
    await wait(SEARCH_CHECK_MS);
};
