import { promisify } from 'node:util';
import { deflate } from 'node:zlib';
import { COLOR_MODE, COLOR_MODE_FULL, COLOR_SPACE, COLOR_SPACE_CMYK } from '../../model/constants';
import { pictureQuality } from '../../model/labelForPrinter';
import { compressedDotsOf } from '../../model/main/printJobTransfer';
import { printJobPixels } from '../../model/printJobPixels';
import type { PrintJobRecord } from '../../model/records';
import { imageDataToJpegBuffer } from '../pictures/jpeg';

const compress = promisify(deflate);

/** A place on a page, in points. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** How a PDF stores a picture: the entries of its dictionary, its data, and how opaque each dot is. */
export interface Stored {
  readonly entries: Readonly<Record<string, unknown>>;
  readonly data: Uint8Array;
  readonly alpha?: Pick<Stored, 'entries' | 'data'>;
}

/** What a document holds once and draws any number of times. */
interface Drawing {
  readonly label: string;
  readonly obj: PDFKit.PDFKitReference | null;
  /** Called by the document when it first draws it. */
  embed(document: PDFKit.PDFDocument): void;
}

let count = 0;

/** A label's picture that one document holds once and draws any number of times. */
export class PdfPicture {
  readonly label = `Label${++count}`;
  obj: PDFKit.PDFKitReference | null = null;

  constructor(
    readonly width: number,
    readonly height: number,
    private stored: Stored | null,
  ) {}

  /** The same for another document. This one must not have been embedded. */
  again(): PdfPicture {
    return new PdfPicture(this.width, this.height, this.stored);
  }

  /** Called by the document when it first draws the picture. */
  embed(document: PDFKit.PDFDocument): void {
    const { entries, data, alpha } = this.stored!;
    const SMask = alpha && this.write(document, alpha.entries, alpha.data);
    this.obj = this.write(document, { ...entries, ...(SMask && { SMask }) }, data);
    this.stored = null;
  }

  private write(document: PDFKit.PDFDocument, entries: object, data: Uint8Array): PDFKit.PDFKitReference {
    const size = { Width: this.width, Height: this.height };
    const reference = document.ref({ Type: 'XObject', Subtype: 'Image', ...size, ...entries });
    reference.end(data);
    return reference;
  }
}

/** The picture of a job that has one, ready for a document. */
export const pdfPictureOf = async (job: PrintJobRecord): Promise<PdfPicture> =>
  new PdfPicture(job.imageWidth, job.imageHeight, await store(job));

export const drawPicture = (document: PDFKit.PDFDocument, picture: Drawing, box: Box): void => {
  const { x, y, width, height } = box;
  // The library takes any object that can embed itself; its types only know files and bytes.
  document.image(picture as unknown as string, x, y, { width, height });
};

const store = async (job: PrintJobRecord): Promise<Stored> => {
  const { jpeg, dots, photos, imageWidth: width, imageHeight: height, config } = job;
  if (jpeg) return { entries: rgbJpegEntries, data: jpeg };
  if (dots && config[COLOR_MODE] !== COLOR_MODE_FULL)
    return { entries: stencilEntries, data: compressedDotsOf(dots) ?? (await compress(dots)) };
  const cmyk = config[COLOR_SPACE] === COLOR_SPACE_CMYK;
  const quality = pictureQuality(config);
  const data = await imageDataToJpegBuffer(printJobPixels(job)!, width, height, quality, cmyk, photos);
  return { entries: cmyk ? cmykEntries : rgbJpegEntries, data };
};

/** Ink is painted, paper stays what lies below it. */
const stencilEntries = { ImageMask: true, BitsPerComponent: 1, Decode: [1, 0], Filter: 'FlateDecode' };
const rgbJpegEntries = { ColorSpace: 'DeviceRGB', BitsPerComponent: 8, Filter: 'DCTDecode' };
// JPEG files hold CMYK inverted.
const cmykEntries = {
  ColorSpace: 'DeviceCMYK',
  BitsPerComponent: 8,
  Filter: 'DCTDecode',
  Decode: [1, 0, 1, 0, 1, 0, 1, 0],
};
