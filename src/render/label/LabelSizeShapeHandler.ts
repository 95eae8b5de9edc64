import {
  type Canvas,
  FabricImage,
  type FabricObject,
  Group,
  loadSVGFromString,
  Path,
  Point,
  Rect,
  Shadow,
  type StaticCanvas,
  type TPointerEvent,
  util,
} from 'fabric';
import { DefeatWhite } from '../../model/constants';
import {
  type AppStateRecord,
  type CanvasRecord,
  type LabelConfigRecord,
  ScrollBoundsRecord,
  type UIStateRecord,
} from '../../model/records';
import { getCanvas } from '../canvases';
import { CANVAS_ID_ANIMATION, CANVAS_ID_BACKGROUND, CANVAS_ID_RULER, CANVAS_ID_USER } from '../fabricSetup';
import { safeScaleForMinimumPixel, safeScaleForWholeMeasure } from '../images/scaling';
import { calculateLabelDimensions, type LabelDimensions } from '../labelDimensions';
import { ReplaceCustomColorWithCanvasRecord } from '../recolor';
import { Grid } from './Grid';
import { labelOutlinePath } from './outline';
import { onMouseMove, renderRuler } from './rulers';
import {
  calculateGrid,
  measurementToPixels,
  mmToPixels,
  pixelsToMeasurement,
  pixelsToMeasurementString,
} from './units';

/** Room around the zoomed label, in pixels of the screen. */
export const LabelPadding = 200;
const ARROW_PADDING = 120;
const SCROLL_BAR_ALLOWANCE = 10;
/** How much of the padding a view may lack before it scrolls. */
const TIGHTER_BY = 20;
/** How far a view may be off its centre and still count as centred. */
const CENTRED_WITHIN = 10;
const FULL_BLEED = 30;
const MIN_ZOOM = 0.05;
const MAX_ZOOM = 10;
const ZOOM_STEP = 0.1;
const MAX_IMAGE_SIZE_IN_LABELS = 10;

const TAB_LABEL = 0;
const TAB_DESIGN = 1;
const TAB_PRINT = 3;

const DefaultLabelRectOpts = {
  uuid: 'bglabelRect',
  top: 0,
  left: 0,
  fill: DefeatWhite,
  selectable: false,
  hoverCursor: 'default',
  visible: true,
} as const;

const BackgroundShadow = { color: 'rgba(0, 0, 0, 0.5)', blur: 15, offsetX: 0, offsetY: 4, nonScaling: true };

/** Distance of the feed arrow's centre from the label's edge. */
const ARROW_DISTANCE = 52.5;
const ARROW_SCALE = 0.57;
const ARROW_PATH = 'M0 25h45V0l46 47L45 94V69H0z';

let instance: LabelSizeShapeHandler | null = null;

/**
 * What surrounds a design's objects: the label's shape, grid and feed arrow, and where the window shows them.
 * The four canvases share one zoom and one pan, whose origin is the label's centre.
 */
export class LabelSizeShapeHandler {
  readonly userCanvas: Canvas = getCanvas(CANVAS_ID_USER);
  readonly bgCanvas: StaticCanvas = getCanvas(CANVAS_ID_BACKGROUND);
  readonly animCanvas: StaticCanvas = getCanvas(CANVAS_ID_ANIMATION);
  readonly rulerCanvas: StaticCanvas = getCanvas(CANVAS_ID_RULER);
  /** The scrolling container of the canvases. */
  readonly labelDiv = document.getElementById('label') as HTMLElement;
  /** The size that objects were last placed for; 0 before the first. */
  labelRectWidth = 0;
  labelRectHeight = 0;
  /** Names the work that holds the view: the design canvas then leaves it as it is. */
  lockedBy: string | null = null;
  /** Called after every change of zoom. */
  didZoom: (() => void) | undefined;

