import type { PageFiles, PageLimits } from '../../desktop/main/pagePrinter';
import { ellipsisLength } from '../../lib/texts';
import { fontFace } from '../../model/fontFace';
import type { FontEntry, PrintJobRecord } from '../../model/records';
import { type GetFont, readFontFile } from './fonts';
import { type DrawnPages, PdfPages } from './pdfPages';
import { PdfPicture } from './pdfPicture';
import { numberOfFile, VectorPictures, type WithoutPictures } from './vectorPictures';

/** Prints a page as PDF, with the files that it names. */
export type PrintPage = (html: string, files: PageFiles, limits?: PageLimits) => Promise<Uint8Array>;

/** Labels drawn in one go: each call takes as long as several of them. */
const MOST_LABELS = 50;
const MOST_BYTES = 20_000_000;

/** Passes drawn at the same time. */
const MOST_PASSES = 2;

/** How long a few labels may take, one of which took too long with others. */
const PART_MS = 20_000;

/** In pixels. Browsers and readers draw no page of any length. */
const LONGEST_SIDE = 4000;
const POINTS_PER_PIXEL = 0.75;

let count = 0;

/** A label of a pass that began before its document did. */
interface EarlyLabel {
  readonly drawing: WithoutPictures;
  readonly page: number;
  readonly drawn: Promise<DrawnPages>;
}

interface EarlyPass {
  /** By their vectors. */
  readonly labels: ReadonlyMap<string, EarlyLabel>;
  readonly stopping: AbortController;
}

/** A label as vectors that one document holds once and draws any number of times, as it does with a picture. */
export class VectorLabel {
  readonly label = `Vectors${++count}`;
  obj: PDFKit.PDFKitReference | null = null;
  isDone = false;

  constructor(
    readonly drawing: WithoutPictures,
    readonly width: number,
    readonly height: number,
    private readonly waiting: VectorLabel[] = [],
    readonly early?: EarlyLabel,
  ) {}

  /** Called by the document when it first draws the label. */
  embed(document: PDFKit.PDFDocument): void {
    this.obj = document.ref({});
    this.waiting.push(this);
  }
}

interface Pass {
  readonly labels: readonly VectorLabel[];
  readonly drawn: Promise<DrawnPages>;
  /** Where the labels are among the pages. */
  readonly pages: readonly number[];
}

/** The labels of one document, which are drawn some at a time beside the print, and the last ones when it ends. */
export class VectorLabels {
  private readonly waiting: VectorLabel[] = [];
  private readonly pictures = new VectorPictures();
  private pages: PdfPages | null = null;
  /** Those that are drawn at this moment, in the order of their labels. */
  private readonly passes: Pass[] = [];
  private early: EarlyPass | null = null;
  /** Of pictures that other documents have as well, those of this one. */
  private readonly own = new Map<PdfPicture, PdfPicture>();
  private stopping = new AbortController();
  private drawnCount = 0;
  /** What the user must hear of before the document is finished without them. */
  private leftOut: string[] = [];

  constructor(
    private readonly getFont: GetFont,
    private readonly printPage: PrintPage,
  ) {}

  async add(svg: string, width: number, height: number): Promise<VectorLabel> {
    const early = this.early?.labels.get(svg);
    const drawing = early?.drawing ?? (await this.pictures.takeFrom(svg));
    return new VectorLabel(drawing, width, height, this.waiting, early);
  }

  /** Begins to draw labels in one pass, each of which will come by itself, in a document of its own. */
  async drawAhead(
    coming: readonly Pick<PrintJobRecord, 'svg' | 'imageWidth' | 'imageHeight'>[],
  ): Promise<void> {
    const pictures = new VectorPictures();
    const labels: VectorLabel[] = [];
    for (const { svg, imageWidth, imageHeight } of coming)
      labels.push(new VectorLabel(await pictures.takeFrom(svg!), imageWidth, imageHeight));
    const stopping = new AbortController();
    const drawn = this.print(labels, stopping.signal);
    // Whoever takes the pages hears of it.
    drawn.catch(() => {});
    const early = coming.map(
      ({ svg }, page) => [svg!, { drawing: labels[page]!.drawing, page, drawn }] as const,
    );
    this.early = { labels: new Map(early), stopping };
  }

  /** Ends all drawing. Labels that were on their way into a document wait for the next attempt. */
  stop(): void {
    this.early?.stopping.abort(new Error('Printing was cancelled'));
    this.early = null;
    this.stopPasses();
  }

  private stopPasses(): void {
    this.stopping.abort(new Error('Printing was cancelled'));
    this.stopping = new AbortController();
    this.waiting.unshift(...this.passes.splice(0).flatMap(({ labels }) => labels));
  }

  /** Forgets what a dropped document would have held. */
  clear(): void {
    this.stopPasses();
    this.waiting.length = 0;
    this.pictures.clear();
    this.own.clear();
    this.pages = null;
    this.drawnCount = 0;
    this.leftOut = [];
  }

  /** Begins to draw once many wait, and takes what was begun long before: the next labels come meanwhile. */
  async catchUp(document: PDFKit.PDFDocument): Promise<void> {
    const bytes = this.waiting.reduce((sum, { drawing }) => sum + drawing.bytes, 0);
    if (this.waiting.length < MOST_LABELS && bytes <= MOST_BYTES) return;
    if (this.passes.length === MOST_PASSES) await this.endPass(document);
    this.beginPass();
  }

