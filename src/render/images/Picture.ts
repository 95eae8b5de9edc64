import { Canvas2dFilterBackend, classRegistry, FabricImage, setFilterBackend } from 'fabric';
import { isSelected } from '../fabricSetup';
import { Dither } from './filters';

/** Sides longer than this are filtered at a smaller size. */
const MAX_FILTERED_SIDE = 4096;

/**
 * A picture or barcode on the canvas. A dithered picture is first brought to the size at which it prints, so
 * that each of its dots is one dot of the label. Scaling is the browser's, which is smoother than the canvas
 * library's resize filter and a hundred times faster.
 */
export class Picture extends FabricImage {
  /** Shows a drawing that has fewer dots than its size says, as a barcode of half size does. */
  setDrawing(element: HTMLCanvasElement | HTMLImageElement, density: number): void {
    this.setElement(element, { width: element.width / density, height: element.height / density });
    this._filterScalingX = density;
    this._filterScalingY = density;
  }

  override applyFilters(filters = this.filters): void {
    const chain = filters.filter((filter) => filter && !filter.isNeutralState());
    if (chain.some((filter) => filter instanceof Dither)) this.applyAtPrintedSize(chain);
    else super.applyFilters(chain);
  }

  private applyAtPrintedSize(chain: typeof this.filters): void {
    const { width, height } = this.printedSize();
    const element = document.createElement('canvas');
    element.width = width;
    element.height = height;
    const context = element.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
    context.imageSmoothingQuality = 'high';
    context.drawImage(this._originalElement, 0, 0, width, height);
    const imageData = context.getImageData(0, 0, width, height);
    for (const filter of chain) filter.applyTo2d({ imageData } as Parameters<typeof filter.applyTo2d>[0]);
    context.putImageData(imageData, 0, 0);
    this._element = element;
    this._filteredEl = element;
    this._filterScalingX = width / this.width;
    this._filterScalingY = height / this.height;
    this.set('dirty', true);
  }

  override applyResizeFilters(): void {}

  override _render(context: CanvasRenderingContext2D): void {
    // While it is sized by hand, its dots only come along.
    if (this.isDithered() && !this.isDragged() && this.isResized()) this.applyFilters();
    const isCoarse = !this.isDithered() && this._filterScalingX < 1;
    context.imageSmoothingEnabled = (this.imageSmoothing && !isCoarse) || this.isReduced();
    context.imageSmoothingQuality = 'high';
    this._stroke(context);
    this._renderPaintInOrder(context);
  }

  /** Under the pointer, a selected picture shows as it is without its filters. */
  override _renderFill(context: CanvasRenderingContext2D): void {
    if (!this.isLookedAt) {
      super._renderFill(context);
      return;
    }
    const { _element, _filterScalingX, _filterScalingY } = this;
    Object.assign(this, { _element: this._originalElement, _filterScalingX: 1, _filterScalingY: 1 });
    context.imageSmoothingEnabled = true;
    super._renderFill(context);
    Object.assign(this, { _element, _filterScalingX, _filterScalingY });
  }

  private isDragged(): boolean {
    return Boolean(this.canvas?._currentTransform?.actionPerformed) && isSelected(this);
  }

  get isLookedAt(): boolean {
    const { canvas } = this;
    return (
      canvas?._hoveredTarget === this && !canvas._currentTransform && this.isDithered() && isSelected(this)
    );
  }

  /** The library forgets that a filtered picture may have other dots than its own. */
  override _toSVG(): string[] {
    // A stranger's design can have texts there, which would become part of the drawing.
    const [cropX, cropY, width, height] = [this.cropX, this.cropY, this.width, this.height].map(Number);
    const original = this._originalElement as HTMLImageElement;
    const density = original === this._element ? this._filterScalingX : 1;
    const ownWidth = (original.naturalWidth || original.width) / density;
    const ownHeight = (original.naturalHeight || original.height) / density;
    const place = `x="${-width / 2}" y="${-height / 2}" width="${width}" height="${height}"`;
    const part = `viewBox="${cropX} ${cropY} ${width} ${height}" preserveAspectRatio="none"`;
    const picture = `width="${ownWidth}" height="${ownHeight}" preserveAspectRatio="none"`;
    const rendering = this.imageSmoothing ? '' : ' image-rendering="pixelated"';
    const source = this.getSrc(true).replace(/[&"<>]/g, (character) => `&#${character.charCodeAt(0)};`);
    return [
      '<g ',
      'COMMON_PARTS',
      `><svg ${place} ${part}><image ${picture}${rendering} xlink:href="${source}"/></svg></g>\n`,
    ];
  }

  private isDithered(): boolean {
    return this._filteredEl !== undefined && this.filters.some((filter) => filter instanceof Dither);
  }

  /** Whether the view shows several of the picture's dots as one, which must then be mixed. */
  private isReduced(): boolean {
    if (this.isDithered()) return (this.canvas?.getZoom() ?? 1) < 1;
    const { x, y } = this.getTotalObjectScaling();
    return Math.min(Math.abs(x), Math.abs(y)) < this._filterScalingX;
  }

  private isResized(): boolean {
    const { width, height } = this.printedSize();
    return width !== this._filteredEl?.width || height !== this._filteredEl.height;
  }

  private printedSize(): { width: number; height: number } {
    const scale = this.getObjectScaling();
    const width = this.width * Math.abs(scale.x);
    const height = this.height * Math.abs(scale.y);
    const reduction = Math.min(1, MAX_FILTERED_SIDE / Math.max(width, height));
    return {
      width: Math.max(1, Math.round(width * reduction)),
      height: Math.max(1, Math.round(height * reduction)),
    };
  }
}

classRegistry.setClass(Picture, 'image');
// One path for all filters: what shows is what prints, to the byte, on any computer.
setFilterBackend(new Canvas2dFilterBackend());
