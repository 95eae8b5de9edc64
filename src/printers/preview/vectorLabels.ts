import type { PageFiles } from '../../desktop/main/pagePrinter';
import { fontFace } from '../../model/fontFace';
import type { FontEntry } from '../../model/records';
import { type GetFont, readFontFile } from './fonts';
import { PdfPages } from './pdfPages';
import { PdfPicture } from './pdfPicture';
import { numberOfFile, type VectorPicture, VectorPictures } from './vectorPictures';

/** Prints a page as PDF, with the files that it names. */
export type PrintPage = (html: string, files: PageFiles) => Promise<Uint8Array>;

/** Labels drawn in one go: each call takes as long as several of them. */
const MOST_LABELS = 50;
const MOST_CHARACTERS = 20_000_000;

/** In pixels. Browsers and readers draw no page of any length. */
const LONGEST_SIDE = 4000;
const POINTS_PER_PIXEL = 0.75;

let count = 0;

/** A label as vectors that one document holds once and draws any number of times, as it does with a picture. */
export class VectorLabel {
  readonly label = `Vectors${++count}`;
  obj: PDFKit.PDFKitReference | null = null;

  constructor(
    readonly svg: string,
    readonly pictures: ReadonlyMap<number, VectorPicture>,
    readonly width: number,
    readonly height: number,
    private readonly waiting: VectorLabel[],
  ) {}

  /** Called by the document when it first draws the label. */
  embed(document: PDFKit.PDFDocument): void {
    this.obj = document.ref({});
    this.waiting.push(this);
  }
}

/** The labels of one document, which are drawn a few at a time and at the latest when it ends. */
export class VectorLabels {
  private readonly waiting: VectorLabel[] = [];
  private readonly pictures = new VectorPictures();
  private pages: PdfPages | null = null;

  constructor(
    private readonly getFont: GetFont,
    private readonly printPage: PrintPage,
  ) {}

  add(svg: string, width: number, height: number): VectorLabel {
    const drawing = this.pictures.takeFrom(svg);
    return new VectorLabel(drawing.svg, drawing.pictures, width, height, this.waiting);
  }

  get areMany(): boolean {
    const characters = this.waiting.reduce((sum, { svg }) => sum + svg.length, 0);
    return this.waiting.length >= MOST_LABELS || characters > MOST_CHARACTERS;
  }

  /** Forgets what a dropped document would have held. */
  clear(): void {
    this.waiting.length = 0;
    this.pictures.clear();
    this.pages = null;
  }

  async drawInto(document: PDFKit.PDFDocument): Promise<void> {
    const labels = [...this.waiting];
    if (labels.length === 0) return;
    const fonts = this.fontsOf(labels);
    const pictures = new Map(labels.flatMap((label) => [...label.pictures]));
    const pdf = await this.printPage(pageOf(labels, fonts), async (path) => {
      const picture = pictures.get(numberOfFile(path));
      if (picture) return picture instanceof PdfPicture ? null : picture.file;
      const font = fonts[Number(path.slice('/font/'.length))];
      return font ? readFontFile(font.entry.raw) : null;
    });
    this.pages ??= new PdfPages(document);
    await this.pages.copy(
      pdf,
      labels.map((label) => {
        const { width, height } = sizeOf(label);
        return { reference: label.obj!, width: width * POINTS_PER_PIXEL, height: height * POINTS_PER_PIXEL };
      }),
      (number) => {
        const picture = pictures.get(number);
        if (!(picture instanceof PdfPicture)) return null;
        if (!picture.obj) picture.embed(document);
        return picture.obj;
      },
    );
    // Only now: what could not be drawn waits for the next attempt.
    this.waiting.splice(0, labels.length);
  }

  /** Draws the last ones, and writes what all of them share. */
  async finish(document: PDFKit.PDFDocument): Promise<void> {
    await this.drawInto(document);
    this.pages?.finish();
  }

  private fontsOf(labels: readonly VectorLabel[]): Font[] {
    const families = labels.flatMap(({ svg }) =>
      Array.from(svg.matchAll(/font-family(?:="|: *)'?([^'";]+)/g), (match) => match[1]!),
    );
    return [...new Set(families)].flatMap((family) => {
      const entry = this.getFont(family);
      return entry ? [{ family, entry }] : [];
    });
  }
}

interface Font {
  readonly family: string;
  readonly entry: FontEntry;
}

/** The label's place on its page, in pixels: a dot is one, unless the page would be too long. */
const sizeOf = (label: VectorLabel): { scale: number; width: number; height: number } => {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(label.width, label.height));
  return { scale, width: label.width * scale, height: label.height * scale };
};

/** One page for each label. Styles and names inside one mean nothing to the others. */
const pageOf = (labels: readonly VectorLabel[], fonts: readonly Font[]): string => {
  const faces = fonts.map(({ family, entry }, number) => {
    const { weight, style } = fontFace(entry);
    return `@font-face{font-family:${JSON.stringify(family)};src:url(/font/${number});font-weight:${weight};font-style:${style}}`;
  });
  const pages = labels.map((label, number) => {
    const { scale, width, height } = sizeOf(label);
    // Pages are whole points long.
    const [pageWidth, pageHeight] = [width, height].map((side) => Math.ceil(side / 4) * 4);
    return (
      `<style>@page p${number}{size:${pageWidth}px ${pageHeight}px;margin:0}</style>` +
      `<div style="page:p${number};width:${width}px;height:${height}px"><template shadowrootmode="open">` +
      `<style>:host>svg{display:block;transform-origin:0 0;transform:scale(${scale})}</style>` +
      `${label.svg}</template></div>`
    );
  });
  const common = 'body{margin:0}div{overflow:hidden;break-after:page}div:last-child{break-after:auto}';
  return `<!doctype html><style>${faces.join('')}${common}</style><body>${pages.join('')}`;
};