  /** Draws the last ones. Fails once when labels are missing. */
  async finish(document: PDFKit.PDFDocument): Promise<void> {
    this.beginPass();
    while (this.passes.length > 0) await this.endPass(document);
    const { leftOut } = this;
    if (leftOut.length > 0) {
      const isAll = leftOut.length === this.drawnCount;
      if (!isAll) this.leftOut = [];
      const rest = isAll ? '' : ' "Resume" prints all others.';
      throw new Error(`Can not be drawn as vectors: ${leftOut.join('; ')}.${rest}`);
    }
  }

  private beginPass(): void {
    // A pass that was stopped may have been written nevertheless.
    const labels = this.waiting.splice(0).filter(({ isDone }) => !isDone);
    if (labels.length === 0) return;
    const early = labels.length === 1 ? labels[0]!.early : undefined;
    const drawn = early?.drawn ?? this.print(labels);
    // Whoever takes the pages hears of it.
    drawn.catch(() => {});
    this.passes.push({ labels, drawn, pages: early ? [early.page] : labels.map((_, page) => page) });
  }

  /** Writes the labels of the first pass into the document. After a failure those of all passes wait again, in their order. */
  private async endPass(document: PDFKit.PDFDocument): Promise<void> {
    const pass = this.passes[0]!;
    const { signal } = this.stopping;
    try {
      await this.take(document, pass).catch(async (error: Error) => {
        if (signal.aborted) throw error;
        console.warn(`VectorLabels: ${error.message}`);
        // Only a browser that draws at all can tell which label it can't draw.
        await this.print([]).catch(() => Promise.reject(error));
        await this.takeInParts(document, pass.labels, signal);
      });
      this.passes.shift();
    } catch (error) {
      if (!signal.aborted) this.stopPasses();
      throw error;
    }
  }

  /** Finds the labels that keep the others from being drawn. */
  private async takeInParts(
    document: PDFKit.PDFDocument,
    labels: readonly VectorLabel[],
    signal: AbortSignal,
  ): Promise<void> {
    const half = Math.ceil(labels.length / 2);
    for (const part of [labels.slice(0, half), labels.slice(half)]) {
      if (part.length === 0) continue;
      try {
        const drawn = this.print(part, this.stopping.signal, PART_MS);
        await this.take(document, { labels: part, drawn, pages: part.map((_, page) => page) });
      } catch (error) {
        if (signal.aborted) throw error;
        if (part.length > 1) await this.takeInParts(document, part, signal);
        else this.leaveOut(part[0]!);
      }
    }
  }

  private leaveOut(label: VectorLabel): void {
    this.drawnCount++;
    this.leftOut.push(`label ${this.drawnCount}${textsOn(label.drawing.svg)}`);
    Object.assign(label.obj!, { data: { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 1, 1] } });
    label.obj!.end(Buffer.from(' '));
    label.isDone = true;
  }

  private async take(document: PDFKit.PDFDocument, { labels, drawn, pages }: Pass): Promise<void> {
    const pictures = new Map(labels.flatMap((label) => [...label.drawing.pictures]));
    const drawnPages = await drawn;
    this.pages ??= new PdfPages(document);
    await this.pages.copy(
      drawnPages,
      labels.map((label, index) => {
        const [width, height] = [sizeOf(label).width, sizeOf(label).height].map(
          (side) => side * POINTS_PER_PIXEL,
        );
        return { page: pages[index]!, reference: label.obj!, width: width!, height: height! };
      }),
      (number) => {
        const picture = pictures.get(number);
        if (!(picture instanceof PdfPicture)) return null;
        const own = labels[0]!.early ? (this.own.get(picture) ?? picture.again()) : picture;
        if (labels[0]!.early) this.own.set(picture, own);
        if (!own.obj) own.embed(document);
        return own.obj;
      },
    );
    for (const label of labels) label.isDone = true;
    this.drawnCount += labels.length;
  }

  private async print(
    labels: readonly VectorLabel[],
    signal = this.stopping.signal,
    longestMs?: number,
  ): Promise<DrawnPages> {
    const fonts = this.fontsOf(labels);
    const pictures = new Map(labels.flatMap((label) => [...label.drawing.pictures]));
    const files: PageFiles = async (path) => {
      const picture = pictures.get(numberOfFile(path));
      if (picture) return picture instanceof PdfPicture ? null : picture.file;
      const font = fonts[Number(path.slice('/font/'.length))];
      return font ? readFontFile(font.entry.raw) : null;
    };
    const pdf = await this.printPage(pageOf(labels, fonts), files, { signal, longestMs });
    return { pdf, pageCount: labels.length };
  }

  private fontsOf(labels: readonly VectorLabel[]): Font[] {
    const families = labels.flatMap(({ drawing }) =>
      Array.from(drawing.svg.matchAll(/font-family(?:="|: *)'?([^'";]+)/g), (match) => match[1]!),
    );
    return [...new Set(families)].flatMap((family) => {
      const entry = this.getFont(family);
      return entry ? [{ family, entry }] : [];
    });
  }
}

const MOST_TEXTS = 3;
const LONGEST_TEXT = 80;
const ENTITIES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** By which people know the label. */
const textsOn = (svg: string): string => {
  const texts = Array.from(svg.matchAll(/<tspan[^>]*>([^<]+)/g), ([, text]) => text!.trim()).filter(Boolean);
  const shown = texts.slice(0, MOST_TEXTS).join(', ');
  const name = shown.replace(/&(\w+);/g, (entity, letters: string) => ENTITIES[letters] ?? entity);
  return name && ` (${ellipsisLength(name, LONGEST_TEXT)})`;
};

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
      `${label.drawing.svg}</template></div>`
    );
  });
  const common = 'body{margin:0}div{overflow:hidden;break-after:page}div:last-child{break-after:auto}';
  return `<!doctype html><style>${faces.join('')}${common}</style><body>${pages.join('')}`;
};
