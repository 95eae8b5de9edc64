import {
  type Canvas,
  config,
  FabricImage,
  type FabricObject,
  Point,
  type StaticCanvas,
  type TPointerEvent,
} from 'fabric';
import { UI_TAB_DESIGN, UI_TAB_LABEL, UI_TAB_PRINT } from '../../model/constants';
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
import { fitToObjects } from './fitToObjects';
import { LabelBackground } from './LabelBackground';
import { onMouseLeave, onMouseMove, renderRuler } from './rulers';
import { fittingZoom, layOutView, type Size, shiftFor } from './viewLayout';

/** How far a view may be off its centre and still count as centred. */
const CENTRED_WITHIN = 10;
const MIN_ZOOM = 0.05;
const MAX_ZOOM = 10;
const ZOOM_STEP = 0.1;
const MAX_IMAGE_SIZE_IN_LABELS = 10;

let instance: LabelSizeShapeHandler | null = null;

/**
 * Where a window shows its label, and how large. The four canvases share one size, one zoom and one pan, whose
 * origin is the label's centre. They are as large as the view, whatever the zoom: they stand still in a scrolled
 * area of the zoomed label's size, and show the part of the label that is scrolled to.
 */
export class LabelSizeShapeHandler {
  readonly userCanvas: Canvas = getCanvas(CANVAS_ID_USER);
  readonly bgCanvas: StaticCanvas = getCanvas(CANVAS_ID_BACKGROUND);
  readonly animCanvas: StaticCanvas = getCanvas(CANVAS_ID_ANIMATION);
  readonly rulerCanvas: StaticCanvas = getCanvas(CANVAS_ID_RULER);
  /** The scrolling container. */
  readonly labelDiv = document.getElementById('label') as HTMLElement;
  /** What it scrolls, with the canvases in it. */
  private readonly scrolledArea = this.labelDiv?.firstElementChild as HTMLElement;
  private areaSize: Size = { width: 0, height: 0 };
  /** The size that objects were last placed for; 0 before the first. */
  labelRectWidth = 0;
  labelRectHeight = 0;
  /** Names the work that holds the view: the design canvas then leaves it as it is. */
  lockedBy: string | null = null;
  /** Called after every change of zoom. */
  didZoom: (() => void) | undefined;

  private readonly background = new LabelBackground(this.bgCanvas);

  /** The four canvases must be in the page by the first call. */
  static getInstance(): LabelSizeShapeHandler {
    instance ??= new LabelSizeShapeHandler();
    return instance;
  }

  static destroyInstance(): void {
    instance = null;
  }

  private constructor() {
    this.labelDiv?.addEventListener('scroll', () => this.showScrolledPart());
  }

  labelDimensions(label: LabelConfigRecord): LabelDimensions {
    return calculateLabelDimensions(label);
  }

  /** Draws the label's shape and grid. */
  setLabelStyle(label: LabelConfigRecord): void {
    this.background.setStyle(label);
  }

  /** Paints the label, and every object whose colour follows the design's. */
  async setLabelColors(canvasRecord: CanvasRecord): Promise<CanvasRecord> {
    this.background.setColor(canvasRecord.fill);
    const objects = await ReplaceCustomColorWithCanvasRecord(canvasRecord, this.userCanvas);
    this.userCanvas.requestRenderAll();
    return { ...canvasRecord, objects };
  }

  /** Shows another label; resolves with the canvas record in the design's colours. */
  setAllWithAppState(state: AppStateRecord): Promise<CanvasRecord> {
    this.showLabel(state);
    return this.setLabelColors(state.canvasRecord.present);
  }

  /** Shows another label, for objects that are still to come. */
  showLabel({ ui, labelConfig, canvasRecord }: AppStateRecord): void {
    this.setLabelStyle(labelConfig);
    this.resizeLabel(labelConfig);
    this.setBgObjectVisiblity(ui, labelConfig);
    this.background.setColor(canvasRecord.present.fill);
  }

  /** The feed arrow and the rulers show on the tabs that they are for. */
  setBgObjectVisiblity({ tabIndex }: UIStateRecord, label: LabelConfigRecord): void {
    if (tabIndex === UI_TAB_LABEL || tabIndex === UI_TAB_PRINT) this.background.placeArrow(label);
    else this.background.removeArrow();
    const { width, height } = calculateLabelDimensions(label);
    const corner = { left: Math.round(-width / 2), top: Math.round(-height / 2) };
    const showsRulers = label.rulerEnabled && (tabIndex === UI_TAB_LABEL || tabIndex === UI_TAB_DESIGN);
    renderRuler(corner, this.rulerCanvas, label, showsRulers);
  }

  showArrow(show = true): void {
    this.background.showArrow(show);
  }