  private readonly dimRect = new Rect({
    uuid: 'dimRect',
    fill: 'rgba(0, 40, 65, 255)',
    opacity: 0,
    strokeWidth: 0,
    selectable: false,
    hoverCursor: 'default',
  });
  private readonly grid = new Grid();
  private readonly arrow = new Path(ARROW_PATH, {
    uuid: 'arrow',
    fill: 'rgba(80, 80, 80, 255)',
    strokeWidth: 0,
    scaleX: ARROW_SCALE,
    scaleY: ARROW_SCALE,
    originX: 'center',
    originY: 'center',
    selectable: false,
    hoverCursor: 'default',
    objectCaching: false,
  });
  private labelRect: FabricObject = new Rect({
    ...DefaultLabelRectOpts,
    strokeWidth: 0,
    shadow: new Shadow(BackgroundShadow),
  });
  private createdObjects = false;
  /** Counts the requested shapes: one that loads slowly must not replace a later one. */
  private shapeRequests = 0;

  static readonly mmToPixels = mmToPixels;
  static readonly pixelsToMeasurement = pixelsToMeasurement;
  static readonly pixelsToMeasurementString = pixelsToMeasurementString;
  static readonly measurementToPixels = measurementToPixels;
  static readonly calculateGrid = calculateGrid;

  /** The four canvases must be in the page by the first call. */
  static getInstance(): LabelSizeShapeHandler {
    instance ??= new LabelSizeShapeHandler();
    return instance;
  }

  static destroyInstance(): void {
    instance = null;
  }

  private constructor() {}

  /** Makes the background objects, once. */
  createObjects(label: LabelConfigRecord): void {
    if (this.createdObjects) return;
    this.createdObjects = true;
    const { width, height } = calculateLabelDimensions(label);
    this.labelRect.set({ width, height });
    this.bgCanvas.add(this.dimRect, this.labelRect, this.grid);
    this.setLabelStyle(label);
  }

  labelDimensions(label: LabelConfigRecord): LabelDimensions {
    this.createObjects(label);
    return calculateLabelDimensions(label);
  }

  /** Draws the label's shape and grid. */
  setLabelStyle(label: LabelConfigRecord): void {
    const request = ++this.shapeRequests;
    const isOwnShape = label.roundPercent === null;
    if (isOwnShape && !label.backgroundImage) {
      this.labelRect.set({ opacity: 0 });
      this.grid.set({ visible: false });
      this.bgCanvas.requestRenderAll();
      return;
    }
    const outline = isOwnShape ? null : labelOutlinePath(label);
    this.grid.layOut(label, outline);
    if (outline !== null) {
      this.replaceLabelRect(new Path(outline, { strokeWidth: 0, fillRule: 'evenodd' }), label);
      return;
    }
    loadSVGFromString(label.backgroundImage ?? '')
      .then(({ objects }) => {
        const shapes = objects.filter((object) => object !== null);
        // The library counts the width of outlines that aren't drawn.
        for (const shape of shapes) if (!shape.stroke) shape.set({ strokeWidth: 0 });
        if (shapes.length === 0) console.warn('could not generate label shape svg');
        else if (request === this.shapeRequests) this.replaceLabelRect(util.groupSVGElements(shapes), label);
      })
      .catch((error) => console.warn('could not generate label shape svg', error));
  }

  /** Paints the label, and every object whose colour follows the design's. */
  async setLabelColors(_label: LabelConfigRecord, canvasRecord: CanvasRecord): Promise<CanvasRecord> {
    paint(this.labelRect, canvasRecord.fill);
    const objects = await ReplaceCustomColorWithCanvasRecord(canvasRecord, this.userCanvas);
    this.bgCanvas.requestRenderAll();
    this.userCanvas.requestRenderAll();
    return { ...canvasRecord, objects };
  }

  setAll(ui: UIStateRecord, label: LabelConfigRecord, canvasRecord: CanvasRecord): Promise<CanvasRecord> {
    this.createObjects(label);
    this.setLabelStyle(label);
    this.resizeLabel(label);
    this.setBgObjectVisiblity(ui, label);
    return this.setLabelColors(label, canvasRecord);
  }

