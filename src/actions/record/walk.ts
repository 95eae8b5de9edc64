import type { AppAction, Dispatch, GetState } from '../../model/store';

// While undo or redo walks through the history, what it stores is no step. What the user changes meanwhile is one.

/** Dispatches the same, and tells an action and all that it calls from others that run at the same time. */
export const ownDispatch = (dispatch: Dispatch, getState: GetState): Dispatch => {
  const own = ((action: unknown) =>
    typeof action === 'function' ? action(own, getState) : dispatch(action as AppAction)) as Dispatch;
  return own;
};

let walker: Dispatch | null = null;
let interruptions = 0;

export const beginWalk = (dispatch: Dispatch): void => {
  walker = dispatch;
};
export const endWalk = (): void => {
  walker = null;
};

export const isOfWalk = (dispatch: Dispatch): boolean => dispatch === walker;

export const noteStep = (): void => {
  if (walker) interruptions++;
};
/** Whoever waits for his turn to walk compares: a step that came meanwhile isn't the one to be taken back. */
export const countInterruptions = (): number => interruptions;
