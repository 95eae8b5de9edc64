import { UI_TAB_DATA, UI_TAB_DESIGN, UI_TAB_LABEL, UI_TAB_PRINT } from '../../model/constants';
import type { AppThunk } from '../../model/store';
import { requestDeselect } from '../objects/selection';
import { showTab } from './showTab';

/** Shows a tab; objects stay selected on the Design tab only. */
export const selectTab =
  (tabIndex: number): AppThunk =>
  (dispatch) => {
    if (tabIndex !== UI_TAB_DESIGN) dispatch(requestDeselect());
    dispatch(showTab(tabIndex));
  };

export const selectLabelTab = () => selectTab(UI_TAB_LABEL);
export const selectDesignTab = () => selectTab(UI_TAB_DESIGN);
export const selectDataTab = () => selectTab(UI_TAB_DATA);
export const selectPrintTab = () => selectTab(UI_TAB_PRINT);
