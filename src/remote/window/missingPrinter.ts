import { noteStanding } from '../../actions/document/notes';
import { wait } from '../../lib/promises';
import { nameOfDesignPrinter, printerOfDesign } from '../../model/designPrinter';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import type { Store } from '../../model/store';

// Orders are meant for the design's own printer. While that is switched off they wait: the preview would open a document
// that nobody sees.

const LOOK_MS = 250;

/** When the program starts, and when a cable is moved, printers are found a moment later. */
const PATIENCE_MS = 5000;

/** The only label printer that a design without one of its own has had: it is meant while it is off, too. */
let chosen: PrinterRecord | null = null;

type Printers = Pick<AppStateRecord, 'designPrinter' | 'labelConfig' | 'printers' | 'saved'>;

/** Keeps in mind which printer is on: it may be off when the next order comes. */
export const notePrinterOfOrders = (state: Printers): void => {
  const printer = printerOfDesign(state);
  if (state.designPrinter?.id) chosen = null;
  else if (printer && !isPreviewPrinter(printer.id)) chosen = printer;
};

/** Where orders print; null while it is off. */
export const printerOfOrders = (state: Printers): PrinterRecord | null => {
  notePrinterOfOrders(state);
  return chosen ? (state.printers.find(({ id }) => id === chosen?.id) ?? null) : printerOfDesign(state);
};

export const missingPrinter = (state: AppStateRecord): string =>
  `The design's printer is not connected: ${chosen?.name ?? nameOfDesignPrinter(state)}`;

/** Resolves when the design's printer is there, or with false when nobody waits for the labels any more. */
export const designPrinterListed = async ({ getState }: Store, signal: AbortSignal): Promise<boolean> => {
  const since = performance.now();
  while (!printerOfOrders(getState()) && !signal.aborted) {
    if (performance.now() - since > PATIENCE_MS)
      noteStanding(
        'printer of orders',
        `${missingPrinter(getState())}. The labels of the batch folder wait for it. To print them elsewhere, choose another printer.`,
      );
    await wait(LOOK_MS);
  }
  noteStanding('printer of orders', '');
  return !signal.aborted;
};
