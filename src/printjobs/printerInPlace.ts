import { selectPrinterId } from '../actions/printers/printers';
import { wait } from '../lib/promises';
import { request } from '../messages/window/messages';
import { MOCK_TARGET_PRINTER } from '../model/constants';
import { likelyReplacement, nameOfDesignPrinter, printerOfDesign } from '../model/designPrinter';
import type { AppThunk } from '../model/store';

// A person whose design has a label printer wants a label. While that printer isn't there he chooses what happens: a
// document that opens in its place is no label.

const LOOK_MS = 100;

/** When the program starts, and when a cable is moved, printers are found a moment later. */
const PATIENCE_MS = 2000;

/** The printer in whose place the user has chosen the preview, until it is there again. */
let previewed: string | null = null;
let isAsking = false;

/** Whether the print goes somewhere that the user knows of. */
export const isPrinterChosen = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const id = getState().designPrinter?.id;
  const isThere = () => !id || printerOfDesign(getState()) !== null;
  if (isThere()) {
    previewed = null;
    return true;
  }
  if (previewed === id) return true;
  if (isAsking) return false;
  isAsking = true;
  try {
    for (const since = performance.now(); performance.now() - since < PATIENCE_MS; await wait(LOOK_MS))
      if (isThere()) return true;
    const replacement = likelyReplacement(getState());
    const preview = getState().labelConfig.printerConfig[MOCK_TARGET_PRINTER] || 'Print Preview';
    const buttons = [
      ...(replacement ? [`Use ${replacement.nickname || replacement.name}`] : []),
      preview,
      'Cancel',
    ];
    const { response } = await request('messageBox', {
      type: 'warning',
      title: 'Printer Not Connected',
      message: `The design's printer is not connected: ${nameOfDesignPrinter(getState())}. Nothing has printed yet.`,
      buttons,
      // A scanner ends each code with Enter.
      defaultId: buttons.length - 1,
      cancelId: buttons.length - 1,
    });
    if (response === buttons.length - 1) return false;
    if (response === buttons.length - 2) previewed = id ?? null;
    else await dispatch(selectPrinterId(replacement!.id, false));
    return true;
  } finally {
    isAsking = false;
  }
};
