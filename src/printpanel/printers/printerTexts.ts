// What the printer chooser says about each kind of printer.

export const LabelGeneratorText =
  'Create PDFs and images for printing on any printer. Useful for previewing labels before printing.';
export const USBPrinterText = 'Connected via USB without system printer driver.';
export const SystemPrinterText = 'This printer uses a printer driver and system print queue.';
export const NetworkPrinterText = 'Discovered and available on your computer network.';
