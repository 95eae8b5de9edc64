import type { PrinterRecord } from '../../model/records';
import { isPreviewPrinter } from '../label/printerLabel';

// A design gets its printer as soon as that is listed, unless another one has been chosen by then: who starts the program
// with a design has its window before the first search for printers has ended, and printers are switched off and on.

type Choose = (printers: readonly PrinterRecord[]) => string;

let awaited: { readonly printer: PrinterRecord; readonly choose: Choose } | null = null;

/** `choose` finds its id in a list, where it may have another one by then. */
export const awaitPrinter = (printer: PrinterRecord, choose: Choose = () => printer.id): void => {
  awaited = { printer, choose };
};

export const awaitNoPrinter = (): void => {
  awaited = null;
};

/** The design's label printer while that is switched off. */
export const lostPrinter = (): PrinterRecord | null =>
  awaited && !isPreviewPrinter(awaited.printer.id) ? awaited.printer : null;

/** The id of the awaited printer, when it has come; it is awaited no longer then. */
export const takeAwaitedPrinter = (printers: readonly PrinterRecord[]): string | undefined => {
  const id = awaited?.choose(printers);
  const printer = printers.find((listed) => listed.id === id);
  if (printer) awaitNoPrinter();
  return printer?.id;
};
