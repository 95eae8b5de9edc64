import { classRegistry, type GraphemeBBox, IText, Path } from 'fabric';
import { AlwaysSavedProperties } from '../fabricSetup';
import './rightToLeft';
import { arcLength, arcPath, type CurvePlacement, curvePlacement } from './arc';
import { vectorText } from './vectorText';

export const CANVAS_TYPE_CURVED_TEXT = 'curved-text';
export const CANVAS_CLASS_CURVED_TEXT = 'CurvedText';

const savedFields = ['arcWidth', 'arcHeight', 'scaleXTarget', 'arcWidthTarget', 'arcHeightTarget'];

/** The room around the path, in line heights: half of it on each side. */
const ROOM = 1.1;
/** The part of the arc that a text too long for it may fill. */
const FULLEST = 0.98;
/** No side of the arc gets smaller, in the object's own units. */
export const SMALLEST_ARC = 10;

interface PathOptions {
  /** Shows the guide that the text follows. */
  readonly visible?: boolean;
}

/**
 * One line along a part of an ellipse. The arc keeps its size on the canvas: a text too long for it is scaled
 * down, and back up as soon as it fits.
 */
export class CurvedText extends IText {
  /** The half ellipse's width and height, in the object's own units. */
  declare arcWidth: number;
  declare arcHeight: number;
  /** What the user wants, kept while the text is scaled down. */
  declare scaleXTarget: number | null;
  declare arcWidthTarget: number | null;
  declare arcHeightTarget: number | null;

  static override type = CANVAS_TYPE_CURVED_TEXT;
  static override ownDefaults = {
    ...IText.ownDefaults,
    textAlign: 'center',
    originX: 'center',
    originY: 'bottom',
    arcWidth: 200,
    arcHeight: 100,
    scaleXTarget: null,
    arcWidthTarget: null,
    arcHeightTarget: null,
  } as typeof IText.ownDefaults;

  static override getDefaults(): Record<string, unknown> {
    return { ...IText.getDefaults(), ...CurvedText.ownDefaults };
  }

  constructor(text: string, options: Partial<CurvedText> = {}) {
    super(text, { ...CurvedText.ownDefaults, ...options });
    this.rescale();
  }

  /** Sets the scale that the user wants, or returns to it, and fits the text to the arc again. */
  rescale(newScale?: number | null, options?: PathOptions): void {
    const scale = newScale ?? this.wantedScale;
    const growth = this.wantedScale / scale;
    this.fitToArc(scale, growth, growth, options);
  }

  /** Gives the arc another size. The letters keep theirs while they fit. */
  stretchArc(byWidth: number, byHeight: number): void {
    this.fitToArc(this.wantedScale, byWidth, byHeight, { visible: true });
  }

  /** Its text is edited in the panel: there is no cursor on a curve. */
  override enterEditing(): void {}

  override initDimensions(): void {
    super.initDimensions();
    if (!this.path) return;
    // As large on the canvas for a text scaled down, so that the arc stays where it is.
    const room = (this.getHeightOfLine(0) * ROOM * this.wantedScale) / this.scaleX;
    this.width += room;
    this.height += room;
  }

  // biome-ignore lint/suspicious/noExplicitAny: the saved form is the library's, which types it by its callers
  override toObject(): any {
    return super.toObject([...AlwaysSavedProperties, ...savedFields] as never[]);
  }

  /** The export forgets which line of the letters lies on the path, and would draw them by their base line. */
  _createTextCharSpan(
    character: string,
    style: object,
    left: number,
    top: number,
    box: GraphemeBBox,
  ): string {
    const context = document.createElement('canvas').getContext('2d')!;
    this._setTextStyles(context, { ...this.getCompleteStyleDeclaration(0, 0), ...style });
    const depth = -context.measureText('x').alphabeticBaseline;
    const angle = box.angle ?? 0;
    const moved = {
      ...box,
      renderLeft: box.renderLeft! - depth * Math.sin(angle),
      renderTop: box.renderTop! + depth * Math.cos(angle),
    };
    return createTextCharSpan.call(this, character, style, left, top, moved);
  }

  private get wantedScale(): number {
    return this.scaleXTarget ?? this.scaleX;
  }

  private fitToArc(scale: number, byWidth: number, byHeight: number, options?: PathOptions): void {
    const arcWidth = (this.arcWidthTarget ?? this.arcWidth) * byWidth;
    const arcHeight = (this.arcHeightTarget ?? this.arcHeight) * byHeight;
    const placement = curvePlacement(this.originX, this.originY);
    const length = arcLength(placement, arcWidth, arcHeight);
    const fit = length > 0 ? this.measureLine(0).width / length : 0;
    const isTooLong = fit > 1;
    Object.assign(this, { arcWidth, arcHeight });
    this.scaleXTarget = isTooLong ? scale : null;
    this.arcWidthTarget = isTooLong ? arcWidth : null;
    this.arcHeightTarget = isTooLong ? arcHeight : null;
    // What the text loses in scale, the arc gains in the object's own units.
    const reduction = isTooLong ? fit / FULLEST : 1;
    this.scaleX = scale / reduction;
    this.scaleY = this.scaleX;
    this.follow(placement, arcWidth * reduction, arcHeight * reduction, options);
  }

  private follow(placement: CurvePlacement, width: number, height: number, options?: PathOptions): void {
    const { pathSide, pathAlign } = placement;
    const path = new Path(arcPath(placement, width, height), {
      strokeWidth: 3,
      stroke: 'red',
      strokeDashArray: [5, 5],
      fill: 'rgba(0,0,0,0)',
      visible: options?.visible ?? false,
    });
    this.set({ path, pathSide, pathAlign });
  }
}

const createTextCharSpan = vectorText._createTextCharSpan;

classRegistry.setClass(CurvedText, CANVAS_TYPE_CURVED_TEXT);
classRegistry.setClass(CurvedText, CANVAS_CLASS_CURVED_TEXT);
