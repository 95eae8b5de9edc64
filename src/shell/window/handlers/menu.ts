/*
 * Carries out the menu commands of a design window by dispatching the action for each. Printing
 * depends on what the window shows: the chosen tab and data view decide between a print, a print
 * of the selected row and a change to the Print tab.
 */
import { duplicateDesign } from '../../../actions/document/duplicate';
import { save } from '../../../actions/document/save';
import { selectPrintTab } from '../../../actions/window/tabs';
import { editLabel } from '../../../editor/keys/editCommands';
import { DATA_VIEW_FORM, UI_TAB_DATA, UI_TAB_PRINT } from '../../../model/constants';
import type { AppThunk, Store } from '../../../model/store';
import { printCopy, printLast } from '../../../printjobs/PrintQueueActions';
import type { MessageHandlers } from '../installHandlers';

/** Commands of a design window's menu. */
export const menuHandlers = ({ dispatch }: Store): MessageHandlers => ({
  // Waits for the save, so that the log holds its result and not a promise.
  menuSave: async () => console.info(`menuSave ${await dispatch(save())}`),
  menuFileDuplicate: (path) => dispatch(duplicateDesign(path)),
  menuEdit: (command) => dispatch(editLabel(command)),
  menuPrint: () => dispatch(printFromMenu()),
  menuPrintLast: () => dispatch(printLast()),
});

/** Where the window shows what would print, it prints; elsewhere it shows that first. */
const printFromMenu = (): AppThunk<unknown> => (dispatch, getState) => {
  const { ui, selectedPrinter } = getState();
  // A selected printer that doesn't respond gets no job here. Without a selected printer the print
  // is still dispatched.
  if (ui.tabIndex === UI_TAB_PRINT) return selectedPrinter?.notResponding ? null : dispatch(printCopy());
  // The form view shows one row, so a single copy of the selected row is printed. The other data
  // views fall through to the Print tab.
  if (ui.tabIndex === UI_TAB_DATA && ui.dataTabIndex === DATA_VIEW_FORM)
    return dispatch(printCopy({ copies: 1, variables: null, useSelectedRow: true }));
  return dispatch(selectPrintTab());
};
