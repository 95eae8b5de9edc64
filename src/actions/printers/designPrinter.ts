import { canHold, isPreviewPrinter, sizeOnPaper } from '../../model/labelForPrinter';
import { type AppThunk, DESIGN_PRINTER_UPDATE } from '../../model/store';

const NONE = { id: '', nickname: null, name: null };

/** Whoever begins to work on a new design means the printer that he sees, unless there is none but the preview. */
export const keepDesignPrinter = (): AppThunk => (dispatch, getState) => {
  const { designPrinter, printers, selectedPrinter } = getState();
  if (designPrinter || !selectedPrinter) return;
  const hasChoice = printers.some(({ id }) => !isPreviewPrinter(id));
  dispatch(DESIGN_PRINTER_UPDATE({ printer: hasChoice ? selectedPrinter : NONE }));
};

/** Before a design is saved: from then on it would not go by itself to a printer that is narrower than its label. */
export const keepFoundPrinter = (): AppThunk => (dispatch, getState) => {
  const { designPrinter, labelConfig, selectedPrinter } = getState();
  if (designPrinter?.id || !selectedPrinter || isPreviewPrinter(selectedPrinter.id)) return;
  if (!canHold(selectedPrinter, sizeOnPaper(labelConfig)))
    dispatch(DESIGN_PRINTER_UPDATE({ printer: selectedPrinter }));
};
