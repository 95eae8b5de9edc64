import type { Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { Guides } from '../guides/Guides';
import { followSelection } from './select';
import { followTransforms } from './transform';
import { followTyping } from './type';

/** Lets the user work on the label with pointer and keys. */
export const connectGestures = (store: Store): void => {
  const canvas = getUserCanvas();
  const typing = followTyping(canvas, store);
  followSelection(canvas, store, typing);
  followTransforms(canvas, store, new Guides(canvas));
};
