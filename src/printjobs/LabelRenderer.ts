/*
 * Draws labels one after another on a single canvas and turns the results into print jobs. `open`
 * prepares the canvas, and the constructor settles from its size whether labels share a page. Then
 * `draw` runs once for each label, in order and not overlapping, because it moves the counters in
 * the canvas state and keeps the label prepared ahead. Its results go to `finish` where `places`
 * is null, and to `finishPage` otherwise; finishing may overlap with the next drawing. `close`
 * gives up the canvas at the end.
 */
import { designDamage } from '../actions/document/designDamage';
import { joined } from '../lib/bytes';
import { unpackOneColour } from '../lib/oneColour';
import { retryOperation } from '../lib/promises';
import type { Values } from '../lib/values';
import { MOCK_MODE, MOCK_MODE_SHEET } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { isFullColor, labelForPrinter } from '../model/labelForPrinter';
import { buildPrintJob } from '../model/printJobBuilder';
import type { CanvasRecord, LabelConfigRecord, PictureArea, PrintJobRecord } from '../model/records';
import { jobLayout, labelsPerSheet, skippedPlaces } from '../model/sheets';
import { storeDots } from '../model/window/printJobTransfer';
import { labelSizeInches } from '../render/labelDimensions';
import { drawBarcodesAhead } from '../render/renderStateToCanvas';
import { finishPicture } from './finishPicture';
import { LabelStrip } from './LabelStrip';
import { type LabelSvg, labelSvg } from './labelSvg';
import { PrintCanvas } from './PrintCanvas';
import { type LabelOfPrint, NotPrintable, SHOWN_ROW } from './plan';
import { type PreparedLabel, prepareLabel } from './preparedLabel';
import { askers, type Print } from './print';
import { isPlacedHere } from './queue';
import { StoredPictures } from './storedPictures';
import {
  isTurned,
  jpegQualityFor,
  labelBackground,
  printsAsSvg,
  treatedArea,
  treatedSize,
  treatmentFor,
} from './treatment';

const RETRY_RENDER_INTERVAL = 1000;
const RETRY_RENDER_TIMES = 5;

export interface DrawnLabel {
  /**
   * A strip holds several labels, so the same object can stand in several drawn labels.
   */
  readonly picture: ImageBitmap | LabelSvg | LabelStrip;
  readonly photos: readonly PictureArea[];
  readonly labelConfig: LabelConfigRecord;
  readonly copies: number;
  readonly variables: Values;
}

/** A label on its way, with its serial numbers. */
export interface NumberedLabel {
  readonly drawn: DrawnLabel;
  readonly numbers: Values;
}

/**
 * For dots either `tempFile` or `image` carries the picture; for an SVG both are null and `svg`
 * has it.
 */
interface ReadyPicture extends Pick<PrintJobRecord, 'image' | 'svg' | 'tempFile' | 'labelSize'> {
  readonly width: number;
  readonly height: number;
}

/** Makes print jobs of labels, with the design as it was when the print began. Only its counters go on. */
export class LabelRenderer {
  /** Of a page in whose document each label has its own place; null where a job is a label. */
  readonly places: number | null;
  /** How many of them stay empty on the first page. */
  readonly skipped: number;
  /**
   * The strip that is still being filled. It belongs to one page only.
   */
  private strip: LabelStrip | null = null;
  /**
   * Good only for the very label and design it was made from; `draw` compares both by identity.
   */
  private ahead: PreparedLabel | null = null;
  private readonly pictures = new StoredPictures();
  /** Settles when the barcodes of the label ahead are drawn. */
  private barcodes = Promise.resolve();

  private constructor(
    private readonly canvas: PrintCanvas,
    private readonly print: Print,
  ) {
    const label = canvas.state.labelConfig;
    // Set before the first drawing, since `draw`, `prepareAhead` and `pictureOf` choose their way
    // by it.
    canvas.drawsDots = !printsAsSvg(label);
    const config = { ...label.printerConfig, metric: label.metric };
    const labelSize = labelSizeInches(label, isTurned(label, print.printer.id));
    const layout = this.sharesPages(label, config)
      ? jobLayout({ config, labelSize, imageWidth: canvas.width, imageHeight: canvas.height }, label.dpi)
      : null;
    // Without a layout one place is counted, which becomes null below, as does a sheet that has
    // room for a single label.
    const places = layout ? labelsPerSheet(layout.label, layout.sheet) : 1;
    this.places = places > 1 ? places : null;
    this.skipped = skippedPlaces(config, places);
  }

  static async open(print: Print): Promise<LabelRenderer> {
    const { design, printer, asker, wanted } = print;
    const canvas = await PrintCanvas.ofDesign(design, {
      label: labelForPrinter(design.labelConfig, printer),
      isUnattended: askers[asker].isUnattended,
      hasForeignValues: wanted.areForeign,
    });
    // Nobody prints it unseen.
    const damage = askers[asker].isUnattended && designDamage(design, canvas);
    if (damage) {
      // No renderer exists yet whose `close` could do this, so the canvas is given up here before
      // the error leaves.
      void canvas.dispose();
      throw new NotPrintable(`This design is damaged. Can not be shown: ${damage}`);
    }
    return new LabelRenderer(canvas, print);
  }

