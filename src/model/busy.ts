import { RENDER_COUNT_LOADING } from './constants';
import type { AppStateRecord } from './records';

type WithUI = Pick<AppStateRecord, 'ui'>;

/** Whether the window still opens its design. */
export const isLoading = ({ ui }: WithUI): boolean => ui.renderCount >= RENDER_COUNT_LOADING;

/** Whether the window opens its design, undoes a step or draws: what prints now may be outdated. */
export const isBusy = ({ ui }: WithUI): boolean => ui.renderCount > 0;

/** The same for what a print doesn't hold up: its labels are drawn out of sight. */
export const isBusyBesidesPrint = ({ ui, printQueue }: Pick<AppStateRecord, 'ui' | 'printQueue'>): boolean =>
  ui.renderCount > (printQueue.spoolingProgress === null ? 0 : 1);
