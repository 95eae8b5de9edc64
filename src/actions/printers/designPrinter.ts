import { type AppThunk, DESIGN_PRINTER_UPDATE } from '../../model/store';

/** Whoever begins to work on a new design means the printer that he sees. */
export const keepDesignPrinter = (): AppThunk => (dispatch, getState) => {
  const { designPrinter, selectedPrinter } = getState();
  if (!designPrinter && selectedPrinter) dispatch(DESIGN_PRINTER_UPDATE({ printer: selectedPrinter }));
};
