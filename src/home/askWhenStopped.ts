import { withdrawMessage } from '../desktop/window/dialogs/messageBox';
import { request } from '../messages/window/messages';
import type { Store } from '../model/store';
import { cancelPrinting, retryJob } from '../printjobs/queue';
import { jobProgress } from '../printpanel/progress/jobProgress';

const STOPPED = 'printing stopped';
const buttons = ['Resume', 'Cancel Printing'] as const;

/** Home has no progress display: it speaks up when a print stops, until the printer goes on by itself. */
export const askWhenStopped = ({ dispatch, getState, subscribe }: Store): void => {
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
