import { retryOperation } from '../lib/promises';
import type { Values } from '../lib/values';
import { appStateWithCanvas } from '../model/designFile';
import { labelForPrinter } from '../model/labelForPrinter';
import { buildPrintJob } from '../model/printJobBuilder';
import type {
  AppStateRecord,
  CanvasRecord,
  LabelConfigRecord,
  PictureArea,
  PrinterRecord,
  PrintJobRecord,
} from '../model/records';
import { labelSizeInches } from '../render/labelDimensions';
import { drawBarcodesAhead } from '../render/renderStateToCanvas';
import { type LabelSvg, labelSvg } from './labelSvg';
import { PrintCanvas } from './PrintCanvas';
import { finishPicture } from './pictures';
import { type PlannedLabel, SHOWN_ROW } from './plan';
import { type LabelSource, type PreparedLabel, prepareLabel } from './preparedLabel';
import { isPlacedHere } from './queue';
import { labelOfFile } from './savedValues';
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

export interface LabelOptions {
  /** Printer settings for this print alone. */
  readonly settings?: Values;
  /** Settings of the label in place of the design's own. */
  readonly label?: Partial<LabelConfigRecord>;
  readonly requestRef?: string;
  /** The label was typed or scanned a moment ago: nobody has looked at it. */
  readonly isJustTyped?: boolean;
  /** Another program gets the picture itself, whose dots must be exact. */
  readonly wantsPicture?: boolean;
  readonly returnsLabels?: boolean;
  /** The labels' values come from another computer. */
  readonly hasForeignValues?: boolean;
}

interface DrawnLabel {
  readonly picture: ImageBitmap | LabelSvg;
  readonly photos: readonly PictureArea[];
  readonly labelConfig: LabelConfigRecord;
  readonly copies: number;
  readonly variables: Values;
}

/** Makes print jobs of labels, with the design as it was when the print began. Only its counters go on. */
export class LabelRenderer {
  private ahead: PreparedLabel | null = null;
  private readonly pictures = new StoredPictures();
  /** Settles when the barcodes of the label ahead are drawn. */
  private barcodes = Promise.resolve();

  private constructor(
    private readonly canvas: PrintCanvas,
    private readonly printer: PrinterRecord,
    private readonly source: LabelSource,
    private readonly options: LabelOptions,
  ) {}

  static async open(
    state: AppStateRecord,
    printer: PrinterRecord,
    source: LabelSource,
    options: LabelOptions,
  ): Promise<LabelRenderer> {
    const label = labelForPrinter({ ...state.labelConfig, ...options.label }, printer);
    const canvas = await PrintCanvas.ofDesign(state, { label, hasForeignValues: options.hasForeignValues });
    return new LabelRenderer(canvas, printer, source, options);
  }

  /** The design with its counters as the next label prints them. */
  get design(): CanvasRecord {
    return this.canvas.state.canvasRecord.present;
  }

  set design(design: CanvasRecord) {
    this.canvas.state = appStateWithCanvas(this.canvas.state, design);
  }

  /** How many the label that was drawn last has. */
  get dots(): number {
    return this.canvas.width * this.canvas.height;
  }

  /** `following` is the label that will be drawn next: its barcodes are begun while this one is drawn. */
  async draw(label: PlannedLabel, following?: PlannedLabel): Promise<DrawnLabel> {
    const { canvas, source } = this;
    await othersFirst();
    await this.barcodes;
    const ahead = this.ahead?.label === label && this.ahead.design === this.design ? this.ahead : null;
    const { state, values, variables, nextDesign } =
      ahead ?? (await prepareLabel(canvas.state, source, label));
    if (following) await this.prepareAhead(following, nextDesign);
    const labelConfig = await retryOperation(
      () => canvas.draw(state),
      RETRY_RENDER_INTERVAL,
      RETRY_RENDER_TIMES,
      'LabelRenderer draw',
    );
    const { requestRef, isJustTyped } = this.options;
    canvas.checkValues(state, values);
    const isUnseen = requestRef !== undefined || Boolean(isJustTyped) || label.source !== SHOWN_ROW;
    canvas.checkPrintable(isUnseen);
    if (isUnseen) await canvas.checkCovered(state, () => labelOfFile(canvas.state));
    const picture = await this.pictureOf(labelConfig);
    canvas.state = appStateWithCanvas(canvas.state, nextDesign);
    const photos = canvas.photoAreas();
    return { picture, photos, labelConfig, copies: label.jobCopies, variables };
  }

  private async prepareAhead(label: PlannedLabel, design: CanvasRecord): Promise<void> {
    this.ahead = null;
    try {
      const print = appStateWithCanvas(this.canvas.state, design);
      this.ahead = await prepareLabel(print, this.source, label);
      this.barcodes = drawBarcodesAhead(this.ahead.state, this.ahead.values);
    } catch {
      // It will fail again when its turn comes.
    }
  }

  /** Goes on beside the page, which can draw the next label meanwhile. */
  async finish(
    { picture, photos, labelConfig, copies, variables }: DrawnLabel,
    numbers: Values,
  ): Promise<PrintJobRecord> {
    const { printer, options } = this;
    const printerConfig = { ...labelConfig.printerConfig, ...options.settings };
    const isPlaced = isPlacedHere({ printer, config: printerConfig });
    const treatment = treatmentFor(labelConfig, printer.id);
    const size = { width: picture.width, height: picture.height };
    const jpegQuality = options.wantsPicture ? null : jpegQualityFor(printer.id, printerConfig);
    const { width, height, image, svg, tempFile, labelSize } =
      picture instanceof ImageBitmap
        ? {
            ...(await finishPicture({ picture, treatment, isStored: !isPlaced, jpegQuality })),
            svg: null,
            labelSize: treatedSize(labelConfig, treatment),
          }
        : {
            ...picture,
            image: null,
            tempFile: null,
            labelSize: labelSizeInches(labelConfig, treatment.quarterTurn),
          };
    const job = buildPrintJob({
      printer,
      image,
      imageWidth: width,
      imageHeight: height,
      svg,
      copies,
      variables,
      labelConfig: { ...labelConfig, printerConfig },
      // The row of jobs knows better where in the print this one stands.
      printQueue: { spoolingProgress: 0, spoolingRemaining: 0 },
      requestRef: options.requestRef,
    });
    return {
      ...job,
      tempFile,
      labelSize,
      numbers,
      ...(photos.length > 0 && { photos: photos.map((area) => treatedArea(area, size, treatment)) }),
      ...(options.requestRef !== undefined && { isCommanded: true }),
      ...(options.returnsLabels && { isReturned: true }),
    };
  }

  private async pictureOf(label: LabelConfigRecord): Promise<ImageBitmap | LabelSvg> {
    const { canvas, printer, design, options } = this;
    if (options.wantsPicture || !printsAsSvg(label)) return canvas.picture();
    const drawing = labelSvg(canvas, {
      label,
      centre: canvas.centreOn(label),
      background: labelBackground(label, design),
      quarterTurn: isTurned(label, printer.id),
    });
    return { ...drawing, svg: await this.pictures.nameIn(drawing.svg) };
  }

  close(): void {
    void this.canvas.dispose();
  }
}

/** Drawing takes what time clicks, animations and the print queue leave. */
const othersFirst = (): Promise<void> => scheduler.postTask(() => {}, { priority: 'background' });
