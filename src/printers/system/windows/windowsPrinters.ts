/*
 * Lists the printers through PowerShell and prints finished documents with one of two programs.
 * Which one depends on the document: saved driver settings in its config lead to
 * `PdfPrintExecutor`, their absence to `SumatraExecutor`. Either program is looked for just before
 * it is used, so a missing one fails that print and not the start of the application. `drivers`
 * offers the reading of settings and papers on the same `PdfPrintExecutor`.
 */
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Values } from '../../../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  MOCK_TARGET_PRINTER_SETTINGS,
  PRINT_PAPER_ID,
  PRINT_PAPERS_LIST,
  PRINT_SETTINGS_WIN,
  PRINT_SETTINGS_WIN_COMPAT,
  PRINT_SETTINGS_WIN_COMPAT_RASTER_2,
} from '../../../model/constants';
import type { FinishedDocument, PrinterDrivers, TargetPrinter, WindowsPaper } from '../../groups';
import type { PrintSystem } from '../systemPrinters';
import type { ExecFileWrapper } from './execFileWrapper';
import { parseListPapersOutput } from './paperList';
import { PdfPrintExecutor } from './pdfPrintExecutor';
import { SumatraExecutor } from './sumatraExecutor';

/** A line for each printer, in an encoding that holds every name. */
const LIST_PRINTERS = `
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Get-CimInstance Win32_Printer -Property Name | ForEach-Object Name`;

interface WindowsFolders {
  /** Of the programs that print for us. */
  readonly programs: string;
  readonly userData: string;
}

/** The printers of Windows. Programs that stand beside the application print on them. */
export class WindowsPrinters implements PrintSystem {
  /** Each look starts a program. */
  readonly pollMs = 30_000;
  readonly drivers: PrinterDrivers;
  private readonly pdfPrint: PdfPrintExecutor;
  private readonly sumatra: SumatraExecutor;

  constructor({ programs, userData }: WindowsFolders) {
    this.pdfPrint = new PdfPrintExecutor(join(programs, 'pdfprint', 'pdfprint.exe'));
    const sumatra = join(programs, 'sumatra', 'SumatraPDF-3.6.1-64.exe');
    this.sumatra = new SumatraExecutor(sumatra, join(userData, 'sumatra'));
    this.drivers = {
      getPrinterSettings: (name) => this.pdfPrint.getPrinterSettings(name),
      listPapers: async (name) => parseListPapersOutput((await this.pdfPrint.listPapers(name)).stdout),
    };
  }

  async getPrinters(): Promise<readonly TargetPrinter[]> {
    const args = ['-NoProfile', '-NonInteractive', '-Command', LIST_PRINTERS];
    const { stdout } = await promisify(execFile)('powershell.exe', args);
    // The output ends with a line break, which would otherwise give a printer without a name.
    const names = stdout.split(/\r?\n/).filter((name) => name !== '');
    // The name serves as the id too, since the print programs and the driver calls know a printer
    // by its name.
    return names.map((name) => ({ id: name, name }));
  }

  async print(printerName: string, document: FinishedDocument): Promise<void> {
    const { path: pdfPath, copies, config, isPortrait } = document;
    // One saved text of settings serves for whichever printer is named here; the paper list beside
    // it is kept by printer name.
    const devModeBase64 = config[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_SETTINGS_WIN];
    const common = { pdfPath, printerName, copies };
    if (!devModeBase64) {
      await needed(this.sumatra);
      await this.sumatra.printPdf({ ...common, paperkind: chosenPaper(config, printerName) });
      return;
    }
    await needed(this.pdfPrint);
    // A config without a colour mode counts as one colour too.
    const isOneColour = config[COLOR_MODE] !== COLOR_MODE_FULL;
    // A compatibility choice that is set decides alone about `raster2`. Without one, documents in
    // one colour get it and those in full colour don't.
    const compatibility = config[PRINT_SETTINGS_WIN_COMPAT];
    await this.pdfPrint.printPdfWithDevMode({
      ...common,
      devModeBase64,
      scalex: 100,
      scaley: 100,
      orientation: isPortrait ? '1' : '2',
      raster2: compatibility ? compatibility === PRINT_SETTINGS_WIN_COMPAT_RASTER_2 : isOneColour,
    });
  }
}

/** Each driver numbers its papers by itself: a paper that was chosen for another printer is none of this one's. */
const chosenPaper = (config: Values, printerName: string): number | null => {
  // Nothing checks the config's types, so both the number and the lists may be undefined here.
  const id: number | undefined = config[PRINT_PAPER_ID];
  const known: Readonly<Record<string, readonly WindowsPaper[]>> | undefined =
    config[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_PAPERS_LIST];
  // Without lists the number is taken on trust. With them it must be in this printer's own: if
  // paper 9 is listed for one printer only, another printer gets null and prints without a paper
  // number.
  const isOwn = !known || known[printerName]?.some((paper) => paper.id === id);
  return id && isOwn ? id : null;
};

/**
 * Waits for the check, so that a print ends with the path in its error before any program is
 * started.
 */
const needed = async (program: ExecFileWrapper): Promise<void> => {
  if (await program.checkExists()) return;
  throw new Error(`The program that prints is missing: ${program.getExecutablePath()}`);
};
