/*
 * Translates print options into the command line of the print program and runs it through
 * `execute` of the base class. Driver settings travel as files: saving lets the program write one,
 * which is returned as base64, and printing with such text writes it to a file again before the
 * program starts. Both use a temporary file around the whole run. Methods that change the
 * printer's papers ask for administrator rights, and what the program writes can't be read then.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { withTemporaryFile } from '../../../desktop/main/temporaryFiles';
import { ExecFileWrapper, type RunResult } from './execFileWrapper';

interface PdfPrintOptions {
  readonly pdfPath: string;
  readonly printerName: string;
  /** The file of driver settings to print with. */
  readonly loadDevMode?: string;
  readonly raster2?: boolean;
  readonly printerMargins?: boolean;
  readonly copies?: number;
  /** Needs administrator rights. */
  readonly autoAddPaperToPrinter?: boolean;
  readonly errorIfMissingPaperSize?: boolean;
  readonly paperSize?: string;
  readonly pdforient?: string;
  readonly orientation?: string;
  /** In percent. */
  readonly scalex?: number;
  readonly scaley?: number;
  readonly nochgprinter?: boolean;
  readonly nochangeprintersettings?: boolean;
}

/**
 * Gives an option together with its value, or nothing at all, so that no option is left without
 * its value on the command line.
 */
const flag = (isSet: boolean | undefined, ...args: string[]): string[] => (isSet ? args : []);

/** Prints PDF files with a saved copy of a printer driver's settings, and makes such copies. */
export class PdfPrintExecutor extends ExecFileWrapper {
  printPdf(options: PdfPrintOptions): Promise<RunResult> {
    // Empty text and a single copy count as not set and add no argument: 1 copy gives nothing, 3
    // copies give `-copies 3`.
    const { loadDevMode = '', copies = 1, paperSize = '', orientation = '' } = options;
    const args = [
      ...flag(loadDevMode !== '', '-loaddevmode', loadDevMode, '-restoreprinter'),
      ...flag(options.raster2, '-raster2'),
      ...flag(options.printerMargins, '-printermargins'),
      ...flag(copies > 1, '-copies', String(copies)),
      ...flag(options.autoAddPaperToPrinter, '-auto-add-paper-to-printer'),
      ...flag(options.errorIfMissingPaperSize, '-error-if-missing-paper-size'),
      '-printer',
      options.printerName,
      ...flag(paperSize !== '', '-paper', paperSize),
      '-pdforient',
      options.pdforient ?? '0',
      ...flag(orientation !== '', '-orient', orientation),
      '-scalex',
      String(options.scalex ?? 100),
      '-scaley',
      String(options.scaley ?? 100),
      ...flag(options.nochgprinter, '-nochgprinter'),
      ...flag(options.nochangeprintersettings, '-nochangeprintersettings'),
      '-debug',
      options.pdfPath,
    ];
    // With administrator rights the run goes another way in `execute`, where further run options
    // such as a timeout would not be used.
    return this.execute(args, { useSudo: options.autoAddPaperToPrinter });
  }

  printPdfWithDevMode({
    devModeBase64,
    ...options
  }: PdfPrintOptions & { readonly devModeBase64: string }): Promise<RunResult> {
    // The callback returns the promise of the print, so it settles only when the program has ended
    // and no longer needs the file.
    return withTemporaryFile('.dat', async (loadDevMode) => {
      await writeFile(loadDevMode, Buffer.from(devModeBase64, 'base64'));
      // The new file comes after the spread, so it replaces a `loadDevMode` that the caller gave.
      return this.printPdf({ ...options, loadDevMode });
    });
  }

  /** The printer's present driver settings as base64 text. */
  getPrinterSettings(printerName: string): Promise<string | null> {
    return withTemporaryFile('.dat', async (file) => {
      console.info(`PdfPrintExecutor saving device mode for printer: ${printerName} ${file}`);
      // A failure without a word on stderr passes here, so whether there are settings is judged by
      // the file and not by the exit code.
      await this.execute(['-savedevmode', file, '-printer', printerName], { ignoreEmptyError: true });
      // A file that can't be read counts as an empty one, and both end in null. An error is left
      // for a run that failed and said why, or for a temporary file that could not be used.
      const settings = await readFile(file).catch(() => Buffer.alloc(0));
      if (settings.length > 0) return settings.toString('base64');
      console.warn('getPrinterSettings: Invalid or empty settings buffer, returning null');
      return null;
    }).catch((error: Error) => {
      throw new Error(`Could not get printer settings: ${error.message}`);
    });
  }

  listPapers(printerName: string): Promise<RunResult> {
    console.info(`PdfPrintExecutor listing papers for printer: ${printerName}`);
    return this.execute(['-printer', printerName, '-listpapers'], { ignoreEmptyError: true });
  }

  addPaperSize(printerName: string, paperName: string, paperSize: string): Promise<RunResult> {
    console.info(`PdfPrintExecutor adding paper size: ${paperName} ${paperSize} ${printerName}`);
    const args = ['-printer', printerName, '-addpapername', paperName, '-addpapersize', paperSize];
    return this.execute(args, { useSudo: true });
  }

  listPrinters(): Promise<RunResult> {
    return this.execute(['-listprinter']);
  }

  getPageCount(pdfPath: string): Promise<RunResult> {
    return this.execute(['-getpagecount', pdfPath]);
  }
}