  setAllWithAppState({ ui, labelConfig, canvasRecord }: AppStateRecord): Promise<CanvasRecord> {
    return this.setAll(ui, labelConfig, canvasRecord.present);
  }

  /** The feed arrow shows on the tabs that are about the label itself. */
  setBgObjectVisiblity({ tabIndex }: UIStateRecord, label: LabelConfigRecord): void {
    const { width, height } = this.labelDimensions(label);
    if (tabIndex === TAB_LABEL || tabIndex === TAB_PRINT) {
      this.arrow.set(
        label.rotate
          ? { angle: 0, left: width / 2 + ARROW_DISTANCE, top: 0 }
          : { angle: 90, left: 0, top: height / 2 + ARROW_DISTANCE },
      );
      this.arrow.setCoords();
      if (!this.bgCanvas.contains(this.arrow)) this.bgCanvas.add(this.arrow);
    } else {
      this.bgCanvas.remove(this.arrow);
    }
    this.bgCanvas.requestRenderAll();
    const showsRulers = label.rulerEnabled && (tabIndex === TAB_LABEL || tabIndex === TAB_DESIGN);
    const corner = { left: Math.round(-width / 2), top: Math.round(-height / 2) };
    renderRuler(corner, this.rulerCanvas, label, showsRulers);
  }

  showArrow(show = true): void {
    this.arrow.set({ opacity: show ? 1 : 0 });
    this.bgCanvas.requestRenderAll();
  }

  /** Takes over a new label size. Objects keep their distance from the edges at the label's anchor. */
  resizeLabel(label: LabelConfigRecord, shouldZoom = true): void {
    const { width, height } = this.labelDimensions(label);
    const lostWidth = this.labelRectWidth - width;
    const lostHeight = this.labelRectHeight - height;
    if (Math.abs(lostWidth) < 1 && Math.abs(lostHeight) < 1) return;
    this.moveObjects(shiftFor(label.originX, lostWidth), shiftFor(label.originY, lostHeight));
    this.labelRectWidth = width;
    this.labelRectHeight = height;
    const fit = this.perfectZoom(label);
    if (shouldZoom && fit !== undefined && fit < this.userCanvas.getZoom()) this.zoomTo(fit, label);
    this.repositionLabel(label);
  }

  /** The configuration of a continuous label cut to the length of its objects, or nothing when it fits. */
  sizeThatFitsContinuous(label: LabelConfigRecord): LabelConfigRecord | undefined {
    if (!label.userContinuous) return;
    const objects = this.userCanvas.getObjects();
    if (objects.length === 0) {
      console.log('no objects');
      return;
    }
    const boxes = objects.filter(({ opacity }) => opacity === 1).map((object) => object.getBoundingRect());
    if (boxes.length === 0) return;
    const { width, height } = calculateLabelDimensions(label);
    const margin = measurementToPixels(label, Number(label.marginBottomMeasure) || 0);
    const farthest = label.rotate
      ? Math.max(...boxes.map((box) => box.left + box.width))
      : Math.max(...boxes.map((box) => box.top + box.height));
    const length = label.rotate ? width : height;
    const fitted = farthest + length / 2 + margin;
    if (Math.abs(fitted - length) <= 1) return;
    const measure = pixelsToMeasurementString(label, fitted);
    return { ...label, [label.rotate ? 'widthMeasure' : 'heightMeasure']: measure };
  }

