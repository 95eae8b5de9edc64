import type { PrinterRecord } from '../../model/records';

// The label follows the selected printer, but not one that was chosen for a single print: the design stays as it is,
// whatever that printer reports.

const guests = new WeakSet<PrinterRecord>();

export const isFollowed = (printer: PrinterRecord): boolean => !guests.has(printer);

export const asGuest = (printer: PrinterRecord): PrinterRecord => {
  const guest = { ...printer };
  guests.add(guest);
  return guest;
};

export const follow = (printer: PrinterRecord): void => void guests.delete(printer);
