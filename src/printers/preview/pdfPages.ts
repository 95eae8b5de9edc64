import { createHash } from 'node:crypto';
import type { PDFObject, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import { forgetOldest } from '../../lib/forgetOldest';
import { numberOfStandIn, STAND_IN } from './vectorPictures';

/** What a page of another document becomes: a drawing of that many points from the page's top left corner. */
interface PageCopy {
  /** Counts from 0. */
  readonly page: number;
  readonly reference: PDFKit.PDFKitReference;
  readonly width: number;
  readonly height: number;
}

/** What one pass of the browser has made. */
export interface DrawnPages {
  readonly pdf: Uint8Array;
  readonly pageCount: number;
}

/** Gives what comes in place of a stand-in. */
type PictureOf = (number: number) => PDFKit.PDFKitReference | null;

/**
 * Writes the pages of PDFs into a document as drawings, which are placed there as pictures are. Fonts and pictures that
 * come again stand there once.
 */
export class PdfPages {
  private readonly streams = new Map<string, PDFKit.PDFKitReference>();

  constructor(private readonly document: PDFKit.PDFDocument) {}

  async copy(
    { pdf, pageCount }: DrawnPages,
    copies: readonly PageCopy[],
    pictureOf: PictureOf,
  ): Promise<void> {
    const { document, streams } = this;
    const library = await import('@cantoo/pdf-lib');
    const { PDFArray, PDFBool, PDFDict, PDFHexString, PDFName, PDFNumber, PDFRawStream, PDFRef, PDFString } =
      library;
    const source = await library.PDFDocument.load(pdf, { updateMetadata: false });
    if (source.getPageCount() !== pageCount) throw new Error('The vectors could not be drawn.');
    const known = new Map<PDFRef, PDFKit.PDFKitReference>();

    /** In the form that the document's own library writes. */
    const convert = (value: unknown): unknown => {
      if (value instanceof PDFRef) return known.get(value) ?? copyObject(value);
      if (value instanceof PDFArray) return value.asArray().map(convert);
      if (value instanceof PDFDict)
        return Object.fromEntries(value.entries().map(([name, entry]) => [convert(name), convert(entry)]));
      if (value instanceof PDFName) return value.asString().slice(1);
      if (value instanceof PDFNumber) return value.asNumber();
      if (value instanceof PDFBool) return value.asBoolean();
      if (value instanceof PDFString || value instanceof PDFHexString) return value.asBytes();
      return null;
    };

    const decode = (stream: PDFObject | undefined): Uint8Array =>
      library.decodePDFRawStream(source.context.lookup(stream) as PDFRawStream).decode();

    const pictureAt = (stream: PDFRawStream): PDFKit.PDFKitReference | null => {
      const { dict } = stream;
      const [width, height] = ['Width', 'Height'].map((side) => convert(dict.get(PDFName.of(side))));
      if (width !== STAND_IN.width || height !== STAND_IN.height) return null;
      const number = numberOfStandIn(decode(stream));
      return number === null ? null : pictureOf(number);
    };

    const copyStream = (stream: PDFRawStream): PDFKit.PDFKitReference => {
      const data = convert(stream.dict);
      const key = keyOf(data, stream.contents);
      const reference = streams.get(key) ?? document.ref({});
      if (!streams.has(key)) write(reference, data, stream.contents);
      streams.set(key, reference);
      forgetOldest(streams);
      return reference;
    };

    const copyObject = (original: PDFRef): PDFKit.PDFKitReference => {
      const value = source.context.lookup(original);
      if (value instanceof PDFRawStream) {
        const copy = pictureAt(value) ?? copyStream(value);
        known.set(original, copy);
        return copy;
      }
      const reference = document.ref({});
      known.set(original, reference);
      if (value instanceof PDFDict) copyTexts(value.get(PDFName.of('ToUnicode')));
      write(reference, convert(value));
      return reference;
    };

    /** What the letters of a font read as. */
    const copyTexts = (table: PDFObject | undefined): void => {
      if (!(table instanceof PDFRef)) return;
      const reference = document.ref({});
      known.set(table, reference);
      reference.end(Buffer.from(withWholeSigns(Buffer.from(decode(table)).toString('latin1'))));
    };

    const drawings = copies.map(({ page }) => decode(source.getPage(page).node.Contents()));
    const forms = copies.map(({ width, height, page: number }) => {
      const page = source.getPage(number);
      const top = page.getHeight();
      return {
        Type: 'XObject',
        Subtype: 'Form',
        BBox: [0, top - height, width, top],
        // Pictures fill a square of one point, which is then stretched to their place.
        Matrix: [1 / width, 0, 0, 1 / height, 0, 1 - top / height],
        Resources: convert(page.node.Resources()),
      };
    });
    // Only now: of pages that can't be copied none is written, and all may come again.
    for (const [number, { reference }] of copies.entries()) write(reference, forms[number], drawings[number]);
  }
}

/** Fonts have one letter for 月 and for the part of other signs that is written so. Browsers name the part. */
const withWholeSigns = (texts: string): string =>
  texts.replace(/(?<=^<[\da-f]+> <)2f[\da-d][\da-f](?=>$)/gim, (part) =>
    String.fromCharCode(Number.parseInt(part, 16)).normalize('NFKC').charCodeAt(0).toString(16),
  );

const keyOf = (data: unknown, contents: Uint8Array): string =>
  createHash('sha1')
    .update(JSON.stringify(data, (_, value) => (isReference(value) ? String(value) : value)))
    .update(contents)
    .digest('base64');

const isReference = (value: unknown): boolean =>
  typeof (value as PDFKit.PDFKitReference | null)?.end === 'function';

const write = (reference: PDFKit.PDFKitReference, data: unknown, content?: Uint8Array): void => {
  const isPacked = (data as { Filter?: unknown } | null)?.Filter !== undefined;
  Object.assign(reference, { data, compress: !isPacked });
  reference.end(content);
};