  /** Takes over a new label size. Objects keep their distance from the edges at the label's anchor. */
  resizeLabel(label: LabelConfigRecord, shouldZoom = true): void {
    const { width, height } = calculateLabelDimensions(label);
    const { labelRectWidth, labelRectHeight } = this;
    if (Math.abs(labelRectWidth - width) < 1 && Math.abs(labelRectHeight - height) < 1) return;
    this.moveObjects(
      shiftFor(label.originX, labelRectWidth, width),
      shiftFor(label.originY, labelRectHeight, height),
    );
    this.labelRectWidth = width;
    this.labelRectHeight = height;
    const fit = this.perfectZoom(label);
    if (shouldZoom && fit !== undefined && fit < this.userCanvas.getZoom()) this.zoomTo(fit, label);
    this.repositionLabel(label);
  }

  /** The configuration of a continuous label cut to the length of its objects, or nothing when it fits. */
  sizeThatFitsContinuous(label: LabelConfigRecord): LabelConfigRecord | undefined {
    return fitToObjects(label, this.userCanvas.getObjects());
  }

  /** Fits canvases and scroll bars to the view's size and zoom. A label in the middle stays there. */
  repositionLabel(label: LabelConfigRecord): void {
    const { labelDiv } = this;
    if (!labelDiv) return;
    const wasCentred = this.isCentred();
    const zoom = this.userCanvas.getZoom();
    const { scrollsX, scrollsY, ...area } = layOutView(this.room(), calculateLabelDimensions(label), zoom);
    labelDiv.style.overflowX = scrollsX ? 'scroll' : 'hidden';
    labelDiv.style.overflowY = scrollsY ? 'scroll' : 'hidden';
    this.areaSize = area;
    Object.assign(this.scrolledArea.style, { width: `${area.width}px`, height: `${area.height}px` });
    this.fitCanvases();
    this.background.coverView(area.width / zoom, area.height / zoom);
    this.background.placeShape(label);
    if (wasCentred) this.scrollToCentre();
    else this.showScrolledPart();
  }

  /** The canvases are as large as the view, and have as many dots as the screen has there. */
  private fitCanvases(): void {
    const room = this.room();
    const { devicePixelRatio } = window;
    const isOtherScreen = devicePixelRatio !== config.devicePixelRatio;
    config.configure({ devicePixelRatio });
    for (const canvas of this.canvases())
      if (isOtherScreen || canvas.width !== room.width || canvas.height !== room.height)
        canvas.setDimensions(room);
  }

  private showScrolledPart(): void {
    const { scrollLeft, scrollTop } = this.labelDiv;
    const { width, height } = this.areaSize;
    const corner = new Point(Math.round(scrollLeft - width / 2), Math.round(scrollTop - height / 2));
    for (const canvas of this.canvases()) canvas.absolutePan(corner);
  }

  /** Takes over another size of the view. A label that filled the old one fills the new one too. */
  resizeView(label: LabelConfigRecord): void {
    const { width, height } = this.userCanvas;
    const fit = fittingZoom({ width, height }, calculateLabelDimensions(label), label.rotate);
    if (this.isAtZoom(fit)) this.zoomToPerfectZoom(label);
    else this.repositionLabel(label);
  }

  /** The zoom at which the whole label shows. */
  perfectZoom(label: LabelConfigRecord): number | undefined {
    if (!this.labelDiv) return;
    return fittingZoom(this.room(), calculateLabelDimensions(label), label.rotate);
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
    this.zoomTo(this.isAtZoom(fit) ? 1 : fit, label, true);
  }

  private isAtZoom(zoom: number): boolean {
    return Math.abs(this.userCanvas.getZoom() - zoom) <= 0.01;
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

  onMouseLeave(): void {
    onMouseLeave(this.rulerCanvas);
  }

  getPosition(): ScrollBoundsRecord {
    return ScrollBoundsRecord({ scrollLeft: this.labelDiv.scrollLeft, scrollTop: this.labelDiv.scrollTop });
  }

  setPosition({ scrollLeft, scrollTop }: ScrollBoundsRecord): void {
    this.labelDiv.scrollLeft = scrollLeft;
    this.labelDiv.scrollTop = scrollTop;
    this.showScrolledPart();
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

  private room(): Size {
    return { width: this.labelDiv.offsetWidth, height: this.labelDiv.offsetHeight };
  }

  private isCentred(): boolean {
    const { scrollLeft, scrollTop, scrollWidth, clientWidth, scrollHeight, clientHeight } = this.labelDiv;
    const offsetX = (scrollWidth - clientWidth) / 2 - scrollLeft;
    const offsetY = (scrollHeight - clientHeight) / 2 - scrollTop;
    return Math.abs(offsetX) < CENTRED_WITHIN && Math.abs(offsetY) < CENTRED_WITHIN;
  }

  private scrollToCentre(): void {
    const { labelDiv } = this;
    labelDiv.scrollLeft = (labelDiv.scrollWidth - labelDiv.clientWidth) / 2;
    labelDiv.scrollTop = (labelDiv.scrollHeight - labelDiv.clientHeight) / 2;
    this.showScrolledPart();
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
}
