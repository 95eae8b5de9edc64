/** What to call the default printer, stored as the JSON text of its record. */
export const defaultPrinterName = (stored: string | null): { name: string; isPrinter: boolean } => {
  if (!stored) return { name: 'None', isPrinter: false };
  try {
    const name = JSON.parse(stored)?.name;
    return name ? { name: String(name), isPrinter: true } : { name: 'None', isPrinter: false };
  } catch {
    return { name: 'Error', isPrinter: false };
  }
};
