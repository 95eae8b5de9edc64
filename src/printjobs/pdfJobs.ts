import { showErrorBox } from '../actions/window/windowDialogs';
import { readBytes } from '../desktop/window/files';
import { baseName, extensionOf } from '../lib/paths';
import { SerialQueue } from '../lib/serialQueue';
import { PRINTER_SETTINGS_PDF_COPIES } from '../model/constants';
import { defaultPrinterId } from '../model/defaultPrinter';
import {
  type AppStateRecord,
  type LabelConfigRecord,
  type PrinterRecord,
  PrintQueueRecord,
} from '../model/records';
import type { AppThunk } from '../model/store';
import { forEachPdfPage, isPdfCutOff, PageNotDrawn } from '../render/images/pdfPictures';
import { queueSimpleJob, setSpooling, watchCancelling } from './queue';
import { followDrawing } from './unfinishedPrints';

export interface PdfOptions {
  readonly printerId?: string;
  readonly labelConfig?: LabelConfigRecord;
  readonly printQueue?: PrintQueueRecord;
  /** Tells the user when a file can't be printed. */
  readonly showError?: boolean;
  /** Waited for before the printer is chosen. */
  readonly isReady?: Promise<void>;
}

/** A PDF file that is read when its turn has come. */
export interface PdfFile {
  readonly name: string;
  read(): Promise<Uint8Array>;
}

export const queuePDFPaths =
  ({
    paths = [],
    ...options
  }: PdfOptions & { readonly paths?: readonly string[] }): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (paths.length === 0) console.log('queuePDFPaths no paths');
    else await dispatch(queuePDFFiles(paths.map(fileAt), options));
  };

export const queuePDFPath = ({
  path,
  ...options
}: PdfOptions & { readonly path: string }): AppThunk<Promise<void>> => queuePDFFiles([fileAt(path)], options);

export const queuePDFData = ({
  data,
  fileName = 'The file',
  ...options
}: PdfOptions & { readonly data: Uint8Array; readonly fileName?: string }): AppThunk<Promise<void>> =>
  queuePDFFiles([{ name: fileName, read: async () => data }], options);

const fileAt = (path: string): PdfFile => {
  const name = baseName(path);
  const read = async () => {
    if (extensionOf(path) !== '.pdf') throw new Error(`The name of ${name} does not end in ".pdf".`);
    return readBytes(path);
  };
  return { name, read };
};

/** Pages are drawn for one file at a time, so that each comes out whole. */
const turns = new SerialQueue();
/** Files whose pages aren't all drawn. */
let unfinished = 0;

/**
 * Prints each page of the files as a label of its own, file after file. From the call on, all of them are part of what the
 * window prints: its closing asks about them, and to cancel ends them.
 */
export const queuePDFFiles =
  (files: readonly PdfFile[], options: PdfOptions): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isCancelled = watchCancelling();
    // Chosen once: it may be unplugged while the pages are drawn, and they wait for it.
    const printer = Promise.resolve(options.isReady).then(() => printerForPdf(getState(), options.printerId));
    unfinished += files.length;
    if (files.length > 0) dispatch(setSpooling(0, unfinished));
    const prints = files.map(async (file) => {
      try {
        await turns.add(async () => {
          if (!isCancelled()) await dispatch(queuePages(file, await printer, options, isCancelled));
        });
      } catch (error) {
        if (isCancelled()) return;
        console.error('queuePDFFiles', error);
        const reason = reasons[(error as Error).name];
        const text = reason ? `${file.name} ${reason}` : (error as Error).message;
        // The files after it don't wait until somebody has read it.
        if (options.showError) void showErrorBox('Oops', `The PDF could not be printed. ${text}`);
      } finally {
        unfinished--;
        if (unfinished === 0) dispatch(setSpooling(null));
      }
    });
    await followDrawing(Promise.all(prints), isCancelled);
  };

const queuePages =
  (
    file: PdfFile,
    printer: PrinterRecord | undefined,
    { printerId, labelConfig, printQueue = PrintQueueRecord() }: PdfOptions,
    isCancelled: () => boolean,
  ): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (!printer) {
      console.log(`queuePDFData: no printer for ${printerId}`);
      throw new Error('Please have at least one USB Thermal Printer available.');
    }
    const copies = Number(printer.defaultConfig[PRINTER_SETTINGS_PDF_COPIES]) || 1;
    const data = await file.read();
    if (data.length === 0) throw new Error(`${file.name} is empty.`);
    if (isPdfCutOff(data)) throw new Error(`${file.name} ${reasons.InvalidPDFException}`);
    let queued = 0;
    try {
      await forEachPdfPage(
        data,
        printer.dpi,
        async ({ data: pixels, width: imageWidth, height: imageHeight }) => {
          if (isCancelled()) throw new Error('Printing was cancelled');
          const image = new Uint8Array(pixels.buffer);
          await dispatch(
            queueSimpleJob({ printer, image, imageWidth, imageHeight, copies, labelConfig, printQueue }),
          );
          queued++;
        },
      );
    } catch (error) {
      if (!(error instanceof PageNotDrawn)) throw error;
      const before = queued > 0 ? ' Only the pages before it print.' : '';
      throw new Error(`${file.name}: ${error.message}${before}`);
    }
    if (queued === 0) throw new Error(`${file.name} has no pages.`);
  };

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
