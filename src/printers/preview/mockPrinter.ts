import { readFile, rm } from 'node:fs/promises';
import { basename } from 'node:path';
import type { OnWait, SourcePrinter } from '../../drivers/contract';
import { getAppName, getVersionDevSafe } from '../../lib/identity';
import { stemOf } from '../../lib/paths';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  COLOR_SPACE,
  COLOR_SPACE_CMYK,
  DPI_203,
  DPI_300,
  DPI_600,
  DPI_1200,
  DPI_MODE,
  JOB_HANDLES_COPIES,
  JOB_HANDLES_MULTI_LABELS,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_DEFAULT,
  MOCK_MODE_IMAGE_LEGACY,
  MOCK_MODE_PRINT,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
  tuneableX,
  tuneableY,
} from '../../model/constants';
import { PrinterRecord, type PrintJobRecord } from '../../model/records';
import { endsDocument } from '../../model/repeats';
import { DefaultSheetLetter } from '../../model/sheets';
import type { FinishedDocument, TargetPrinters } from '../groups';
import { pngOfLabel } from '../pictures/png';
import type { GetFont } from './fonts';
import { PDFHelper } from './pdfDocument';
import { drawPicture } from './pdfPicture';
import { generatePdfSheet } from './pdfSheet';
import { previewFileName, saveForUser } from './previewFiles';
import { Targets } from './targets';
import { vectorsInInks } from './vectorInks';
import { type PrintPage, VectorLabels } from './vectorLabels';

export interface MockPrinterOptions {
  readonly getFont: GetFont;
  /** Opens a finished document for the user. */
  readonly openFile: (path: string) => unknown;
  readonly printPage: PrintPage;
  /** Hears what a printer of the system did with a job that it had taken, other than to print it. */
  readonly onTrouble?: (label: TakenLabel, text: string) => void;
  /** The printers behind this one, in the order in which they are listed. */
  readonly targets?: readonly TargetPrinters[];
}

/** What tells which label it is. Its picture is not kept for that. */
export type TakenLabel = Pick<PrintJobRecord, 'id' | 'window' | 'variables' | 'isCommanded'>;

/** How whoever wants a document follows it on its way. */
type Following = Pick<FinishedDocument, 'signal' | 'onWait'>;

/** What the preview printer offers to the windows. */
const capabilities = {
  [COLOR_MODE]: [COLOR_MODE_1C, COLOR_MODE_FULL],
  [DPI_MODE]: [DPI_203, DPI_300, DPI_600, DPI_1200],
  [MOCK_MODE]: [MOCK_MODE_PRINT, MOCK_MODE_SHEET, MOCK_MODE_SAVE, MOCK_MODE_BATCH_PDF],
  [JOB_HANDLES_COPIES]: true,
  [JOB_HANDLES_MULTI_LABELS]: true,
  [tuneableX]: true,
  [tuneableY]: false,
};

/**
 * The built-in printer "Print Preview": labels become PDF documents or picture files. The printers behind it, those of
 * the system and of the network, print its documents.
 */
export class MockPrinter implements SourcePrinter {
  readonly id = MockPrinterId;
  readonly name = 'Print Preview';
  readonly dpi = DPI_300;
  readonly mfg = 'Internal';
  readonly prod = 'Internal';
  readonly targets: Targets;
  /** A job for each window: one that waits for a busy printer holds up no other window. */
  private readonly running = new Map<string, { isWaiting: boolean }>();
  private readonly pdfHelpers = new Map<string, PDFHelper>();
  private readonly pdfsToSuppressOpen = new Set<string>();

  constructor(private readonly options: MockPrinterOptions) {
    this.targets = new Targets(options.targets ?? []);
  }

  /** Drops the window's unfinished document. A job that is cancelled while it runs does so at its end. */
  reset(window: string): void {
    if (!this.running.has(window)) this.pdfHelpers.get(window)?.reset();
  }

  /** The finished document of the window's last print, or null when that made none. */
  pdfPath(window: string): string | null {
    return this.pdfHelpers.get(window)?.finishedPath ?? null;
  }

  /** Until `allowOpen`, finished documents of the window are not shown: another program asked for them. */
  suppressOpen(window: string): void {
    this.pdfsToSuppressOpen.add(window);
  }

  allowOpen(window: string): void {
    this.pdfsToSuppressOpen.delete(window);
  }

  toString(): string {
    return `MockPrinter ${this.name} (${this.id})`;
  }

  toRecord(): PrinterRecord {
    const { id, name, dpi, running } = this;
    const busy = [...running.values()].some(({ isWaiting }) => !isWaiting);
    const defaultConfig = { ...capabilities, [MOCK_TARGET_PRINTER]: this.targets.list().map(PrinterRecord) };
    return PrinterRecord({ id, name, dpi, busy, defaultConfig });
  }

  async command(): Promise<null> {
    return null;
  }

  async printJob(job: PrintJobRecord, signal = new AbortController().signal, onWait?: OnWait): Promise<void> {
    const window = windowOf(job);
    if (this.running.has(window) || this.toRecord().busy) throw new Error('Mock printJob is busy');
    const running = { isWaiting: false };
    this.running.set(window, running);
    const tellWait: OnWait = (reason) => {
      running.isWaiting = reason !== null;
      onWait?.(reason);
    };
    const stop = () => this.pdfHelpers.get(window)?.stopDrawing();
    signal.addEventListener('abort', stop);
    try {
      await this.print(job, { signal, onWait: tellWait });
    } finally {
      signal.removeEventListener('abort', stop);
      this.running.delete(window);
      if (signal.aborted) this.reset(window);
    }
  }

