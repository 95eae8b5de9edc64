import { wait } from '../lib/promises';
import type { AppThunk } from '../model/store';

// Other programs may ask for labels while a person prints in the same window. Neither may lose theirs for it: who comes
// later waits until the labels are drawn.

type Asker = 'user' | 'program';

interface Turn {
  readonly asker: Asker;
  hasBegun: boolean;
}

const LOOK_MS = 50;

let turn: Turn | null = null;

/** Prints that a person has asked for and that can't begin yet. */
let waiting = 0;

export const isUserWaiting = (): boolean => waiting > 0;

/** Whether the labels that are drawn now are those of another program. */
export const isProgramsTurn = (): boolean => turn?.asker === 'program';

/** Whether the other one prints. A print that was cancelled keeps nobody waiting. */
const isTaken =
  (asker: Asker): AppThunk<boolean> =>
  (_dispatch, getState) => {
    if (!turn || turn.asker === asker) return false;
    const isDrawing = getState().printQueue.spoolingProgress !== null;
    turn.hasBegun ||= isDrawing;
    return isDrawing || !turn.hasBegun;
  };

/** Whether a command has to let the user print first. */
export const isUsersTurn = (): AppThunk<boolean> => (dispatch) =>
  isUserWaiting() || dispatch(isTaken('program'));

/** Prepares the print, and waits until the other one's labels are drawn. `endTurn` must be called in any case. */
export const takeTurn =
  <T>(asker: Asker, prepare: () => Promise<T>): AppThunk<Promise<{ prepared: T; endTurn: () => void }>> =>
  async (dispatch) => {
    if (asker === 'user') waiting++;
    try {
      for (;;) {
        while (dispatch(isTaken(asker))) await wait(LOOK_MS);
        const prepared = await prepare();
        if (dispatch(isTaken(asker))) continue;
        const own: Turn = { asker, hasBegun: false };
        turn = own;
        const endTurn = () => {
          if (turn === own) turn = null;
        };
        return { prepared, endTurn };
      }
    } finally {
      if (asker === 'user') waiting--;
    }
  };
