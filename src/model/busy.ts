import { RENDER_COUNT_LOADING } from './constants';
import type { AppStateRecord } from './records';

type WithUI = Pick<AppStateRecord, 'ui'>;

/** Whether the window still opens its design. */
export const isLoading = ({ ui }: WithUI): boolean => ui.renderCount >= RENDER_COUNT_LOADING;

/** Whether the window opens its design, undoes a step or draws: what prints now may be outdated. */
export const isBusy = ({ ui }: WithUI): boolean => ui.renderCount > 0;
