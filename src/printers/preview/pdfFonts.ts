import { correctTexts, type LetterTexts, type ShownLetters, writeTexts } from './pdfTexts';
import type { TrueTypeParts } from './trueTypeParts';

/** What one pass of the browser tells of a font: the letters that its pages show, each by its number in the whole font. */
export interface FontPart {
  readonly name: string;
  readonly parts: TrueTypeParts;
  readonly texts: LetterTexts;
  readonly widths: ReadonlyMap<number, number>;
  readonly descriptor: Readonly<Record<string, unknown>>;
}

/** A font whose letters come pass by pass, and which the document holds once. */
export interface DocumentFont extends FontPart {
  readonly reference: PDFKit.PDFKitReference;
  readonly shown: ShownLetters;
  readonly texts: LetterTexts;
  readonly widths: Map<number, number>;
}

/** The fonts of one document's vectors. */
export class DocumentFonts {
  private fonts: DocumentFont[] = [];

  constructor(private readonly document: PDFKit.PDFDocument) {}

  /** The document's font that the part belongs to. */
  add(part: FontPart): DocumentFont {
    const known = this.fonts.find(({ name, parts }) => name === part.name && parts.add(part.parts));
    if (!known) {
      const shown = { plain: new Set<number>(), told: new Map<number, string>() };
      const font = { ...part, widths: new Map(part.widths), reference: this.document.ref({}), shown };
      this.fonts.push(font);
      return font;
    }
    for (const [letter, width] of part.widths) known.widths.set(letter, width);
    for (const [letter, text] of part.texts) known.texts.set(letter, text);
    return known;
  }

  /** Writes them, once no further page comes. */
  finish(): void {
    for (const [index, font] of this.fonts.entries()) this.write(font, `${prefixOf(index)}+${font.name}`);
    this.fonts = [];
  }

  private write({ reference, parts, texts, widths, shown, descriptor }: DocumentFont, name: string): void {
    correctTexts(texts, shown);
    const program = parts.write();
    const FontFile2 = this.stream({ Length1: program.length }, program);
    const common = { Type: 'Font', BaseFont: name };
    const letters = {
      ...common,
      Subtype: 'CIDFontType2',
      CIDSystemInfo: { Registry: textOf('Adobe'), Ordering: textOf('Identity'), Supplement: 0 },
      CIDToGIDMap: 'Identity',
      FontDescriptor: this.object({ ...descriptor, FontName: name, FontFile2 }),
      DW: 0,
      W: [...widths].sort(([a], [b]) => a - b).flatMap(([letter, width]) => [letter, [width]]),
    };
    Object.assign(reference.data, {
      ...common,
      Subtype: 'Type0',
      Encoding: 'Identity-H',
      DescendantFonts: [this.object(letters)],
      ToUnicode: this.stream({}, Buffer.from(writeTexts(texts, 2))),
    });
    reference.end(undefined);
  }

  private object(data: object): PDFKit.PDFKitReference {
    const reference = this.document.ref(data);
    reference.end(undefined);
    return reference;
  }

  private stream(data: object, content: Uint8Array): PDFKit.PDFKitReference {
    const reference = this.document.ref(data);
    reference.end(content);
    return reference;
  }
}

/** Six letters say that a font is there in part, and which part. */
const prefixOf = (index: number): string =>
  Array.from({ length: 6 }, (_, place) =>
    String.fromCharCode(65 + (Math.floor(index / 26 ** place) % 26)),
  ).join('');

/** A string of letters to the document's library, which takes plain ones for names. */
const textOf = (text: string): object => new String(text);
