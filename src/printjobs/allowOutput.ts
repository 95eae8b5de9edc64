/*
 * Works out where a print's output would go and sends a request about it only if there is a log
 * or, on a preview printer, labels; otherwise the answer is yes at once.
 */
import { showErrorBox } from '../actions/window/windowDialogs';
import { request } from '../messages/window/messages';
import { isPreviewPrinter, labelForPrinter } from '../model/labelForPrinter';
import type { AppThunk } from '../model/store';
import { designOutput } from './designOutput';
import { askers, type Print } from './print';

/** Whether the design may write where its print would; asks the user about folders that came with its file. */
export const allowOutput =
  ({ id, asker, design, printer }: Print): AppThunk<Promise<boolean>> =>
  async () => {
    const { saved, printLog, labelConfig } = design;
    // Set only for unattended askers, and it decides below who hears of a failed request.
    const command = askers[asker].isUnattended ? id : undefined;
    const output = designOutput(saved?.path ?? '', printLog, labelForPrinter(labelConfig, printer));
    const { log } = output;
    const labels = isPreviewPrinter(printer.id) ? output.labels : null;
    if (!log && !labels) return true;
    return request('allowOutput', { log, labels, command }).catch(async (error: Error) => {
      // Unattended, the caller gets the error; otherwise a box shows it and the answer is no.
      if (command) throw error;
      await showErrorBox('Not Printed', error.message);
      return false;
    });
  };
