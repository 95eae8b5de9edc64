import { request } from '../messages/window/messages';
import { PrintCommandRecord, type PrinterRecord } from '../model/records';
import type { AppThunk } from '../model/store';

/** Has a printer carry out a command such as a calibration. The answer doesn't wait for its end. */
export const submitPrintCommand =
  (printer: PrinterRecord | string, command: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const { printers, labelConfig } = getState();
    const addressed = typeof printer === 'string' ? printers.find(({ id }) => id === printer) : printer;
    if (!addressed) throw new Error(`Printer ${printer} not found`);
    const record = PrintCommandRecord({
      id: crypto.randomUUID(),
      printer: addressed,
      config: labelConfig.printerConfig,
      command,
    });
    await request('runPrinterCommand', record);
  };
