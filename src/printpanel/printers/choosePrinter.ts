import { updateLabelConfigWithAsync } from '../../actions/label/label';
import { selectPrinterId } from '../../actions/printers/printers';
import { MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import type { AppThunk } from '../../model/store';
import type { PrinterChoice } from './printerChoices';

/** Prints the design on this printer from now on. What goes wrong is told by the action itself, or logged. */
export const choosePrinter =
  ({ kind, id }: Pick<PrinterChoice, 'kind' | 'id'>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      if (kind === 'usb') return await dispatch(selectPrinterId(id));
      // Stored first: the label is adapted to the printer behind the preview printer.
      await dispatch(updateLabelConfigWithAsync('printerConfig', { name: MOCK_TARGET_PRINTER, value: id }));
      await dispatch(selectPrinterId(MockPrinterId));
    } catch (error) {
      console.error('TargetPrinterDropdown selection error', error);
    }
  };
