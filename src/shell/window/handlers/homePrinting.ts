import { forceCloseWindow, showErrorBox } from '../../../actions/window/windowDialogs';
import { withdrawMessage } from '../../../desktop/window/dialogs/messageBox';
import { wait } from '../../../lib/promises';
import { notify, request } from '../../../messages/window/messages';
import type { AppThunk, Store } from '../../../model/store';
import { endPrinting, followPrinting } from '../../../printjobs/closing';
import { queuePDFPaths } from '../../../printjobs/pdfJobs';
import { cancelPrinting, printLast, retryJob } from '../../../printjobs/queue';
import { jobProgress } from '../../../printpanel/progress/jobProgress';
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

const STOPPED = 'printing stopped';
const buttons = ['Resume', 'Cancel Printing'] as const;

const askWhenStopped = ({ dispatch, getState, subscribe }: Store): void => {
  /** The question that is open; over when the printer goes on by itself. */
  let asked: { isOver: boolean } | null = null;
  const ask = async (message: string): Promise<void> => {
    const question = { isOver: false };
    asked = question;
    const { response } = await request('messageBox', {
      name: STOPPED,
      type: 'error',
      title: 'Printing has stopped',
      message,
      buttons,
      defaultId: buttons.indexOf('Resume'),
      cancelId: buttons.indexOf('Cancel Printing'),
    }).finally(() => {
      asked = null;
    });
    if (question.isOver) follow();
    else if (buttons[response] === 'Resume') await dispatch(retryJob());
    else dispatch(cancelPrinting());
  };
  const follow = () => {
    const { error } = jobProgress(getState().printQueue);
    if (asked && error === null) {
      asked.isOver = true;
      withdrawMessage(STOPPED);
    } else if (!asked && error !== null) void ask(error);
  };
  subscribe(follow);
};
