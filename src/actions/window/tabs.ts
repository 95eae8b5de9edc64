import { UI_TAB_DATA, UI_TAB_DESIGN, UI_TAB_LABEL, UI_TAB_PRINT } from '../../model/constants';
import type { AppThunk } from '../../model/store';
import { isDesignTab } from '../../render/substitution';
import { requestDeselect } from '../objects/selection';
import { applyCanvasRecord } from '../record/canvasRecord';
import { showTab } from './showTab';

/** Shows a tab; objects stay selected on the Design tab only. */
export const selectTab =
  (tabIndex: number): AppThunk =>
  (dispatch, getState) => {
    const wasDesign = isDesignTab(getState());
    if (tabIndex !== UI_TAB_DESIGN) dispatch(requestDeselect());
    dispatch(showTab(tabIndex));
    // Only the Design tab shows which variable an empty text belongs to.
    if (isDesignTab(getState()) !== wasDesign) void dispatch(applyCanvasRecord());
  };

export const selectLabelTab = () => selectTab(UI_TAB_LABEL);
export const selectDesignTab = () => selectTab(UI_TAB_DESIGN);
export const selectDataTab = () => selectTab(UI_TAB_DATA);
export const selectPrintTab = () => selectTab(UI_TAB_PRINT);