  private async print(job: PrintJobRecord, following: Following): Promise<void> {
    const { config } = job;
    const helper = this.getPdfHelper(windowOf(job));
    // What an abandoned print left behind must not appear in the next one.
    if (job.isFirstLabel) helper.beginPrint();
    else await helper.catchUp(job.copies < job.totalCopies);
    helper.isInInks = config[COLOR_SPACE] === COLOR_SPACE_CMYK;
    helper.dpi = Number(config[DPI_MODE]) || this.dpi;
    helper.isForPrinter = Boolean(config[MOCK_TARGET_PRINTER]);

    const mode = config[MOCK_MODE] ?? MOCK_MODE_DEFAULT;
    switch (mode) {
      case MOCK_MODE_PRINT:
      case MOCK_MODE_IMAGE_LEGACY:
        return this.printDocument(helper, job, following, () => this.drawPage(helper, job));
      case MOCK_MODE_SHEET:
        return this.printDocument(helper, job, following, () => this.drawOnSheet(helper, job));
      case MOCK_MODE_SAVE:
        return savePng(job);
      case MOCK_MODE_BATCH_PDF:
        return this.saveSheet(helper, job);
      default:
        throw new Error(`Unknown mock mode: ${mode}`);
    }
  }

  private async printDocument(
    helper: PDFHelper,
    job: PrintJobRecord,
    following: Following,
    draw: () => Promise<void>,
  ): Promise<void> {
    // The last label comes again when its document could not be written or printed, and is on it already.
    if (!helper.holdsAll) await draw();
    if (endsDocument(job)) await this.finish(helper, job, following);
  }

  /** One page of the label's size. */
  private async drawPage(helper: PDFHelper, job: PrintJobRecord): Promise<void> {
    const { imageWidth, imageHeight } = job;
    const picture = await helper.pictureOf(job);
    // The page grows on both sides, so that the label moves also where the printer centres the page.
    const shift = Number(job.config.tuneX) || 0;
    const label = pageSizeOf(job, helper.dpi);
    const width = label.width + (2 * Math.abs(shift)) / helper.dpi;
    const page = { ...DefaultSheetLetter, width, height: label.height };
    const document = await helper.newPage(page, designNameOf(job));
    const scale = helper.getLabelScale();
    const box = {
      x: Math.max(2 * shift, 0) * scale,
      y: 0,
      width: imageWidth * scale,
      height: imageHeight * scale,
    };
    drawPicture(document, picture, box);
  }

  private drawOnSheet(helper: PDFHelper, job: PrintJobRecord): Promise<void> {
    return generatePdfSheet(helper, job, designNameOf(job));
  }

  private async finish(helper: PDFHelper, job: PrintJobRecord, following: Following): Promise<void> {
    const path = await helper.finishDocument();
    if (following.signal.aborted) return;
    if (job.config[MOCK_TARGET_PRINTER]) {
      const { id, window, variables, isCommanded } = job;
      const label = { id, window, variables, isCommanded };
      const onTrouble = (text: string) => this.options.onTrouble?.(label, text);
      await this.targets.printPDF(path, helper.sheet, job, { ...following, onTrouble });
      helper.reset();
      return;
    }
    helper.letGo();
    console.info(`mock saved PDF to ${path}`);
    if (!this.pdfsToSuppressOpen.has(windowOf(job))) this.options.openFile(path);
  }

  /** A page full of the one label, as a file of its own. */
  private async saveSheet(helper: PDFHelper, job: PrintJobRecord): Promise<void> {
    await generatePdfSheet(helper, job, designNameOf(job));
    const path = await helper.finishDocument();
    try {
      await saveForUser(job, '.pdf', basename(path), await readFile(path));
    } finally {
      helper.reset();
      await rm(path, { force: true });
    }
  }

  private getPdfHelper(window: string): PDFHelper {
    const known = this.pdfHelpers.get(window);
    if (known) return known;
    const printPage: PrintPage = async (...page) => {
      const { isInInks } = helper;
      const pdf = await this.options.printPage(...page);
      return isInInks ? vectorsInInks(pdf) : pdf;
    };
    const vectors = new VectorLabels(this.options.getFont, printPage);
    const helper = new PDFHelper(`${getAppName()} ${getVersionDevSafe()}`, vectors);
    this.pdfHelpers.set(window, helper);
    return helper;
  }
}

/** In inches. Printers know their papers by exact measures, which whole dots only come near. */
const pageSizeOf = ({ imageWidth, imageHeight, labelSize, config }: PrintJobRecord, dpi: number) => {
  const sizeOf = (measure: number | undefined, dots: number) =>
    config[MOCK_TARGET_PRINTER] && measure && Math.abs(measure * dpi - dots) <= 1 ? measure : dots / dpi;
  return { width: sizeOf(labelSize?.width, imageWidth), height: sizeOf(labelSize?.height, imageHeight) };
};

const savePng = async (job: PrintJobRecord): Promise<void> => {
  const { copies, totalCopies } = job;
  const png = await pngOfLabel(job);
  const extension = totalCopies > 1 ? `-${copies}.png` : '.png';
  await saveForUser(job, extension, previewFileName(designNameOf(job), '.png'), png);
};

const windowOf = (job: PrintJobRecord): string => job.window ?? 'unknown';

/** Windows are named by their design's path. */
const designNameOf = ({ window }: PrintJobRecord): string | null => window && stemOf(window);
