import { Color, FabricText, type GraphemeBBox } from 'fabric';

/** What the canvas library keeps to itself: how it writes texts as vectors. */
export interface VectorText {
  _createTextCharSpan(text: string, style: object, left: number, top: number, box: GraphemeBBox): string;
  _setSVGTextLineText(
    this: FabricText & VectorText,
    spans: string[],
    line: number,
    left: number,
    top: number,
  ): void;
  _getSVGTextAndBg(
    this: FabricText,
    top: number,
    left: number,
  ): { textSpans: string[]; textBgRects: string[] };
  getSvgTextDecoration(style: object): string;
}

export const vectorText = FabricText.prototype as unknown as VectorText;

// Lines below and through texts are the same bars as on the canvas. A browser would draw them in its own way.

const { _getSVGTextAndBg } = vectorText;

vectorText.getSvgTextDecoration = () => '';

vectorText._getSVGTextAndBg = function (top, left) {
  const drawing = _getSVGTextAndBg.call(this, top, left);
  const bars = new Bars();
  for (const kind of ['underline', 'overline', 'linethrough'] as const)
    this._renderTextDecoration(bars as unknown as CanvasRenderingContext2D, kind);
  drawing.textBgRects.push(...bars.drawn);
  return drawing;
};

/** As much of a canvas as the library needs to draw these bars. */
class Bars {
  readonly drawn: string[] = [];
  fillStyle = '';
  private place = '';

  save(): void {}

  restore(): void {
    this.place = '';
  }

  translate(x: number, y: number): void {
    this.place = `translate(${x} ${y})`;
  }

  rotate(angle: number): void {
    this.place += ` rotate(${(angle * 180) / Math.PI})`;
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    const fill = new Color(this.fillStyle).toRgba();
    this.drawn.push(
      `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}" transform="${this.place}"/>`,
    );
  }
}
