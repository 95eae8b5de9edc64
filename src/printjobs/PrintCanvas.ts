import { type FabricObject, IText, StaticCanvas } from 'fabric';
import { roundUp } from '../lib/numbers';
import { ellipsisLength } from '../lib/texts';
import type { Values } from '../lib/values';
import { ELEMENT_IMAGE_DYNAMIC } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { isFullColor } from '../model/labelForPrinter';
import { isPicture, objectKinds } from '../model/objectKinds';
import type { AppStateRecord, LabelConfigRecord, PictureArea } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { isCutOff } from '../render/barcodes/cutOff';
import { DOT_A_MODULE } from '../render/barcodes/halfSize';
import {
  type Covering,
  coverings,
  isBarcode,
  isDesigned,
  isLost,
  type Places,
  placesOf,
} from '../render/covering';
import { CANVAS_ID_USER, CanvasSettings, DefaultBackgroundColor } from '../render/fabricSetup';
import { drawsSigns, missingFontOf, missingFontsNote } from '../render/fonts/missingFonts';
import { missingLetter } from '../render/fonts/missingLetters';
import { canvasImageIsSVG } from '../render/images/imageObjects';
import { fitToObjects } from '../render/label/fitToObjects';
import { calculateLabelDimensions } from '../render/labelDimensions';
import { ReplaceCustomColor, withColoredPictures } from '../render/recolor';
import { renderStateToCanvas } from '../render/renderStateToCanvas';
import { redrawAtResolution } from '../render/resolution';
import { reviveObjects } from '../render/reviveObjects';
import { textCutOff } from '../render/text/cutOff';
import { refusalOf } from '../variables/refusals';
import { giveBackElement, takeElement } from './printElement';
import { labelBackground } from './treatment';

/** In one colour, ink prints and the label doesn't, whatever their colours on the screen. */
const ONE_COLOR = { fill: '#FFFFFF', ink: '#000000' };

export interface PrintCanvasOptions {
  readonly label?: LabelConfigRecord;
  /** Values from other computers show no pictures but those of the design and in its folder. */
  readonly hasForeignValues?: boolean;
  /** Nobody sees the design, and so not how it looks in another font than its own. */
  readonly isUnattended?: boolean;
}

/** A label's own text is at fault: the labels around it can be printed. */
export class BarcodeFailure extends Error {}

interface CutObject {
  readonly object: FabricObject;
  /** How far a text runs over the edge. Of a barcode nothing may be missing. */
  readonly cut: number;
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

  /** Ids of barcodes that the printer's dots are too large for. */
  private tooFine: ReadonlySet<string> = new Set();

  /** How far barcodes and texts run over the label's edge in the design itself, where the user sees it, by their ids. */
  private cutByDesign: ReadonlyMap<string, number> = new Map();

  /** Texts that nobody has seen in the font that takes the place of theirs, by id, with the name of the missing one. */
  private substituted: ReadonlyMap<string, string> = new Map();

  /** Where the objects stood in the design itself. */
  private designed: Places = new Map();
  private saved: Places | null = null;

