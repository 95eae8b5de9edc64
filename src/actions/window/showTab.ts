import type { AppThunk } from '../../model/store';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { updateUI } from './ui';

/** Shows a tab of the sidebar, with the feed arrow and the rulers that belong to it. */
export const showTab =
  (tabIndex: number): AppThunk =>
  (dispatch, getState) => {
    const { ui, labelConfig } = getState();
    const next = { ...ui, tabIndex };
    LabelSizeShapeHandler.getInstance().setBgObjectVisiblity(next, labelConfig);
    dispatch(updateUI(next));
  };
