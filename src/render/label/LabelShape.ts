import { Path } from 'fabric';

/** Where the label touches the desk, and the wide light of the room: in pixels of the screen. */
const shadows = [
  { color: 'rgba(27, 36, 48, 0.07)', drop: 1, reaches: [1] },
  { color: 'rgba(27, 36, 48, 0.008)', drop: 5, reaches: [3, 5, 7, 9, 12, 16] },
];

/**
 * The label's outline, lying on the desk with a soft shadow. A few wide, faint strokes make it: without a graphics
 * processor, a blurred one takes a third of the time of every frame.
 */
export class LabelShape extends Path {
  static override type = 'label-shape';

  override _render(context: CanvasRenderingContext2D): void {
    const pixel = 1 / (this.scaleX * (this.canvas?.getZoom() ?? 1));
    for (const { color, drop, reaches } of shadows) {
      context.save();
      context.translate(0, drop * pixel);
      context.strokeStyle = color;
      context.lineJoin = 'round';
      for (const reach of reaches) {
        context.lineWidth = 2 * reach * pixel;
        this._renderPathCommands(context);
        context.stroke();
      }
      context.restore();
    }
    super._render(context);
  }
}