  /** Gives the canvases the size of the view, or of the zoomed label where that is larger. */
  repositionLabel(label: LabelConfigRecord): void {
    if (!this.labelDiv) return;
    const { width, height } = this.labelDimensions(label);
    const zoom = this.userCanvas.getZoom();
    const { labelDiv } = this;
    const offsetX = Math.max(0, labelDiv.scrollWidth - labelDiv.clientWidth) / 2 - labelDiv.scrollLeft;
    const offsetY = Math.max(0, labelDiv.scrollHeight - labelDiv.clientHeight) / 2 - labelDiv.scrollTop;
    const wasCentred = Math.abs(offsetX) < CENTRED_WITHIN && Math.abs(offsetY) < CENTRED_WITHIN;

    const room = { width: labelDiv.offsetWidth, height: labelDiv.offsetHeight };
    // A small view of the label has smaller margins, so that the whole label shows without scroll bars.
    const padding = LabelPadding * Math.min(1, 2 * zoom);
    const padded = { width: width * zoom + padding, height: height * zoom + padding };
    const { scrollsX, scrollsY } = scrollBars(room, padded);
    const view = {
      width: scrollsX ? Math.max(room.width, Math.floor(padded.width)) : room.width,
      height: scrollsY ? Math.max(room.height, Math.floor(padded.height)) : room.height,
    };
    labelDiv.style.overflowX = scrollsX ? 'scroll' : 'hidden';
    labelDiv.style.overflowY = scrollsY ? 'scroll' : 'hidden';

    const corner = new Point(Math.round(-view.width / 2), Math.round(-view.height / 2));
    for (const canvas of this.canvases()) {
      if (canvas.width !== view.width || canvas.height !== view.height) canvas.setDimensions(view);
      canvas.absolutePan(corner);
    }
    this.dimRect.set({
      left: Math.round(-view.width / zoom / 2 - FULL_BLEED),
      top: Math.round(-view.height / zoom / 2 - FULL_BLEED),
      width: view.width / zoom + 2 * FULL_BLEED,
      height: view.height / zoom + 2 * FULL_BLEED,
    });
    if (wasCentred) this.scrollToCentre();
    this.placeLabelRect(label);
    this.bgCanvas.requestRenderAll();
  }

  /** The zoom at which the whole label shows. */
  perfectZoom(label: LabelConfigRecord): number | undefined {
    if (!this.labelDiv) return;
    const { width, height } = this.labelDimensions(label);
    return Math.min(
      this.labelDiv.offsetWidth / (width + 2 * LabelPadding + (label.rotate ? ARROW_PADDING : 0)),
      this.labelDiv.offsetHeight / (height + 2 * LabelPadding + (label.rotate ? 0 : ARROW_PADDING)),
    );
  }

  zoomTo(zoom: number, label: LabelConfigRecord, center = false, skipDidZoom = false): void {
    if (!this.labelDiv) return;
    const clamped = Math.max(MIN_ZOOM, Math.min(MAX_ZOOM, zoom));
    for (const canvas of this.canvases()) canvas.setZoom(clamped);
    this.repositionLabel(label);
    if (!skipDidZoom) this.didZoom?.();
    if (center) this.scrollToCentre();
  }

  zoomToPerfectZoom(label: LabelConfigRecord): void {
    this.zoomTo(this.perfectZoom(label) ?? 1, label, true);
  }

  /** Between the whole label and its true size. */
  handleZoomToggle(label: LabelConfigRecord): void {
    const fit = this.perfectZoom(label) ?? 1;
    this.zoomTo(Math.abs(this.userCanvas.getZoom() - fit) > 0.01 ? fit : 1, label, true);
  }

  handleZoomIn(label: LabelConfigRecord): void {
    this.handleZoom(ZOOM_STEP, label);
  }

  handleZoomOut(label: LabelConfigRecord): void {
    this.handleZoom(-ZOOM_STEP, label);
  }

  handleZoom(step: number, label: LabelConfigRecord): void {
    this.zoomTo(this.userCanvas.getZoom() + step, label);
  }

  onMouseMove(event: TPointerEvent): void {
    onMouseMove(this.userCanvas.getScenePoint(event), this.rulerCanvas);
  }

  getPosition(): ScrollBoundsRecord {
    return ScrollBoundsRecord({ scrollLeft: this.labelDiv.scrollLeft, scrollTop: this.labelDiv.scrollTop });
  }

  setPosition({ scrollLeft, scrollTop }: ScrollBoundsRecord): void {
    this.labelDiv.scrollLeft = scrollLeft;
    this.labelDiv.scrollTop = scrollTop;
  }

