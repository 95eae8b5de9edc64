import { withdrawMessage } from '../desktop/window/dialogs/messageBox';
import { notify, request } from '../messages/window/messages';
import { isPrinting } from '../model/busy';
import type { AppStateRecord } from '../model/records';
import type { AppThunk, Store } from '../model/store';
import { cancelPrinting } from './queue';
import { areLabelsToCome, drawingsEnded, isDrawing } from './unfinishedPrints';

// Labels wait in the window that prints them, so they would be lost with it.

/** Called while no label is left. */
let onPrinted = (): void => {};

const hasLabels = (state: AppStateRecord): boolean => isPrinting(state) || areLabelsToCome();

/** Tells the main process when the window begins and ends to print. */
export const followPrinting = ({ getState, subscribe }: Store): void => {
  let told = false;
  subscribe(() => {
    const isLeft = hasLabels(getState());
    if (!isLeft) onPrinted();
    const printing = isLeft || isDrawing();
    if (printing !== told) notify('printing', printing);
    told = printing;
  });
};

const QUESTION = 'cancel printing';
const buttons = ['Keep Printing', 'Cancel Printing'] as const;

/** Asks about labels that are not printed yet. Answers whether the window may close. */
export const endPrinting = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const mayClose = !hasLabels(getState()) || (await dispatch(cancelIfWanted()));
  // Serial numbers that are on labels already must not come again.
  if (mayClose) await drawingsEnded();
  return mayClose;
};

const cancelIfWanted = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  const printed = new Promise<null>((resolve) => {
    onPrinted = () => resolve(null);
  });
  const asked = request('messageBox', {
    name: QUESTION,
    type: 'question',
    title: 'Cancel printing?',
    message: 'Labels are still being printed. Those that are left would be lost.',
    buttons,
    defaultId: buttons.indexOf('Keep Printing'),
    cancelId: buttons.indexOf('Keep Printing'),
  });
  const answer = await Promise.race([asked, printed]);
  if (!answer) {
    withdrawMessage(QUESTION);
    return true;
  }
  if (buttons[answer.response] !== 'Cancel Printing') return false;
  dispatch(cancelPrinting());
  return true;
};
