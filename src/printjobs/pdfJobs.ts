import { showErrorBox } from '../actions/window/windowDialogs';
import { readBytes } from '../desktop/window/files';
import { baseName, extensionOf } from '../lib/paths';
import { PRINTER_SETTINGS_PDF_COPIES } from '../model/constants';
import { defaultPrinterId } from '../model/defaultPrinter';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord, PrintQueueRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { forEachPdfPage } from '../render/images/pdfPictures';
import { queueSimpleJob } from './queue';

export interface PdfOptions {
  readonly printerId?: string;
  readonly labelConfig?: LabelConfigRecord;
  readonly printQueue?: PrintQueueRecord;
  /** Tells the user when a file can't be printed. */
  readonly showError?: boolean;
  readonly fileName?: string;
}

/** Prints the pages of PDF files, file by file. What is no PDF or can't be read is left out. */
export const queuePDFPaths =
  ({
    paths = [],
    ...options
  }: PdfOptions & { readonly paths?: readonly string[] }): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (paths.length === 0) console.log('queuePDFPaths no paths');
    for (const path of paths) await dispatch(queuePDFPath({ path, ...options }));
  };

export const queuePDFPath =
  ({ path, ...options }: PdfOptions & { readonly path: string }): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const fileName = baseName(path);
    try {
      if (extensionOf(path) !== '.pdf') throw new Error(`The name of ${fileName} does not end in ".pdf".`);
      const data = await readBytes(path);
      if (data.length === 0) throw new Error(`${fileName} is empty.`);
      await dispatch(queuePDFData({ data, fileName, ...options }));
    } catch (error) {
      console.error('queuePDFPath:', error);
      if (options.showError) await tellFailure((error as Error).message);
    }
  };

/** Prints each page of a PDF document as a label of its own. */
export const queuePDFData =
  ({
    data,
    printerId,
    showError = false,
    fileName = 'The file',
    ...settings
  }: PdfOptions & { readonly data: Uint8Array }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const printer = printerForPdf(getState(), printerId);
    if (!printer) {
      console.log(`queuePDFData: no printer for ${printerId}`);
      if (showError) await tellFailure('Please have at least one USB Thermal Printer available.');
      return;
    }
    const copies = Number(printer.defaultConfig[PRINTER_SETTINGS_PDF_COPIES]) || 1;
    try {
      await forEachPdfPage(data, printer.dpi, ({ data: pixels, width: imageWidth, height: imageHeight }) => {
        const image = new Uint8Array(pixels.buffer);
        return dispatch(
          queueSimpleJob({ printerId: printer.id, image, imageWidth, imageHeight, copies, ...settings }),
        );
      });
    } catch (error) {
      console.error('queuePDFData', error);
      const reason = reasons[(error as Error).name];
      if (showError) await tellFailure(reason ? `${fileName} ${reason}` : (error as Error).message);
    }
  };

const tellFailure = (reason: string): Promise<void> =>
  showErrorBox('Oops', `The PDF could not be printed. ${reason}`);

/** By the names of the PDF reader's errors. */
const reasons: Readonly<Record<string, string>> = {
  PasswordException: 'is protected by a password.',
  InvalidPDFException: 'is damaged.',
};

/** The wanted printer, else the user's default one, else the only one beside the preview printer. */
const printerForPdf = (
  { printers, settings }: AppStateRecord,
  wanted: string | undefined,
): PrinterRecord | undefined => {
  const find = (id: unknown) => printers.find((printer) => printer.id === id);
  return (
    find(wanted) ??
    find(defaultPrinterId(settings.defaultPrinter)) ??
    (printers.length === 2 ? printers[1] : undefined)
  );
};
