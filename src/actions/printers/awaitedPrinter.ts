import type { PrinterRecord } from '../../model/records';

// Who starts the program with a design has its window before the first search for printers has ended. The design gets
// its printer with the next list, unless another one has been chosen by then.

type Choose = (printers: readonly PrinterRecord[]) => string;

let awaited: Choose | null = null;

export const awaitPrinter = (choose: Choose): void => {
  awaited = choose;
};

export const awaitNoPrinter = (): void => {
  awaited = null;
};

/** The id of the awaited printer, when it has come; it is awaited no longer. */
export const takeAwaitedPrinter = (printers: readonly PrinterRecord[]): string | undefined => {
  const id = awaited?.(printers);
  awaitNoPrinter();
  return printers.find((printer) => printer.id === id)?.id;
};