  /** Prints the label with the given settings, in its true size when they name another resolution. */
  static async ofDesign(
    design: AppStateRecord,
    { label = design.labelConfig, hasForeignValues = false, isUnattended = false }: PrintCanvasOptions = {},
  ): Promise<PrintCanvas> {
    const state = { ...design, labelConfig: label };
    const canvas = new PrintCanvas(takeElement(), {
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
    if (sized) canvas.tooFine = sized.tooFine;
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
    if (isUnattended)
      canvas.substituted = new Map(
        record.objects.flatMap((object) => {
          const font = missingFontOf(object, state.fonts);
          return font ? [[object.id, font]] : [];
        }),
      );
    // The crossed box of a code without a text tells nothing of the codes that will stand there.
    const shown = canvas
      .cutObjects()
      .filter(({ object }) => !canvas.configOf(object).error && !canvas.substituted.has(object.uuid));
    canvas.cutByDesign = new Map(shown.map(({ object, cut }) => [object.uuid, cut]));
    canvas.designed = canvas.placesNow();
    return canvas;
  }

  /**
   * Draws the label of a state, which is this canvas's own with other values. Gives the label's settings: a
   * continuous label may be cut to the length of its objects.
   */
  async draw(state: AppStateRecord): Promise<LabelConfigRecord> {
    const { labelConfig } = state;
    await renderStateToCanvas(state, this, false);
    if (!labelConfig.userContinuous || !labelConfig.autosizeOnPrint) return labelConfig;
    const fitted = fitToObjects(labelConfig, this.getObjects()) ?? labelConfig;
    if (this.frame(fitted)) this.renderAll();
    return fitted;
  }

  /**
   * Fails when the label that was drawn shows what this printer can't print. `isUnseen`: nobody sees the crossed box of
   * a barcode whose text it can't hold.
   */
  checkPrintable(isUnseen: boolean): void {
    const { labelConfig } = this.state;
    const printed = this.getObjects().filter(isOnLabel);
    const nameOf = (object: FabricObject) => this.configOf(object).desc;
    const fine = printed.find(({ uuid }) => this.tooFine.has(uuid));
    if (fine)
      throw new Error(
        `The barcode (${nameOf(fine)}) is too fine for a printer of ${labelConfig.dpi} dots per inch. Please make it larger.`,
      );
    const failed = isUnseen && printed.find(({ drawFailure }) => drawFailure);
    if (failed)
      throw new BarcodeFailure(`The barcode (${nameOf(failed)}) can not be drawn: ${failed.drawFailure}`);
    for (const object of printed) {
      const font = this.substituted.get(object.uuid);
      if (font && drawsSigns(font) && (object as IText).text.trim())
        throw new BarcodeFailure(`The ${this.nameOf(object)} can not be drawn: ${font} is missing here.`);
    }
    const isNew = ({ object, cut }: CutObject) =>
      isOnLabel(object) && cut > (this.cutByDesign.get(object.uuid) ?? 0);
    const cuts = isUnseen
      ? this.cutObjects()
          .filter(isNew)
          .map(({ object }) => object)
      : [];
    const cut = cuts.find((object) => !(object instanceof IText)) ?? cuts[0];
    if (!cut) return;
    throw new BarcodeFailure(`The ${this.nameOf(cut)} runs over the edge of the label.${this.fontNote(cut)}`);
  }

  /**
   * Fails when a text that nobody has seen is longer than the design's and covers something else, as a list of ingredients
   * does with the date below, or when a barcode has grown so. `saved` is the label of the design's file.
   */
  async checkCovered(label: AppStateRecord, saved: () => AppStateRecord): Promise<void> {
    const objects = this.getObjects().filter(isOnLabel);
    const found = coverings(objects, this.designed, (object) => this.varies(object));
    // The window may show what was typed a moment ago. Nobody puts a text on another one or on a barcode.
    const doubtful = found.filter(
      (one) => isBarcode(one.object) || isBarcode(one.other) || one.other instanceof IText,
    );
    let covering =
      found.find((one) => !isDesigned(one, this.designed)) ?? doubtful.find((one) => this.isByFont(one));
    if (!covering && doubtful.length > 0) {
      if (!this.saved) {
        await this.draw(saved());
        this.saved = this.placesNow();
        await this.draw(label);
      }
      const { saved: places } = this;
      covering = doubtful.find((one) => !isDesigned(one, places));
    }
    if (!covering) return this.checkSeen(objects);
    const { object, other } = covering;
    const [longer, covered] = this.varies(object) ? [object, other] : [other, object];
    throw new BarcodeFailure(
      `The ${this.nameOf(longer)} covers the ${this.nameOf(covered)}.${this.fontNote(object, other)}`,
    );
  }

  private checkSeen(objects: readonly FabricObject[]): void {
    const lost = objects.find((object) => this.varies(object) && isLost(object, objects, this.designed));
    if (lost)
      throw new BarcodeFailure(`The ${this.nameOf(lost)} runs out of the dark ground that it is read on.`);
  }

  /** Those that may stand elsewhere on another label. The crossed box of a code without a text tells nothing of them. */
  private placesNow(): Places {
    return placesOf(
      this.getObjects().filter((object) => this.varies(object) && !this.configOf(object).error),
    );
  }

  private varies(object: FabricObject): boolean {
    return (
      variableNamesFromString(this.configOf(object).text).length > 0 || this.substituted.has(object.uuid)
    );
  }

  /** A text and its shadow lie on each other in any font. */
  private isByFont({ object, other }: Covering): boolean {
    const isShadow = object instanceof IText && other instanceof IText && object.text === other.text;
    return !isShadow && (this.substituted.has(object.uuid) || this.substituted.has(other.uuid));
  }

  private fontNote(...objects: readonly FabricObject[]): string {
    const [font] = objects.flatMap(({ uuid }) => this.substituted.get(uuid) ?? []);
    return font ? ` ${missingFontsNote([font])}` : '';
  }

  private nameOf(object: FabricObject): string {
    if (object instanceof IText) return `text "${ellipsisLength(object.text, 40)}"`;
    if (isBarcode(object)) return `barcode (${this.configOf(object).desc})`;
    const { type } = this.state.canvasRecord.present.objects.find(({ id }) => id === object.uuid)!;
    return objectKinds[type]?.title.toLowerCase() ?? 'object';
  }

  /** Fails when a text that prints shows a value which can't be read for certain, such as a date that doesn't exist. */
  checkValues(label: AppStateRecord, values: Values): void {
    const shown = this.getObjects()
      .filter(({ hideOnPrint }) => !hideOnPrint)
      .flatMap((object) => variableNamesFromString(this.configOf(object).text));
    for (const name of new Set(shown)) {
      const refusal = refusalOf(name, label, values);
      if (refusal) throw new BarcodeFailure(`${name.slice(name.indexOf(':') + 1)}: ${refusal}`);
    }
  }

  /**
   * Fails when a text that nobody has seen has letters that this computer can't draw. `isUnattended`: that also goes for
   * those that are the same on all labels.
   */
  checkLetters(isUnattended: boolean): void {
    for (const object of this.getObjects().filter(isOnLabel)) {
      const isUnseen = isUnattended || this.varies(object);
      const letter = isUnseen && object instanceof IText && missingLetter(object);
      if (letter)
        throw new BarcodeFailure(
          `The ${this.nameOf(object)} can not be drawn: no font on this computer has "${letter}".`,
        );
    }
  }

  /** Texts that are the same on all labels are as the user has placed them. */
  private cutObjects(): CutObject[] {
    const cutOf = (object: FabricObject): number => {
      if (!(object instanceof IText)) return isCutOff(object, this.configOf(object), this) ? 1 : 0;
      return this.varies(object) ? textCutOff(object, this) : 0;
    };
    return this.getObjects()
      .map((object) => ({ object, cut: cutOf(object) }))
      .filter(({ cut }) => cut > 0);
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
    const element = this.getElement();
    const disposed = super.dispose();
    giveBackElement(element);
    return disposed;
  }

  /** Objects drawn again by themselves wait for the next label. */
  override requestRenderAll(): void {}

  override renderAll(): void {
    if (this.drawsDots) super.renderAll();
  }

  override _renderObjects(context: CanvasRenderingContext2D, objects: FabricObject[]): void {
    super._renderObjects(context, objects.filter(isOnLabel));
  }
}

export const isOnLabel = ({ hideOnPrint, isLeftOut }: FabricObject): boolean => !hideOnPrint && !isLeftOut;

const backgroundFor = ({ labelConfig, canvasRecord }: AppStateRecord): string =>
  labelBackground(labelConfig, canvasRecord.present) ?? DefaultBackgroundColor;

const centreOnSide = (anchor: string, designed: number, length: number): number => {
  if (anchor === 'left' || anchor === 'top') return designed / 2;
  return anchor === 'right' || anchor === 'bottom' ? length - designed / 2 : length / 2;
};