  /** Keeps a picture that the user scales below ten times the label's longer side. */
  limitImageSize(image: FabricObject): void {
    const largest = MAX_IMAGE_SIZE_IN_LABELS * Math.max(this.labelRectWidth, this.labelRectHeight);
    const side = Math.max(image.getScaledWidth(), image.getScaledHeight());
    if (side <= largest) return;
    const natural = image instanceof FabricImage ? image.getOriginalSize() : image;
    const width = natural.width || 1;
    const smaller = safeScaleForMinimumPixel((image.scaleX * largest) / side, width, natural.height || 1);
    image.scale(safeScaleForWholeMeasure(smaller, width));
    image.canvas?.requestRenderAll();
  }

  private canvases(): StaticCanvas[] {
    return [this.bgCanvas, this.userCanvas, this.animCanvas, this.rulerCanvas];
  }

  private scrollToCentre(): void {
    const { labelDiv } = this;
    labelDiv.scrollLeft = (labelDiv.scrollWidth - labelDiv.clientWidth) / 2;
    labelDiv.scrollTop = (labelDiv.scrollHeight - labelDiv.clientHeight) / 2;
  }

  private moveObjects(dx: number, dy: number): void {
    // Selected objects lie in the coordinates of their selection, which moves them all.
    const movable = new Set(this.userCanvas.getObjects().map((object) => object.group ?? object));
    for (const object of movable) {
      object.set({ left: object.left + dx, top: object.top + dy, selectable: this.userCanvas.selection });
      object.setCoords();
    }
    this.userCanvas.requestRenderAll();
  }

  private replaceLabelRect(shape: FabricObject, label: LabelConfigRecord): void {
    const { width, height } = calculateLabelDimensions(label);
    const old = this.labelRect;
    const scale = Math.max(width, height) / Math.max(shape.width, shape.height);
    shape.set({
      ...DefaultLabelRectOpts,
      originX: 'left',
      originY: 'top',
      scaleX: scale,
      scaleY: scale,
      opacity: 1,
      shadow: new Shadow(BackgroundShadow),
      // Without a cache, each part of a group would cast its shadow on the others.
      objectCaching: shape instanceof Group,
    });
    paint(shape, old.fill as string);
    const shownWidth = shape.width * scale;
    // A shape that lies across the label is turned about the corner that then is its top left one.
    if (Math.abs(shownWidth - height) < Math.abs(shownWidth - width))
      shape.set({ angle: 90, originY: 'bottom' });
    this.bgCanvas.remove(old);
    this.bgCanvas.insertAt(0, shape);
    this.labelRect = shape;
    this.placeLabelRect(label);
    this.bgCanvas.requestRenderAll();
  }

  private placeLabelRect(label: LabelConfigRecord): void {
    const { width, height } = calculateLabelDimensions(label);
    this.labelRect.set({ left: Math.round(-width / 2), top: Math.round(-height / 2) });
    this.labelRect.setCoords();
  }
}

const shiftFor = (anchor: string, lost: number): number => {
  if (anchor === 'left' || anchor === 'top') return lost / 2;
  return anchor === 'right' || anchor === 'bottom' ? -lost / 2 : 0;
};

interface Size {
  readonly width: number;
  readonly height: number;
}

/** A scroll bar takes room from the other axis, which may then need one as well. */
const scrollBars = (room: Size, content: Size): { scrollsX: boolean; scrollsY: boolean } => {
  // The fitting zoom fills the view to the pixel, which may have changed by some since.
  const fits = (length: number, roomForIt: number): boolean => length - TIGHTER_BY <= roomForIt;
  const scrollsY = !fits(content.height, room.height);
  const scrollsX = !fits(content.width, room.width - (scrollsY ? SCROLL_BAR_ALLOWANCE : 0));
  return {
    scrollsX,
    scrollsY: scrollsY || (scrollsX && !fits(content.height, room.height - SCROLL_BAR_ALLOWANCE)),
  };
};

const paint = (shape: FabricObject, fill: string): void => {
  shape.set({ fill });
  if (shape instanceof Group) for (const part of shape.getObjects()) paint(part, fill);
};
