import { RENDER_COUNT_LOADING, UNDO_RENDER_COUNT } from './constants';
import type { AppStateRecord } from './records';

// Whether the window is free for what comes next.

type WithUI = Pick<AppStateRecord, 'ui'>;
type WithQueue = Pick<AppStateRecord, 'printQueue'>;

/** Whether the window still opens its design. */
export const isLoading = ({ ui }: WithUI): boolean => ui.renderCount >= RENDER_COUNT_LOADING;

/** Whether it opens a newer version of the design that it has. */
export const isTakingNewer = ({ ui, saved }: Pick<AppStateRecord, 'ui' | 'saved'>): boolean =>
  isLoading({ ui }) && saved !== null;

/** Whether it opens its design or undoes a step: what is on the label now goes. */
export const isReplacing = ({ ui }: WithUI): boolean => ui.renderCount >= UNDO_RENDER_COUNT;

/** Whether the window opens its design, undoes a step or draws: what prints now may be outdated. */
export const isBusy = ({ ui }: WithUI): boolean => ui.renderCount > 0;

/** Whether labels of a print are still to be drawn. */
export const isSpooling = ({ printQueue }: WithQueue): boolean => printQueue.spoolingProgress !== null;

/** Whether anything of a print is still to be drawn, waits for the printer or is on its way to it. */
export const isPrinting = ({ printQueue }: WithQueue): boolean => {
  const { aside, job, queue } = printQueue;
  return job !== null || aside.length > 0 || queue.length > 0 || isSpooling({ printQueue });
};
