import type { PrinterRecord } from '../../model/records';

// A design gets its printer as soon as that is listed, unless another one has been chosen by then: who starts the program
// with a design has its window before the first search for printers has ended, and printers are switched off and on.

type Choose = (printers: readonly PrinterRecord[]) => string;

let awaited: Choose | null = null;
let lost: PrinterRecord | null = null;

export const awaitPrinter = (choose: Choose): void => {
  awaited = choose;
  lost = null;
};

export const awaitReturnOf = (printer: PrinterRecord): void => {
  awaited = () => printer.id;
  lost = printer;
};

export const awaitNoPrinter = (): void => {
  awaited = null;
  lost = null;
};

/** The design's printer while it is switched off. */
export const lostPrinter = (): PrinterRecord | null => lost;

/** The id of the awaited printer, when it has come; it is awaited no longer then. */
export const takeAwaitedPrinter = (printers: readonly PrinterRecord[]): string | undefined => {
  const id = awaited?.(printers);
  const printer = printers.find((listed) => listed.id === id);
  if (printer) awaitNoPrinter();
  return printer?.id;
};
