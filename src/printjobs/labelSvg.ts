import { Color, type FabricObject, type StaticCanvas } from 'fabric';
import type { LabelConfigRecord } from '../model/records';
import { normalizeKeywordColor } from '../render/colorTexts';
import { calculateLabelDimensions } from '../render/labelDimensions';
import { isOnLabel } from '../render/losses';

export interface LabelSvg {
  readonly svg: string;
  readonly width: number;
  readonly height: number;
}

export interface SvgOptions {
  readonly label: LabelConfigRecord;
  /** Where the origin of the objects lies on the label. */
  readonly centre: { readonly x: number; readonly y: number };
  /** Colour of the label, where it is printed. */
  readonly background: string | null;
  readonly quarterTurn: boolean;
}

const NAMESPACES = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';

/** The label as vectors, for printing in full colour. */
export const labelSvg = (
  canvas: StaticCanvas,
  { label, centre, background, quarterTurn }: SvgOptions,
): LabelSvg => {
  const { width, height } = calculateLabelDimensions(label);
  const viewBox = { x: -centre.x, y: -centre.y, width, height };
  const size = { width: String(width), height: String(height) };
  canvas.getObjects().forEach(prepareForExport);
  // The library would paint the ground from the middle of the label on.
  const { backgroundColor } = canvas;
  canvas.backgroundColor = '';
  const exported = canvas.toSVG({ suppressPreamble: true, ...size, viewBox });
  canvas.backgroundColor = backgroundColor;
  const svg = background ? exported.replace('>', () => `>${groundOf(background, viewBox)}`) : exported;
  if (!quarterTurn) return { svg, width, height };
  const turned = `<g transform="translate(${height}, 0) rotate(90)">${svg}</g>`;
  return {
    svg: `<svg ${NAMESPACES} width="${height}" height="${width}" viewBox="0 0 ${height} ${width}">${turned}</svg>`,
    width: height,
    height: width,
  };
};

const prepareForExport = (object: FabricObject): void => {
  const { fill, stroke } = object;
  object.set({ fill: normalizeKeywordColor(fill), stroke: normalizeKeywordColor(stroke) });
  object.excludeFromExport = !isOnLabel(object) || object.opacity === 0;
};

/** Only a colour gets into the drawing, whatever text the design gives for one. */
const groundOf = (
  colour: string,
  { x, y, width, height }: Record<'x' | 'y' | 'width' | 'height', number>,
): string => {
  const fill = new Color(normalizeKeywordColor(colour)).toRgba();
  return `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}"/>`;
};
