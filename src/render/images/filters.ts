import { Color, classRegistry, filters, type T2DPipelineState } from 'fabric';
import { DitherWithKind } from '../../lib/dither';
import { DITHER_KIND_THRESHOLD, DitherKindMap } from '../../model/constants';

// The program's own picture filters. Design files hold them by these names and fields.

interface DitherFields {
  color: string;
  brightness: number;
  /** Stored with the design, without effect. */
  rotate: boolean;
  kindId: string;
}

/** Turns a picture into dots of one colour on a transparent ground, as a one-colour printer prints it. */
export class Dither extends filters.BaseFilter<'Dither', DitherFields> {
  static override type = 'Dither';
  static override defaults = {
    color: '#000000',
    brightness: 0,
    rotate: false,
    kindId: DITHER_KIND_THRESHOLD,
  };
  declare color: string;
  declare brightness: number;
  declare rotate: boolean;
  declare kindId: string;

  override applyTo2d({ imageData }: Pick<T2DPipelineState, 'imageData'>): void {
    const kind = DitherKindMap.get(this.kindId);
    if (!kind) console.error(`dither not found ${this.kindId}`);
    DitherWithKind(imageData, kind ?? DitherKindMap.get(DITHER_KIND_THRESHOLD)!, {
      brightness: this.brightness,
    });
    const [red, green, blue] = new Color(this.color).getSource();
    const dot = (0xff000000 | (blue << 16) | (green << 8) | red) >>> 0;
    const pixels = new Uint32Array(imageData.data.buffer);
    for (let at = 0; at < pixels.length; at++) pixels[at] = pixels[at]! >>> 24 ? dot : 0;
  }
}

interface ReplaceColorFields {
  color: string;
  newColor: string;
  /** How far each of red, green and blue may be off, as a fraction of the channel's range. */
  distance: number;
}

export class ReplaceColor extends filters.BaseFilter<'ReplaceColor', ReplaceColorFields> {
  static override type = 'ReplaceColor';
  static override defaults = { color: '#FFFFFF', newColor: '#00000000', distance: 0.02 };
  declare color: string;
  declare newColor: string;
  declare distance: number;

  override applyTo2d({ imageData: { data } }: Pick<T2DPipelineState, 'imageData'>): void {
    const within = this.distance * 255;
    const [red, green, blue] = new Color(this.color).getSource();
    const [newRed, newGreen, newBlue, newAlpha] = new Color(this.newColor).getSource();
    for (let at = 0; at < data.length; at += 4) {
      if (
        Math.abs(data[at]! - red) < within &&
        Math.abs(data[at + 1]! - green) < within &&
        Math.abs(data[at + 2]! - blue) < within
      ) {
        data[at] = newRed;
        data[at + 1] = newGreen;
        data[at + 2] = newBlue;
        data[at + 3] = newAlpha * 255;
      }
    }
  }
}

classRegistry.setClass(Dither);
classRegistry.setClass(ReplaceColor);
