import { base64OfText, textOfBase64 } from './base64';

// Pictures held as SVG text in a base64 data URI: reading and writing the size of their root element.

export const URI_DATA_SVG_PREFIX = 'data:image/svg+xml;base64,';

export const isInlineSVG = (url: string | null | undefined): url is string =>
  !!url?.startsWith(URI_DATA_SVG_PREFIX);

export const inlineSVGOfText = (svg: string): string => URI_DATA_SVG_PREFIX + base64OfText(svg);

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

/** Gives a picture without a usable size the size of its view box. */
export const fixInlineSVGDimensions = <T extends string | null | undefined>(url: T): T => {
  if (!isInlineSVG(url)) return url;
  return changeRoot(url, (root) => {
    const viewBox = root.getAttribute('viewBox');
    if (!viewBox) return false;
    const [, , width, height] = viewBox
      .trim()
      .split(/[\s,]+/)
      .map(Number);
    const missing = (side: string): boolean => !(Number.parseFloat(root.getAttribute(side) ?? '') >= 1);
    const isPercentage = (side: string): boolean => !!root.getAttribute(side)?.trim().endsWith('%');
    const sides = { width, height };
    let changed = false;
    for (const [side, length] of Object.entries(sides)) {
      if (length === undefined || Number.isNaN(length) || !(missing(side) || isPercentage(side))) continue;
      root.setAttribute(side, String(Math.max(1, length)));
      changed = true;
    }
    return changed;
  }) as T;
};

export const setInlineSVGDimensions = (url: string, width: number, height: number): string => {
  if (!isInlineSVG(url)) {
    console.warn(`setInlineSVGDimensions inlineSVG does not start with URI: ${startOf(url)}`);
    return url;
  }
  if (Number.isNaN(width) || Number.isNaN(height)) {
    console.warn(`setInlineSVGDimensions newWidth or newHeight is NaN: ${width} ${height}`);
    return url;
  }
  return changeRoot(url, (root) => {
    root.setAttribute('width', String(width));
    root.setAttribute('height', String(height));
    return true;
  });
};

/** Null for a picture that is no inline SVG, and for a scale that is no number. */
export const scaleInlineSVGDimensions = (url: string, scale: number): ScaledSVG | null => {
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
    const sideOf = (side: string): number => Number.parseFloat(root.getAttribute(side) ?? '');
    const oldDimensions = { width: sideOf('width'), height: sideOf('height') };
    const exact = { width: oldDimensions.width * scale, height: oldDimensions.height * scale };
    const newDimensions = { width: Math.max(1, exact.width), height: Math.max(1, exact.height) };
    result = { oldDimensions, newDimensions, subpixelWarning: exact.width < 1 || exact.height < 1 };
    if (Number.isNaN(exact.width) || Number.isNaN(exact.height)) return false;
    root.setAttribute('width', String(newDimensions.width));
    root.setAttribute('height', String(newDimensions.height));
    return true;
  });
  return result ? { svg, ...result } : null;
};

/** The URI with its root element changed; the same URI when `change` says no, or when it holds no SVG. */
const changeRoot = (url: string, change: (root: Element) => boolean): string => {
  let text: string;
  try {
    text = textOfBase64(url.slice(URI_DATA_SVG_PREFIX.length));
  } catch {
    return url;
  }
  const document = new DOMParser().parseFromString(text, 'image/svg+xml');
  const root = document.documentElement;
  if (root.localName !== 'svg' || document.querySelector('parsererror') || !change(root)) return url;
  return inlineSVGOfText(new XMLSerializer().serializeToString(document));
};

const startOf = (url: string | null | undefined): string => `${String(url).slice(0, 50)}...`;
