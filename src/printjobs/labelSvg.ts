import type { FabricObject, StaticCanvas } from 'fabric';
import type { LabelConfigRecord } from '../model/records';
import { normalizeKeywordColor } from '../render/colorTexts';
import { textOfBase64 } from '../render/images/base64';
import { URI_DATA_SVG_PREFIX } from '../render/images/inlineSvg';
import { calculateLabelDimensions } from '../render/labelDimensions';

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
  const restore = canvas.getObjects().map(prepareForExport);
  const exported = canvas.toSVG({ suppressPreamble: true, ...size, viewBox }, withInlineSvg);
  for (const undo of restore) undo();
  const fill = normalizeKeywordColor(background);
  const rect = `<rect x="${viewBox.x}" y="${viewBox.y}" width="${width}" height="${height}" fill="${fill}"/>`;
  const svg = fill ? exported.replace('>', () => `>${rect}`) : exported;
  if (!quarterTurn) return { svg, width, height };
  const turned = `<g transform="translate(${height}, 0) rotate(90)">${svg}</g>`;
  return {
    svg: `<svg ${NAMESPACES} width="${height}" height="${width}" viewBox="0 0 ${height} ${width}">${turned}</svg>`,
    width: height,
    height: width,
  };
};

/** Outlines keep their width on the label, which vectors know nothing of. Gives what undoes it. */
const prepareForExport = (object: FabricObject): (() => void) => {
  const { strokeWidth, scaleX, fill, stroke } = object;
  object.set({ fill: normalizeKeywordColor(fill), stroke: normalizeKeywordColor(stroke) });
  if (strokeWidth > 0 && scaleX > 0) object.set({ strokeWidth: strokeWidth / scaleX });
  object.excludeFromExport = object.hideOnPrint || object.opacity === 0;
  return () => object.set({ strokeWidth });
};

/** An SVG picture becomes a part of the label's own vectors. What can't be read stays a picture. */
export const withInlineSvg = (fragment: string): string => {
  if (!fragment.includes(URI_DATA_SVG_PREFIX)) return fragment;
  try {
    const group = parse(`<svg ${NAMESPACES}>${fragment}</svg>`).firstElementChild;
    const image = group?.querySelector(':scope > image');
    if (!group || !image) throw new Error('no image');
    const href = image.getAttribute('xlink:href');
    if (!href) throw new Error('href null');
    if (!href.startsWith(URI_DATA_SVG_PREFIX)) throw new Error('href not svg+xml base64');
    const picture = parse(textOfBase64(href.slice(URI_DATA_SVG_PREFIX.length)));
    const at = (name: 'x' | 'y'): number => Number.parseFloat(image.getAttribute(name) ?? '0');
    group.setAttribute('transform', movedBy(group.getAttribute('transform') ?? '', at('x'), at('y')));
    image.replaceWith(group.ownerDocument.importNode(picture, true));
    return new XMLSerializer().serializeToString(group);
  } catch (error) {
    console.warn('withInlineSvg', error);
    return fragment;
  }
};

const parse = (text: string): Element => {
  const { documentElement } = new DOMParser().parseFromString(text, 'image/svg+xml');
  const failure = documentElement.querySelector('parsererror');
  if (failure) throw new Error(failure.textContent ?? 'not readable');
  return documentElement;
};

/** Moves what the matrix places, along the axes of what it places. */
const movedBy = (transform: string, x: number, y: number): string =>
  transform.replace(/matrix\(([^)]*)\)/, (matrix, numbers: string) => {
    const [a, b, c, d, e, f, ...rest] = numbers
      .trim()
      .split(/[\s,]+/)
      .map(Number);
    if (f === undefined || rest.length > 0) return matrix;
    return `matrix(${[a, b, c, d, e! + a! * x + c! * y, f + b! * x + d! * y].join(' ')})`;
  });
