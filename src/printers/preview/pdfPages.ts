import type { PDFObject, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';

/** What a page of another document becomes: a drawing of that many points from the page's top left corner. */
export interface PageCopy {
  readonly reference: PDFKit.PDFKitReference;
  readonly width: number;
  readonly height: number;
}

/** Writes the pages of a PDF into a document as drawings, which are placed there as pictures are. */
export const copyPages = async (
  pdf: Uint8Array,
  document: PDFKit.PDFDocument,
  copies: readonly PageCopy[],
): Promise<void> => {
  const library = await import('@cantoo/pdf-lib');
  const { PDFArray, PDFBool, PDFDict, PDFHexString, PDFName, PDFNumber, PDFRawStream, PDFRef, PDFString } =
    library;
  const source = await library.PDFDocument.load(pdf, { updateMetadata: false });
  if (source.getPageCount() !== copies.length) throw new Error('The vectors could not be drawn.');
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

  const copyObject = (original: PDFRef): PDFKit.PDFKitReference => {
    const reference = document.ref({});
    known.set(original, reference);
    const value = source.context.lookup(original);
    if (value instanceof PDFRawStream) write(reference, convert(value.dict), value.contents);
    else write(reference, convert(value));
    return reference;
  };

  const decode = (stream: PDFObject | undefined): Uint8Array =>
    library.decodePDFRawStream(source.context.lookup(stream) as PDFRawStream).decode();

  for (const [number, { reference, width, height }] of copies.entries()) {
    const page = source.getPage(number);
    const contents = page.node.Contents();
    const drawing = contents instanceof PDFArray ? contents.asArray().map(decode) : [decode(contents)];
    const top = page.getHeight();
    const form = {
      Type: 'XObject',
      Subtype: 'Form',
      BBox: [0, top - height, width, top],
      // Pictures fill a square of one point, which is then stretched to their place.
      Matrix: [1 / width, 0, 0, 1 / height, 0, 1 - top / height],
      Resources: convert(page.node.Resources()),
    };
    write(reference, form, Buffer.concat(drawing));
  }
};

const write = (reference: PDFKit.PDFKitReference, data: unknown, content?: Uint8Array): void => {
  const isPacked = (data as { Filter?: unknown } | null)?.Filter !== undefined;
  Object.assign(reference, { data, compress: !isPacked });
  reference.end(content);
};
