import { type FabricObject, StaticCanvas } from 'fabric';
import { roundUp } from '../lib/numbers';
import type { Values } from '../lib/values';
import { ELEMENT_IMAGE_DYNAMIC } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { isFullColor } from '../model/labelForPrinter';
import { isPicture } from '../model/objectKinds';
import type { AppStateRecord, LabelConfigRecord, PictureArea } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { DOT_A_MODULE } from '../render/barcodes/halfSize';
import { CANVAS_ID_USER, CanvasSettings, DefaultBackgroundColor } from '../render/fabricSetup';
import { canvasImageIsSVG } from '../render/images/imageObjects';
import { fitToObjects } from '../render/label/fitToObjects';
import { calculateLabelDimensions } from '../render/labelDimensions';
import { isOnLabel, LabelLoss, type LabelReader, LossFinder } from '../render/losses';
import { ReplaceCustomColor, withColoredPictures } from '../render/recolor';
import { renderStateToCanvas } from '../render/renderStateToCanvas';
import { redrawAtResolution } from '../render/resolution';
import { reviveObjects } from '../render/reviveObjects';
import { refusalOf } from '../variables/refusals';
import type { LabelContent } from '../variables/valueMap';
import { giveBackElement, takeElement } from './spareCanvas';
import { labelBackground } from './treatment';

/** In one colour, ink prints and the label doesn't, whatever their colours on the screen. */
const ONE_COLOR = { fill: '#FFFFFF', ink: '#000000' };

/** By the time that so many labels are drawn, the picture of the first has been read. */
const TURNS = 3;

export interface PrintCanvasOptions {
  readonly label?: LabelConfigRecord;
  /** Values from other computers show no pictures but those of the design and in its folder. */
  readonly hasForeignValues?: boolean;
  readonly isUnattended?: boolean;
}

/**
 * Draws labels out of sight, one dot a pixel, with objects of its own. The user's design stays as it is while
 * labels print, and can be changed without changing them.
 */
export class PrintCanvas extends StaticCanvas {
  /** The design as it prints: in the colours of the print, with nothing selected. */
  state!: AppStateRecord;

  /** Off for labels that print as vectors. */
  drawsDots = true;

  private losses!: LossFinder;

  /** What labels are drawn on in turns, the newest last. */
  private readonly turns: HTMLCanvasElement[] = [];

  /** Prints the label with the given settings, in its true size when they name another resolution. */
  static async ofDesign(
    design: AppStateRecord,
    { label = design.labelConfig, hasForeignValues = false, isUnattended = false }: PrintCanvasOptions = {},
  ): Promise<PrintCanvas> {
    const state = { ...design, labelConfig: label };
    const canvas = new PrintCanvas(undefined, {
      ...CanvasSettings[CANVAS_ID_USER],
      // Whatever the dots of the screen.
      enableRetinaScaling: false,
      renderOnAddRemove: false,
      backgroundColor: backgroundFor(state),
    });
    const record = state.canvasRecord.present;
    canvas.add(...(await reviveObjects(record)));
    const ratio = label.dpi / design.labelConfig.dpi;
    const sized = ratio === 1 ? null : await redrawAtResolution(canvas, record.objects, ratio);
    const inFullColor = isFullColor(label);
    const colors = inFullColor ? {} : ONE_COLOR;
    const colored = await withColoredPictures(canvas, sized?.objects ?? record.objects, inFullColor);
    const recolored = inFullColor ? colored : await ReplaceCustomColor(ONE_COLOR, canvas, colored);
    const ownFiles = new Map(canvas.getObjects().map(({ uuid, renderedText = '' }) => [uuid, renderedText]));
    const objects = recolored.map((object) => ({
      ...object,
      config: {
        ...object.config,
        [DOT_A_MODULE]: true,
        ...(hasForeignValues && { onlyFile: ownFiles.get(object.id) ?? '' }),
      },
      selected: false,
      editing: false,
    }));
    canvas.state = appStateWithCanvas(state, { ...record, ...colors, objects });
    canvas.frame(label);
    // Nobody has seen whether the file of a picture was replaced since: it is read for the first label.
    if (isUnattended)
      for (const object of canvas.getObjects())
        if (object.imageKind === ELEMENT_IMAGE_DYNAMIC) object.renderedText = undefined;
    canvas.losses = new LossFinder(canvas, canvas.state, sized?.tooFine);
    return canvas;
  }

  /**
   * Draws a label of this canvas's own state with other values. Gives the label's settings: a continuous label may be
   * cut to the length of its objects.
   */
  async draw(content: LabelContent): Promise<LabelConfigRecord> {
    const { labelConfig } = content.state;
    await renderStateToCanvas(content, this, false);
    if (!labelConfig.userContinuous || !labelConfig.autosizeOnPrint) return labelConfig;
    const fitted = fitToObjects(labelConfig, this.getObjects()) ?? labelConfig;
    if (this.frame(fitted)) this.renderAll();
    return fitted;
  }

