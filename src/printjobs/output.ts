/*
 * Decides whether a print may write its output: `designOutput` names it from the state and the
 * chosen label, and `request` is sent only if something is left to ask about. Otherwise the answer
 * is true at once.
 */
import { showErrorBox } from '../actions/window/windowDialogs';
import { request } from '../messages/window/messages';
import { MockPrinterId } from '../model/constants';
import { labelForPrinter } from '../model/labelForPrinter';
import type { LabelConfigRecord, PrinterRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { designOutput } from './designOutput';

/** Whether the design may write where its print would; asks the user about folders that came with its file. */
export const allowOutput =
  (printer: PrinterRecord, label: LabelConfigRecord, requestRef?: string): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const { saved, printLog } = getState();
    const output = designOutput(saved?.path ?? '', printLog, labelForPrinter(label, printer));
    const { log } = output;
    // With another printer only the log counts.
    const labels = printer.id === MockPrinterId ? output.labels : null;
    if (!log && !labels) return true;
    return request('allowOutput', { log, labels, requestRef }).catch(async (error: Error) => {
      // With a `requestRef` the caller gets the failure; without one a box shows it and the answer
      // is false.
      if (requestRef) throw error;
      await showErrorBox('Not Printed', error.message);
      return false;
    });
  };
