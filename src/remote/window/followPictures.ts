import { showChangedPictures } from '../../actions/objects/changedPictures';
import { isBusy } from '../../model/busy';
import type { Store } from '../../model/store';
import { repeat } from './repeat';

const LOOK_MS = 1000;

/** The label on the screen shows logos and photos as their files are. */
export const followPictures = ({ dispatch, getState }: Store): void =>
  repeat('followPictures', LOOK_MS, async () => {
    if (!isBusy(getState())) await dispatch(showChangedPictures());
  });