  /** The design with its counters as the next label prints them. */
  get design(): CanvasRecord {
    return this.canvas.state.canvasRecord.present;
  }

  /**
   * A new design object also makes the label prepared ahead useless, so `draw` prepares it afresh
   * with the new counters.
   */
  set design(design: CanvasRecord) {
    this.canvas.state = appStateWithCanvas(this.canvas.state, design);
  }

  /** How many the label that was drawn last has. */
  get dots(): number {
    return this.canvas.width * this.canvas.height;
  }

  /** `following` is the label that will be drawn next: its barcodes are begun while this one is drawn. */
  async draw(label: LabelOfPrint, following?: LabelOfPrint): Promise<DrawnLabel> {
    const { canvas, print } = this;
    await othersFirst();
    // These were begun during the previous `draw` and may be those of this label.
    await this.barcodes;
    // Counters that were set from outside in the meantime give another design object, and then the
    // prepared content would show old numbers.
    const ahead = this.ahead?.label === label && this.ahead.design === this.design ? this.ahead : null;
    const { content, variables, nextDesign } =
      ahead ?? (await prepareLabel(canvas.state, print.wanted, label));
    // Takes the design after this label, so the next one is prepared with its counters already
    // advanced. Only the preparing is awaited; the barcodes go on during the drawing below.
    if (following) await this.prepareAhead(following, nextDesign);
    const labelConfig = await retryOperation(
      () => canvas.draw(content),
      RETRY_RENDER_INTERVAL,
      RETRY_RENDER_TIMES,
      'LabelRenderer draw',
    );
    const { isUnattended } = askers[print.asker];
    canvas.checkValues(content);
    // Somebody has seen the label only if it is the shown row of an attended print whose values
    // were not just typed.
    const isSeen = !isUnattended && !print.isJustTyped && label.source === SHOWN_ROW;
    canvas.check({ isSeen, takesTexts: print.wanted.asDrawn !== undefined });
    const picture = await this.pictureOf(labelConfig);
    // The counters move on only now, when the picture is made. A label that fails before this
    // leaves them as they were, and `pictureOf` still reads the design of the label it pictures.
    canvas.state = appStateWithCanvas(canvas.state, nextDesign);
    const photos = canvas.photoAreas();
    return { picture, photos, labelConfig, copies: label.jobCopies, variables };
  }

  private async prepareAhead(label: LabelOfPrint, design: CanvasRecord): Promise<void> {
    // Cleared first, so that a failure below leaves no older label behind.
    this.ahead = null;
    try {
      const state = appStateWithCanvas(this.canvas.state, design);
      this.ahead = await prepareLabel(state, this.print.wanted, label);
      this.barcodes = drawBarcodesAhead(this.ahead.content, !this.canvas.drawsDots);
    } catch {
      // It will fail again when its turn comes.
    }
  }

  /** Goes on beside the page, which can draw the next label meanwhile. */
  async finish({ drawn, numbers }: NumberedLabel): Promise<PrintJobRecord> {
    // Labels on a strip have no picture of their own, so they can only become a job through
    // `finishPage`.
    const { picture, photos, labelConfig } = drawn;
    if (picture instanceof LabelStrip) throw new Error('This label comes with its page');
    const { printer } = this.print;
    const treatment = treatmentFor(labelConfig, printer.id);
    // The photo areas are measured on the picture as drawn, so its size before the treatment is
    // what `treatedArea` needs.
    const size = { width: picture.width, height: picture.height };
    const ready = await this.readyPicture(picture, labelConfig);
    return {
      ...this.jobOf(drawn, ready),
      numbers,
      ...(photos.length > 0 && { photos: photos.map((area) => treatedArea(area, size, treatment)) }),
    };
  }

  /** One job of all the labels, which have their places on the same page. */
  async finishPage(labels: readonly NumberedLabel[]): Promise<PrintJobRecord> {
    // Needs at least one label. The first one's config, and for SVG its picture's size, stand for
    // the whole page.
    const [{ drawn }] = labels as readonly [NumberedLabel];
    // The next label starts a new strip, even if this one has room left; otherwise it would be
    // stored with a page that is already done.
    this.strip = null;
    const placed = labels.map(({ drawn: { copies, variables, picture }, numbers }) => ({
      copies,
      variables,
      numbers,
      ...('svg' in picture && { svg: picture.svg }),
    }));
    // The set takes each strip once, in the order of the labels: eight labels on two strips give
    // two entries, not eight.
    const strips = new Set(
      labels.flatMap(({ drawn: { picture } }) => (picture instanceof LabelStrip ? picture : [])),
    );
    const ready =
      strips.size > 0
        ? await this.storedStrips([...strips], drawn.labelConfig)
        : await this.readyPicture(drawn.picture as LabelSvg, drawn.labelConfig);
    // The job itself counts one copy, since each placed label brings its own copies. The drawing
    // is left out here for the same reason: it stands with each label in `placed`.
    return { ...this.jobOf({ ...drawn, copies: 1 }, { ...ready, svg: null }), placed };
  }

