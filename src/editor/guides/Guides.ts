import type { Canvas, FabricObject } from 'fabric';
import { Point } from 'fabric';
import { align, type Box, type Guide } from './alignment';

const COLOR = 'rgb(64,133,202)';

/** Lines a dragged object up with the others, and shows what it is lined up with. */
export class Guides {
  /** Its size stays while it is dragged. */
  private moved: Box | null = null;
  private stack: readonly (Box | null)[] = [];
  private shown: readonly Guide[] = [];

  constructor(private readonly canvas: Canvas) {
    canvas.on('after:render', () => this.draw());
  }

  /** Notes where everything stands that the object may be lined up with. */
  begin(target: FabricObject): void {
    const moved = new Set([target, ...this.canvas.getActiveObjects()]);
    this.moved = boxOf(target);
    this.stack = this.canvas
      .getObjects()
      .filter(({ opacity }) => opacity > 0)
      .reverse()
      .map((object) => (moved.has(object) ? null : boxOf(object)));
  }

  /** Puts the object where it is lined up, when it is near enough. */
  catch(target: FabricObject): void {
    if (!this.moved) return;
    const { x, y } = target.getCenterPoint();
    const aligned = align({ ...this.moved, x, y }, this.stack, this.canvas.getZoom());
    target.setPositionByOrigin(new Point(aligned.x, aligned.y), 'center', 'center');
    this.shown = aligned.guides;
  }

  clear(): void {
    this.shown = [];
  }

  private draw(): void {
    const { contextTop, viewportTransform } = this.canvas;
    if (this.shown.length === 0) return;
    contextTop.save();
    contextTop.strokeStyle = COLOR;
    contextTop.lineWidth = 1;
    contextTop.beginPath();
    for (const { isUpright, at, from, to } of this.shown) {
      const [start, end] = [from, to].map((end) =>
        (isUpright ? new Point(at, end) : new Point(end, at)).transform(viewportTransform),
      ) as [Point, Point];
      // Between two rows of pixels a line would be two pixels wide.
      contextTop.moveTo(Math.floor(start.x) + 0.5, Math.floor(start.y) + 0.5);
      contextTop.lineTo(Math.floor(end.x) + 0.5, Math.floor(end.y) + 0.5);
    }
    contextTop.stroke();
    contextTop.restore();
    this.canvas.contextTopDirty = true;
  }
}

/** A turned object counts with the upright box around it. */
const boxOf = (object: FabricObject): Box => {
  const { left, top, width, height } = object.getBoundingRect();
  return { x: left + width / 2, y: top + height / 2, halfWidth: width / 2, halfHeight: height / 2 };
};