  /** Fails when the label that was drawn has lost something. */
  check(reader: LabelReader): void {
    this.losses.check(this.state.labelConfig, reader);
  }

  /** Why a list would leave out the label that was drawn, if it would. */
  lossInLists(): string | null {
    try {
      this.check({ isSeen: false });
      return null;
    } catch (error) {
      if (error instanceof LabelLoss) return error.message;
      throw error;
    }
  }

  /** Fails when a text that prints shows a value which can't be read for certain, such as a date that doesn't exist. */
  checkValues({ state, values }: LabelContent): void {
    const shown = this.getObjects()
      .filter(({ hideOnPrint }) => !hideOnPrint)
      .flatMap((object) => variableNamesFromString(this.configOf(object).text));
    for (const name of new Set(shown)) {
      const refusal = refusalOf(name, state, values);
      if (refusal) throw new Error(`${name.slice(name.indexOf(':') + 1)}: ${refusal}`);
    }
  }

  private configOf({ uuid }: FabricObject): Values {
    return this.state.canvasRecord.present.objects.find(({ id }) => id === uuid)?.config ?? {};
  }

  /** Where the design's middle lies on a label: when that is longer or shorter, objects keep to the anchored edge. */
  centreOn(label: LabelConfigRecord): { x: number; y: number } {
    const design = calculateLabelDimensions(this.state.labelConfig);
    const { width, height } = calculateLabelDimensions(label);
    return {
      x: centreOnSide(label.originX, design.width, width),
      y: centreOnSide(label.originY, design.height, height),
    };
  }

  /** Shows the whole of a label and nothing else. Answers whether it showed another size. */
  private frame(label: LabelConfigRecord): boolean {
    const dimensions = calculateLabelDimensions(label);
    const size = { width: roundUp(dimensions.width), height: roundUp(dimensions.height) };
    const { x, y } = this.centreOn(label);
    // As on the screen, the middle lies between whole dots.
    this.viewportTransform = [1, 0, 0, 1, -Math.round(-x), -Math.round(-y)];
    const isOther = size.width !== this.width || size.height !== this.height;
    if (isOther) this.setDimensions(size);
    // Labels that print as vectors are never drawn, and objects beside the part that shows draw nothing.
    this.calcViewportBoundaries();
    return isOther;
  }

  /** Where photos show, in dots of the picture. Logos drawn as vectors are none: their colours are chosen ones. */
  photoAreas(): PictureArea[] {
    const [, , , , x, y] = this.viewportTransform;
    const photos = this.getObjects().filter((object) => {
      const record = this.state.canvasRecord.present.objects.find(({ id }) => id === object.uuid);
      return isOnLabel(object) && record && isPicture(record.type) && !canvasImageIsSVG(object);
    });
    return photos.map((object) => {
      const { left, top, width, height } = object.getBoundingRect();
      return { x: left + x, y: top + y, width, height };
    });
  }

  /** The label as it is drawn at this moment. */
  async picture(): Promise<ImageBitmap> {
    try {
      return await createImageBitmap(this.getElement());
    } catch (error) {
      const size = `${this.width} x ${this.height}`;
      throw new Error(
        `This computer can not draw a label of ${size} dots. Please choose fewer dots per inch.`,
        {
          cause: error,
        },
      );
    }
  }

  override dispose(): Promise<boolean> {
    const disposed = super.dispose();
    for (const element of this.turns) giveBackElement(element);
    return disposed;
  }

  /** Objects drawn again by themselves wait for the next label. */
  override requestRenderAll(): void {}

  override renderAll(): void {
    if (!this.drawsDots) return;
    this.takeTurn();
    super.renderAll();
  }

  /**
   * A picture shares the memory of its element until it has been read. To draw there before would have the browser copy
   * it, which takes longer than drawing.
   */
  private takeTurn(): void {
    const { turns, width, height } = this;
    const el = turns.length < TURNS ? takeElement() : turns.shift()!;
    turns.push(el);
    // This clears it, too.
    Object.assign(el, { width, height });
    this.elements.lower = { el, ctx: el.getContext('2d')! };
  }

  override _renderObjects(context: CanvasRenderingContext2D, objects: FabricObject[]): void {
    super._renderObjects(context, objects.filter(isOnLabel));
  }
}

const backgroundFor = ({ labelConfig, canvasRecord }: AppStateRecord): string =>
  labelBackground(labelConfig, canvasRecord.present) ?? DefaultBackgroundColor;

const centreOnSide = (anchor: string, designed: number, length: number): number => {
  if (anchor === 'left' || anchor === 'top') return designed / 2;
  return anchor === 'right' || anchor === 'bottom' ? length - designed / 2 : length / 2;
};
