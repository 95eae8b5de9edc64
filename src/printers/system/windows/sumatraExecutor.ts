/*
 * Builds the command line for silent printing and runs it through `execute` of the base class. The
 * constructor makes the settings folder at once, so it exists before the first print names it. The
 * program gets its print settings as one text with commas.
 */
import { mkdirSync } from 'node:fs';
import { ExecFileWrapper, type RunResult } from './execFileWrapper';

interface SumatraOptions {
  readonly pdfPath: string;
  readonly printerName?: string;
  readonly printDialog?: boolean;
  readonly exitWhenDone?: boolean;
  readonly copies?: number;
  /** The driver's number of a paper. */
  readonly paperkind?: number | null;
}

/** Prints PDF files without a window, with the printer's own settings. */
export class SumatraExecutor extends ExecFileWrapper {
  constructor(
    path: string,
    /** Where the program keeps its settings. */
    private readonly settingsFolder: string,
  ) {
    super(path);
    // With `recursive`, the call gives the first folder it made and undefined if all were there,
    // so only a new folder is logged.
    if (mkdirSync(settingsFolder, { recursive: true }))
      console.info(`SumatraExecutor created appdata directory: ${settingsFolder}`);
  }

  printPdf({
    pdfPath,
    printerName,
    printDialog = false,
    exitWhenDone = true,
    copies = 1,
    paperkind,
  }: SumatraOptions): Promise<RunResult> {
    // Three copies on paper 9 give `noscale,disable-auto-rotation,3x,paperkind=9`. A paper of null
    // or 0 is left out.
    const settings = [
      'noscale',
      'disable-auto-rotation',
      ...(copies > 1 ? [`${copies}x`] : []),
      ...(paperkind ? [`paperkind=${paperkind}`] : []),
    ];
    // An empty name also means the default printer. Neither target is passed when the dialog is
    // shown.
    const toPrinter = printerName ? ['-print-to', printerName] : ['-print-to-default'];
    return this.execute([
      '-silent',
      '-appdata',
      this.settingsFolder,
      '-print-settings',
      settings.join(','),
      ...(printDialog ? ['-print-dialog'] : toPrinter),
      ...(exitWhenDone ? ['-exit-when-done'] : []),
      pdfPath,
    ]);
  }
}