  private async storedStrips(strips: readonly LabelStrip[], label: LabelConfigRecord): Promise<ReadyPicture> {
    // `Promise.all` keeps the order of the strips whichever is finished first, so the joined dots
    // run down in the order of the labels.
    const finished = await Promise.all(strips.map((strip) => strip.finish()));
    const dots = joined(finished.map((strip) => strip.dots));
    const { width } = finished[0]!;
    // Eight dots share a byte and each row fills whole bytes. A width of 812 takes 102 bytes a
    // row, so 20400 bytes are 200 rows. This holds only while all strips have the width of the
    // first.
    const height = dots.length / Math.ceil(width / 8);
    // If the dots can't be written, the print goes on with the picture in memory.
    const tempFile = await storeDots(dots).catch((error) => {
      console.warn(`storedStrips: ${error}`);
      return null;
    });
    // The size of one label, while `width` and `height` are those of all strips together.
    const labelSize = treatedSize(label, treatmentFor(label, this.print.printer.id));
    const image = tempFile ? null : unpackOneColour(dots, width, height);
    return { width, height, image, tempFile, svg: null, labelSize };
  }

  private async readyPicture(
    picture: ImageBitmap | LabelSvg,
    label: LabelConfigRecord,
  ): Promise<ReadyPicture> {
    const { printer } = this.print;
    const treatment = treatmentFor(label, printer.id);
    // An SVG passes through untreated, with a turn counted in its size only; the steps below are
    // for pixels.
    if (!(picture instanceof ImageBitmap))
      return {
        ...picture,
        image: null,
        tempFile: null,
        labelSize: labelSizeInches(label, treatment.quarterTurn),
      };
    const config = label.printerConfig;
    // A job whose page is put together here is not to be stored, since its picture is still needed
    // for that.
    const isStored = !isPlacedHere({ printer, config });
    const jpegQuality = jpegQualityFor(printer.id, config);
    const finished = await finishPicture({ picture, treatment, isStored, jpegQuality });
    return { ...finished, svg: null, labelSize: treatedSize(label, treatment) };
  }

  private jobOf({ labelConfig, copies, variables }: DrawnLabel, ready: ReadyPicture): PrintJobRecord {
    const { id, printer, asker } = this.print;
    const { width, height, image, svg, tempFile, labelSize } = ready;
    const job = buildPrintJob({
      printer,
      image,
      imageWidth: width,
      imageHeight: height,
      svg,
      copies,
      variables,
      labelConfig,
      // The jobs of the print know better where in it this one stands.
      printQueue: { spoolingProgress: 0, spoolingRemaining: 0 },
      requestRef: id,
    });
    // These come after the spread, so they stand over whatever the builder set. The two marks are
    // added only where they apply, and are otherwise not set by this method.
    return {
      ...job,
      tempFile,
      labelSize,
      ...(askers[asker].isUnattended && { isCommanded: true }),
      ...(!askers[asker].isFollowed && { isHidden: true }),
    };
  }

  private async pictureOf(label: LabelConfigRecord): Promise<DrawnLabel['picture']> {
    const { canvas, print, design } = this;
    // Three ways: a picture of its own for a label that is a job, the shared strip for a page of
    // dots, and a drawing for SVG whether or not it shares a page.
    if (canvas.drawsDots) return this.places === null ? canvas.picture() : this.onStrip(label);
    const drawing = labelSvg(canvas, {
      label,
      centre: canvas.centreOn(label),
      background: labelBackground(label, design),
      quarterTurn: isTurned(label, print.printer.id),
    });
    return { ...drawing, svg: await this.pictures.nameIn(drawing.svg) };
  }

  private onStrip(label: LabelConfigRecord): LabelStrip {
    const { canvas, print } = this;
    // A full strip is only replaced here, not finished: the labels drawn on it still hold it until
    // `finishPage`.
    if (!this.strip || this.strip.isFull)
      this.strip = new LabelStrip(canvas, treatmentFor(label, print.printer.id));
    this.strip.take(canvas.getElement());
    return this.strip;
  }

  /** Pages that the window composes, and those in colours, whose pictures are packed together with their neighbours, take each label by itself. */
  private sharesPages(label: LabelConfigRecord, config: Values): boolean {
    const { printer } = this.print;
    // Both must hold, a sheet as the mode and a page that is not composed here. Labels in full
    // colour then share a page only as SVG.
    if (config[MOCK_MODE] !== MOCK_MODE_SHEET || isPlacedHere({ printer, config })) return false;
    return printsAsSvg(label) || !isFullColor(label);
  }

  close(): void {
    void this.canvas.dispose();
  }
}

/** Drawing takes what time clicks, animations and the print queue leave. */
const othersFirst = (): Promise<void> => scheduler.postTask(() => {}, { priority: 'background' });
