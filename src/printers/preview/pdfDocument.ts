import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { setImmediate } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { forgetTemporary, temporaryPath } from '../../desktop/main/temporaryFiles';
import type { PrintJobRecord } from '../../model/records';
import { DefaultSheetLetter, type SheetGeometry } from '../../model/sheets';
import { DocumentFile } from './documentFile';
import { type PdfPicture, pdfPictureOf } from './pdfPicture';
import { previewFileName, previewFolder } from './previewFiles';
import type { VectorLabel, VectorLabels } from './vectorLabels';

const POINTS_PER_INCH = 72;

/** What a document may hold back from its file. */
const MOST_PENDING_BYTES = 1_000_000;

export type LabelPicture = PdfPicture | VectorLabel;

interface OpenDocument {
  readonly document: PDFKit.PDFDocument;
  readonly file: DocumentFile;
}

/** The PDF document of one window: it stays open while more labels of a print follow. */
export class PDFHelper {
  sheet: SheetGeometry = DefaultSheetLetter;
  /** Its document goes to a printer and no further. */
  isForPrinter = false;
  /** It is for a print shop. */
  isInInks = false;
  /** Dots per inch of the label pictures. */
  dpi = 203;
  /** Places used on the current page. */
  counter = 0;
  /** The finished file of the last print; null until its last label is written. */
  finishedPath: string | null = null;
  /** All labels are on the document. It lacks only what could not be written, or waits for its printer. */
  holdsAll = false;
  private hasEnded = false;
  private open: OpenDocument | null = null;
  private last: { readonly content: Uint8Array | string; readonly picture: LabelPicture } | null = null;

  constructor(
    private readonly producer: string,
    private readonly vectors: VectorLabels,
  ) {}

  /** Points in one inch of the sheet. */
  get scaledPDFDPI(): number {
    return POINTS_PER_INCH * this.sheet.scale;
  }

  /** Points in one dot of a label. */
  getLabelScale(): number {
    return this.scaledPDFDPI / this.dpi;
  }

  /** Nothing of earlier prints is used any more, also not what was drawn ahead for them: it may be in other colours. */
  beginPrint(): void {
    this.stopDrawing();
    this.reset();
  }

  /** Drops a document that is not finished, or that no printer has to read any more. */
  reset(): void {
    void this.open?.file.remove();
    if (!this.open && this.holdsAll && this.finishedPath) removeTemporary(this.finishedPath);
    this.close();
    this.letGo();
    this.finishedPath = null;
  }

  /** What is being drawn at this moment is not waited for any more. */
  stopDrawing(): void {
    this.vectors.stop();
  }

  /** The finished document belongs to the user. */
  letGo(): void {
    this.holdsAll = false;
  }

  /**
   * Lets the file and the rest of the program have their turn. Fails when the disk is full, unless the label is
   * drawn in part: trying it again would draw that part twice.
   */
  async catchUp(isInLabel: boolean): Promise<void> {
    await setImmediate();
    if (!this.open) return;
    const { document, file } = this.open;
    try {
      await this.vectors.catchUp(document);
      if (file.pendingBytes > MOST_PENDING_BYTES) await file.write();
    } catch (error) {
      if (!isInLabel) throw error;
    }
  }

  /** The open document, or a new one with a first page of the sheet's size. */
  async getDocument(sheet: SheetGeometry, designName: string | null): Promise<PDFKit.PDFDocument> {
    if (!this.open) return this.newPage(sheet, designName);
    this.sheet = sheet;
    return this.open.document;
  }

  /** A further page of the sheet's size, in a new document when none is open. */
  async newPage(sheet: SheetGeometry, designName: string | null): Promise<PDFKit.PDFDocument> {
    this.open ??= await this.openDocument(designName);
    this.sheet = sheet;
    this.addPage();
    return this.open.document;
  }

  addPage(): void {
    const { width, height } = this.sheet;
    const size = [width * this.scaledPDFDPI, height * this.scaledPDFDPI];
    this.open!.document.addPage({ size, margin: 0 });
    this.counter = 0;
  }

  /** The job's picture; the copies of a label share one. */
  async pictureOf(job: PrintJobRecord): Promise<LabelPicture> {
    const { dots, changes, jpeg, svg, imageWidth, imageHeight } = job;
    const content = dots ?? changes ?? jpeg ?? svg;
    if (!content) throw new Error('imageData null');
    if (this.last?.content !== content) {
      const isSvg = typeof content === 'string';
      if (isSvg && job.ahead?.length) await this.vectors.drawAhead([job, ...job.ahead]);
      const picture = await (isSvg ? this.vectors.add(content, imageWidth, imageHeight) : pdfPictureOf(job));
      this.last = { content, picture };
    }
    return this.last.picture;
  }

  /** Gives the path once the file is complete. A document that could not be written waits for the next attempt. */
  async finishDocument(): Promise<string> {
    if (!this.open) return this.finishedPath!;
    const { document, file } = this.open;
    this.holdsAll = true;
    await this.vectors.finish(document);
    if (!this.hasEnded) document.end();
    this.hasEnded = true;
    await file.finish();
    this.close();
    this.finishedPath = file.path;
    return file.path;
  }

  private close(): void {
    if (this.open) countDocuments(-1);
    this.vectors.clear();
    this.open = null;
    this.hasEnded = false;
    this.last = null;
    this.counter = 0;
  }

  private async openDocument(designName: string | null): Promise<OpenDocument> {
    const path = this.isForPrinter
      ? temporaryPath('pdf')
      : join(await previewFolder(), previewFileName(designName, '.pdf'));
    // Loaded late: reading it takes longer than the whole rest of the start.
    const { default: PDFDocument } = await import('pdfkit');
    const document = new PDFDocument({
      autoFirstPage: false,
      margin: 0,
      pdfVersion: '1.4',
      info: { Title: 'Label PDF', Author: 'Tavrel User', Creator: this.producer, Producer: this.producer },
    });
    const file = await DocumentFile.create(path, document as unknown as Readable);
    countDocuments(1);
    return { document, file };
  }
}

let openDocuments = 0;

/** What documents are made of is soon forgotten: while there are any, it doesn't first fill thirty megabytes. */
const countDocuments = (change: 1 | -1): void => {
  openDocuments += change;
  setFlagsFromString(`--semi-space-growth-factor=${openDocuments > 0 ? 1 : 2}`);
};

const removeTemporary = (path: string): void => {
  rm(path, { force: true }).then(
    () => forgetTemporary(path),
    (error: Error) => console.warn(`PDFHelper: ${error.message}`),
  );
};
