import { base64OfText, bytesOfBase64 } from './base64';

// Pictures held as SVG text in a base64 data URI: reading and writing the size of their root element.

export const URI_DATA_SVG_PREFIX = 'data:image/svg+xml;base64,';

export const isInlineSVG = (url: string | null | undefined): url is string =>
  !!url?.startsWith(URI_DATA_SVG_PREFIX);

/** It is UTF-8 then, whatever the file said from which the text was read. */
export const inlineSVGOfText = (svg: string): string =>
  URI_DATA_SVG_PREFIX + base64OfText(svg.replace(/^(\s*<\?xml[^>]*?)\sencoding\s*=\s*["'][^"']*["']/, '$1'));

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface ScaledSVG {
  readonly svg: string;
  readonly oldDimensions: Size;
  readonly newDimensions: Size;
  /** A side would have become thinner than a pixel. */
  readonly subpixelWarning: boolean;
}

/** Gives a picture without a usable size that of its view box; one side follows the other. */
export const fixInlineSVGDimensions = <T extends string | null | undefined>(url: T): T => {
  if (!isInlineSVG(url)) return url;
  return changeRoot(url, (root) => {
    const { width, height } = sidesOf(root);
    if (!viewBoxOf(root) || (width && height)) return false;
    setSize(root, sizeOf(root));
    return true;
  }) as T;
};

/** Draws the whole picture at another size. `natural`: its own one, which it no longer tells without a view box. */
export const setInlineSVGDimensions = (
  url: string,
  width: number,
  height: number,
  natural?: Size,
): string => {
  if (!isInlineSVG(url)) {
    console.warn(`setInlineSVGDimensions inlineSVG does not start with URI: ${startOf(url)}`);
    return url;
  }
  if (Number.isNaN(width) || Number.isNaN(height)) {
    console.warn(`setInlineSVGDimensions newWidth or newHeight is NaN: ${width} ${height}`);
    return url;
  }
  return changeRoot(url, (root) => resize(root, { width, height }, natural));
};

/**
 * Null for a picture that is no inline SVG, and for a scale that is no number. Without `countsUnits`, 20 mm are 20
 * pixels.
 */
export const scaleInlineSVGDimensions = (
  url: string,
  scale: number,
  countsUnits = true,
): ScaledSVG | null => {
  if (!isInlineSVG(url)) {
    console.warn(`scaleInlineSVGDimensions inlineSVG does not start with URI: ${startOf(url)}`);
    return null;
  }
  if (Number.isNaN(scale)) {
    console.warn(`scaleInlineSVGDimensions scale is NaN: ${scale}`);
    return null;
  }
  let result: Omit<ScaledSVG, 'svg'> | undefined;
  const svg = changeRoot(url, (root) => {
    const oldDimensions = countsUnits ? sizeOf(root) : plainSizeOf(root);
    const exact = { width: oldDimensions.width * scale, height: oldDimensions.height * scale };
    const newDimensions = { width: Math.max(1, exact.width), height: Math.max(1, exact.height) };
    result = { oldDimensions, newDimensions, subpixelWarning: exact.width < 1 || exact.height < 1 };
    resize(root, newDimensions);
    root.ownerDocument.documentElement.setAttribute(
      NATURAL_SIZE,
      `${oldDimensions.width} ${oldDimensions.height}`,
    );
    return true;
  });
  return result ? { svg, ...result } : null;
};

/** What a scaled picture says of the size that it had before. */
const NATURAL_SIZE = 'data-natural-size';

/** The size of a scaled picture before it was scaled; null for one that never was. */
export const naturalSizeOfInlineSVG = (url: string): Size | null => {
  const [width, height] = (rootOf(url)?.getAttribute(NATURAL_SIZE) ?? '').split(' ').map(Number);
  return width && height ? { width, height } : null;
};

/** Without a size and a view box, browsers give a picture this one. */
const DEFAULT_SIZE: Size = { width: 300, height: 150 };

/** `SVGLength.SVG_LENGTHTYPE_PERCENTAGE` */
const PERCENTAGE = 2;
/** What browsers make of em (3) and ex (4) where there is no letter. */
const PIXELS_OF_RELATIVE: Readonly<Record<number, number>> = { 3: 16, 4: 8 };

