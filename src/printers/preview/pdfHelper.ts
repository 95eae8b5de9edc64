import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setImmediate } from 'node:timers/promises';
import type { PrintJobRecord } from '../../model/records';
import { DefaultSheetLetter, type SheetGeometry } from '../../model/sheets';
import { type PdfPicture, pdfPictureOf } from './pdfPicture';
import { previewFileName, previewFolder } from './previewFiles';
import type { VectorLabel, VectorLabels } from './vectorLabels';

const POINTS_PER_INCH = 72;

/** What a document may hold back from its file. */
const MOST_PENDING_BYTES = 1_000_000;

type LabelPicture = PdfPicture | VectorLabel;

interface OpenDocument {
  readonly document: PDFKit.PDFDocument;
  /** The same document as the stream that it is. */
  readonly stream: Readable;
  readonly path: string;
  /** Settles when the file is complete, or as soon as writing it fails. */
  readonly written: Promise<void>;
}

/** The PDF document of one window: it stays open while more labels of a print follow. */
export class PDFHelper {
  sheet: SheetGeometry = DefaultSheetLetter;
  /** Dots per inch of the label pictures. */
  dpi = 203;
  /** Places used on the current page. */
  counter = 0;
  /** The finished file of the last print; null until its last label is written. */
  finishedPath: string | null = null;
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

  /** Drops an unfinished document, whose file may be large. */
  reset(): void {
    if (this.open) void remove(this.open);
    this.close();
    this.finishedPath = null;
  }

  /** The open document, or a new one with a first page of the sheet's size. */
  async getDocument(sheet: SheetGeometry, designName: string | null): Promise<PDFKit.PDFDocument> {
    if (!this.open) return this.newPage(sheet, designName);
    await this.catchUp(this.open);
    this.sheet = sheet;
    return this.open.document;
  }

  /** A further page of the sheet's size, in a new document when none is open. */
  async newPage(sheet: SheetGeometry, designName: string | null): Promise<PDFKit.PDFDocument> {
    if (this.open) await this.catchUp(this.open);
    else this.open = await this.openDocument(designName);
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
  async pictureOf(job: PrintJobRecord): Promise<LabelPicture | null> {
    const { dots, image, svg, imageWidth, imageHeight } = job;
    const content = dots ?? image ?? svg;
    if (!content) return null;
    if (this.last?.content !== content) {
      const isSvg = typeof content === 'string';
      const picture = isSvg ? this.vectors.add(content, imageWidth, imageHeight) : await pdfPictureOf(job);
      this.last = { content, picture };
    }
    return this.last.picture;
  }

  /** Gives the path once the file is complete. */
  async finishDocument(): Promise<string> {
    const { document, path, written } = this.open!;
    await this.drawVectors(this.open!);
    document.end();
    // A document that could not be written stays open, so that trying its last label again fails again.
    await written;
    this.close();
    this.finishedPath = path;
    return path;
  }

  /** Lets the file and the rest of the program have their turn, and fails when the document can't be completed. */
  private async catchUp(open: OpenDocument): Promise<void> {
    const { stream, written } = open;
    if (this.vectors.areMany) await this.drawVectors(open);
    do await setImmediate();
    while (stream.readableLength > MOST_PENDING_BYTES && !stream.destroyed);
    if (stream.destroyed) await written;
  }

  private async drawVectors({ document, stream }: OpenDocument): Promise<void> {
    try {
      await this.vectors.drawInto(document);
    } catch (error) {
      stream.destroy(error as Error);
      throw error;
    }
  }

  private close(): void {
    this.vectors.clear();
    this.open = null;
    this.last = null;
    this.counter = 0;
  }

  private async openDocument(designName: string | null): Promise<OpenDocument> {
    const path = join(await previewFolder(), previewFileName(designName, '.pdf'));
    // Loaded late: reading it takes longer than the whole rest of the start.
    const { default: PDFDocument } = await import('pdfkit');
    const document = new PDFDocument({
      autoFirstPage: false,
      margin: 0,
      pdfVersion: '1.4',
      info: { Title: 'Label PDF', Author: 'Tavrel User', Creator: this.producer, Producer: this.producer },
    });
    const stream = document as unknown as Readable;
    const written = pipeline(stream, createWriteStream(path, { flags: 'wx' }));
    // Whoever finishes the document hears of a failure; a dropped one has nobody left to tell.
    written.catch(() => {});
    return { document, stream, path, written };
  }
}

const remove = async ({ stream, path, written }: OpenDocument): Promise<void> => {
  stream.destroy();
  await written.catch(() => {});
  await rm(path, { force: true }).catch((error: Error) => console.warn(`PDFHelper: ${error.message}`));
};
