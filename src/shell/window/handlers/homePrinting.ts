import { forceCloseWindow, showErrorBox } from '../../../actions/window/windowDialogs';
import { wait } from '../../../lib/promises';
import { notify, request } from '../../../messages/window/messages';
import type { AppThunk, Store } from '../../../model/store';
import { endPrinting, followPrinting } from '../../../printjobs/closing';
import { queuePDFPaths } from '../../../printjobs/pdfJobs';
import { cancelPrinting, printLast, retryJob } from '../../../printjobs/queue';
import type { MessageHandlers } from '../installHandlers';
import { printQueueHandlers } from './printQueue';

const SEARCH_CHECK_MS = 250;
const SEARCH_CHECKS = 20;

/** Home prints PDF files. It has no progress display: it only speaks up when they don't print. */
export const homePrintingHandlers = (store: Store): MessageHandlers => {
  const { dispatch } = store;
  followPrinting(store);
  askWhenStopped(store);
  return {
    ...printQueueHandlers(store),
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
  for (let left = SEARCH_CHECKS; left > 0 && getState().printers.length < 2; left--)
    await wait(SEARCH_CHECK_MS);
};

const buttons = ['Resume', 'Cancel Printing'] as const;

const askWhenStopped = ({ dispatch, getState, subscribe }: Store): void => {
  let isAsking = false;
  const ask = async (message: string): Promise<boolean> => {
    isAsking = true;
    try {
      const { response } = await request('messageBox', {
        type: 'error',
        title: 'Printing has stopped',
        message,
        buttons,
        defaultId: buttons.indexOf('Resume'),
        cancelId: buttons.indexOf('Cancel Printing'),
      });
      const isResumed = buttons[response] === 'Resume';
      // Its error is gone before anyone asks again.
      if (!isResumed) dispatch(cancelPrinting());
      return isResumed;
    } finally {
      isAsking = false;
    }
  };
  subscribe(async () => {
    const { error } = getState().printQueue;
    if (error === null || isAsking) return;
    if (await ask(error)) await dispatch(retryJob());
  });
};