/** The root's sides in pixels, whatever unit they are given in; null for one that says nothing or too little. */
const sidesOf = (root: SVGSVGElement): { readonly [Side in keyof Size]: number | null } => {
  const pixelsOf = ({ baseVal }: SVGAnimatedLength): number | null => {
    const { unitType, value, valueInSpecifiedUnits } = baseVal;
    if (unitType === PERCENTAGE) return null;
    const relative = PIXELS_OF_RELATIVE[unitType];
    const pixels = relative ? valueInSpecifiedUnits * relative : value;
    return pixels >= 1 ? pixels : null;
  };
  return { width: pixelsOf(root.width), height: pixelsOf(root.height) };
};

const viewBoxOf = (root: SVGSVGElement): Size | null => {
  const box = root.hasAttribute('viewBox') ? root.viewBox.baseVal : null;
  return box && box.width > 0 && box.height > 0 ? box : null;
};

const sizeOf = (root: SVGSVGElement): Size => {
  const { width, height } = sidesOf(root);
  const box = viewBoxOf(root);
  if (!box) return { width: width ?? DEFAULT_SIZE.width, height: height ?? DEFAULT_SIZE.height };
  return {
    width: width ?? Math.max(1, height ? (height * box.width) / box.height : box.width),
    height: height ?? Math.max(1, width ? (width * box.height) / box.width : box.height),
  };
};

const plainSizeOf = (root: SVGSVGElement): Size => {
  const size = sizeOf(root);
  const plain = (side: keyof Size): number => Number.parseFloat(root.getAttribute(side) ?? '') || size[side];
  return { width: plain('width'), height: plain('height') };
};

const setSize = (root: Element, { width, height }: Size): void => {
  root.setAttribute('width', String(width));
  root.setAttribute('height', String(height));
};

/** All of the picture fills the new size, also in other proportions. */
const resize = (root: SVGSVGElement, size: Size, natural = sizeOf(root)): boolean => {
  const own = sizeOf(root);
  const isStretched = Math.abs((size.width * own.height) / (size.height * own.width) - 1) > 1e-6;
  if (!viewBoxOf(root)) {
    if (size.width === natural.width && size.height === natural.height) {
      setSize(root, size);
      return true;
    }
    root.setAttribute('viewBox', `0 0 ${natural.width} ${natural.height}`);
    root.setAttribute('preserveAspectRatio', 'none');
  } else if (isStretched && root.getAttribute('preserveAspectRatio') !== 'none') {
    frame(root, own);
  }
  setSize(root.ownerDocument.documentElement, size);
  return true;
};

/** Puts a picture that keeps its proportions, perhaps between margins, into one that gives them up. */
const frame = (root: SVGSVGElement, own: Size): void => {
  const { ownerDocument } = root;
  const outer = ownerDocument.createElementNS(root.namespaceURI, 'svg');
  outer.setAttribute('viewBox', `0 0 ${own.width} ${own.height}`);
  outer.setAttribute('preserveAspectRatio', 'none');
  const natural = root.getAttribute(NATURAL_SIZE);
  if (natural) outer.setAttribute(NATURAL_SIZE, natural);
  root.replaceWith(outer);
  outer.append(root);
  setSize(root, own);
  // Only inside another one do these count.
  for (const name of ['x', 'y']) root.removeAttribute(name);
  for (const name of ['width', 'height']) root.style.removeProperty(name);
};

/** The URI with its root element changed; the same URI when `change` says no, or when it holds no SVG. */
const changeRoot = (url: string, change: (root: SVGSVGElement) => boolean): string => {
  const root = rootOf(url);
  if (!root || !change(root)) return url;
  return inlineSVGOfText(new XMLSerializer().serializeToString(root.ownerDocument));
};

const rootOf = (url: string): SVGSVGElement | null => {
  let text: string;
  try {
    text = textOfInlineSVG(url);
  } catch {
    return null;
  }
  const document = new DOMParser().parseFromString(text, 'image/svg+xml');
  const root = document.documentElement as Element;
  return root instanceof SVGSVGElement && !document.querySelector('parsererror') ? root : null;
};

/** The drawing as text, in whatever encoding its file says that it was saved. */
export const textOfInlineSVG = (url: string): string => {
  const bytes = bytesOfBase64(url.slice(url.indexOf(',') + 1));
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  const beginning = new TextDecoder('latin1').decode(bytes.subarray(0, 200));
  const [, encoding] = /^[\s\S]{0,3}<\?xml[^>]*?\sencoding\s*=\s*["']([\w.:-]+)["']/.exec(beginning) ?? [];
  // Whose declaration can be read like this is no UTF-16.
  return new TextDecoder(encoding && !/^utf-?16/i.test(encoding) ? encoding : 'utf-8').decode(bytes);
};

const startOf = (url: string | null | undefined): string => `${String(url).slice(0, 50)}...`;
