import { Path } from 'fabric';

/** Reach of each stroke beyond the label's edge, in pixels of the screen. */
const SHADOW_REACHES = [1, 2, 4, 6, 8, 10, 12, 14];
const SHADOW_DROP = 2;
const SHADOW_COLOR = 'rgba(27, 36, 48, 0.015)';

/**
 * The label's outline, lying on the desk with a soft shadow. A few wide, faint strokes make it: without a graphics
 * processor, a blurred one takes a third of the time of every frame.
 */
export class LabelShape extends Path {
  static override type = 'label-shape';

  override _render(context: CanvasRenderingContext2D): void {
    const pixel = 1 / (this.scaleX * (this.canvas?.getZoom() ?? 1));
    context.save();
    context.translate(0, SHADOW_DROP * pixel);
    context.strokeStyle = SHADOW_COLOR;
    context.lineJoin = 'round';
    for (const reach of SHADOW_REACHES) {
      context.lineWidth = 2 * reach * pixel;
      this._renderPathCommands(context);
      context.stroke();
    }
    context.restore();
    super._render(context);
  }
}
