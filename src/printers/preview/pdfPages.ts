import { createHash } from 'node:crypto';
import type { PDFDict, PDFObject, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import { forgetOldest } from '../../lib/forgetOldest';
import { DocumentFonts } from './pdfFonts';
import { correctTexts, noteLetters, readTexts, type ShownLetters, writeTexts } from './pdfTexts';
import { TrueTypeParts } from './trueTypeParts';
import { numberOfStandIn, STAND_IN } from './vectorPictures';

/** What a page of another document becomes: a drawing of that many points from the page's top left corner. */
export interface PageCopy {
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
export type PictureOf = (number: number) => PDFKit.PDFKitReference | null;

/** A font as the pages that are copied show it. */
interface ShownFont {
  readonly bytes: number;
  readonly shown: ShownLetters;
}

/**
 * Writes the pages of PDFs into a document as drawings, which are placed there as pictures are. Fonts and pictures that
 * come again stand there once.
 */
export class PdfPages {
  private readonly fonts: DocumentFonts;
  private readonly streams = new Map<string, PDFKit.PDFKitReference>();

  constructor(private readonly document: PDFKit.PDFDocument) {
    this.fonts = new DocumentFonts(document);
  }

  /** Called once, after the last page. */
  finish(): void {
    this.fonts.finish();
  }

  async copy(
    { pdf, pageCount }: DrawnPages,
    copies: readonly PageCopy[],
    pictureOf: PictureOf,
  ): Promise<void> {
    const { document, fonts, streams } = this;
    const library = await import('@cantoo/pdf-lib');
    const { PDFArray, PDFBool, PDFDict, PDFHexString, PDFName, PDFNumber, PDFRawStream, PDFRef, PDFString } =
      library;
    const source = await library.PDFDocument.load(pdf, { updateMetadata: false });
    if (source.getPageCount() !== pageCount) throw new Error('The vectors could not be drawn.');
    const known = new Map<PDFRef, PDFKit.PDFKitReference>();
    const shownFonts = new Map<PDFRef, ShownFont>();

    const entryOf = (dict: PDFDict | undefined, name: string) => dict?.lookup(PDFName.of(name));
    const dictOf = (dict: PDFDict | undefined, name: string) => {
      const entry = entryOf(dict, name);
      return entry instanceof PDFDict ? entry : undefined;
    };
    const nameOf = (dict: PDFDict | undefined, name: string) => {
      const entry = entryOf(dict, name);
      return entry instanceof PDFName ? entry.decodeText() : undefined;
    };
    const numberOf = (dict: PDFDict | undefined, name: string) => {
      const entry = entryOf(dict, name);
      return entry instanceof PDFNumber ? entry.asNumber() : undefined;
    };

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
      const { width, height } = STAND_IN;
      if (numberOf(stream.dict, 'Width') !== width || numberOf(stream.dict, 'Height') !== height) return null;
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
      const data = convert(value);
      const font = shownFonts.get(original);
      if (font && value instanceof PDFDict)
        Object.assign(data as object, { ToUnicode: textsOf(value, font) });
      write(reference, data);
      return reference;
    };

    /** What the letters of a font that the document has for these pages alone read as. */
    const textsOf = (font: PDFDict, { bytes, shown }: ShownFont): PDFKit.PDFKitReference => {
      const texts = readTexts(latin1(decode(font.get(PDFName.of('ToUnicode')))));
      correctTexts(texts, shown);
      const reference = document.ref({});
      reference.end(Buffer.from(writeTexts(texts, bytes)));
      return reference;
    };

    const takeFont = (original: PDFRef, font: PDFDict): void => {
      if (!(entryOf(font, 'ToUnicode') instanceof PDFRawStream)) return;
      const isComposite = nameOf(font, 'Subtype') === 'Type0';
      const shared = isComposite && shareFont(font);
      if (shared) known.set(original, shared.reference);
      const shown = shared ? shared.shown : { plain: new Set<number>(), told: new Map() };
      shownFonts.set(original, { bytes: isComposite ? 2 : 1, shown });
    };

    const shareFont = (font: PDFDict) => {
      const [letters] = (entryOf(font, 'DescendantFonts') as typeof PDFArray.prototype).asArray();
      const descendant = source.context.lookup(letters, PDFDict);
      const descriptor = dictOf(descendant, 'FontDescriptor');
      const file = entryOf(descriptor, 'FontFile2');
      const parts = file instanceof PDFRawStream && TrueTypeParts.of(Buffer.from(decode(file)));
      if (!parts || !descriptor || nameOf(font, 'Encoding') !== 'Identity-H') return null;
      const texts = readTexts(latin1(decode(font.get(PDFName.of('ToUnicode')))));
      const listed = widthsOf(convert(entryOf(descendant, 'W')));
      const usual = numberOf(descendant, 'DW') ?? 1000;
      const widths = new Map(
        [...parts.letters, ...texts.keys()].map((one) => [one, listed.get(one) ?? usual]),
      );
      const name = (nameOf(font, 'BaseFont') ?? '').replace(/^[A-Z]{6}\+/, '');
      const { FontFile2: _, ...description } = Object.fromEntries(
        descriptor
          .entries()
          .filter(([, entry]) => !(entry instanceof PDFRef))
          .map(([key, entry]) => [key.decodeText(), convert(entry)]),
      );
      return fonts.add({ name, parts, texts, widths, descriptor: description });
    };

    const note = (drawing: Uint8Array, resources: PDFDict | undefined): void => {
      const names = dictOf(resources, 'Font');
      noteLetters(latin1(drawing), (name) => {
        const font = names?.get(PDFName.of(name));
        return font instanceof PDFRef ? shownFonts.get(font) : undefined;
      });
    };

    for (const [reference, value] of source.context.enumerateIndirectObjects())
      if (value instanceof PDFDict && nameOf(value, 'Type') === 'Font') takeFont(reference, value);
    for (const [, value] of source.context.enumerateIndirectObjects())
      if (value instanceof PDFRawStream && nameOf(value.dict, 'Subtype') === 'Form')
        note(decode(value), dictOf(value.dict, 'Resources'));
    const drawings = copies.map(({ page }) => {
      const { node } = source.getPage(page);
      const contents = node.Contents();
      const drawing = Buffer.concat(
        contents instanceof PDFArray ? contents.asArray().map(decode) : [decode(contents)],
      );
      note(drawing, node.Resources());
      return drawing;
    });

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

/** The width of each letter, out of a list of "first [width, width, ...]" and "first last width". */
const widthsOf = (list: unknown): Map<number, number> => {
  const widths = new Map<number, number>();
  if (!Array.isArray(list)) return widths;
  for (let at = 0; at < list.length; ) {
    const [first, next, width] = list.slice(at, at + 3);
    if (Array.isArray(next)) {
      for (const [index, one] of next.entries()) widths.set(first + index, one);
      at += 2;
    } else {
      for (let letter = first; letter <= next; letter++) widths.set(letter, width);
      at += 3;
    }
  }
  return widths;
};

const keyOf = (data: unknown, contents: Uint8Array): string =>
  createHash('sha1')
    .update(JSON.stringify(data, (_, value) => (isReference(value) ? String(value) : value)))
    .update(contents)
    .digest('base64');

const isReference = (value: unknown): boolean =>
  typeof (value as PDFKit.PDFKitReference | null)?.end === 'function';

const latin1 = (bytes: Uint8Array): string => Buffer.from(bytes).toString('latin1');

const write = (reference: PDFKit.PDFKitReference, data: unknown, content?: Uint8Array): void => {
  const isPacked = (data as { Filter?: unknown } | null)?.Filter !== undefined;
  Object.assign(reference, { data, compress: !isPacked });
  reference.end(content);
};
