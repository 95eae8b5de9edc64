import { util } from 'fabric';
import { pictureSize, refuseHugePicture } from '../../lib/pictureSize';
import { bytesOfBase64 } from './base64';
import { textOfInlineSVG } from './inlineSvg';

// Pictures come with designs and data from anywhere. They are looked at before the browser decodes and draws them.

/** Loads a picture that the design or its data holds. */
export const loadPicture = async (url: string): Promise<HTMLImageElement> => {
  refuseHarmfulPicture(url);
  return util.loadImage(url);
};

/** Fails when a saved object holds a harmful picture anywhere: in a group, a clip path, a pattern or a filter. */
export const refuseHarmfulPictures = (saved: unknown): void => {
  if (typeof saved !== 'object' || saved === null) return;
  for (const [key, value] of Object.entries(saved)) {
    if (typeof value === 'string' && (key === 'src' || key === 'source')) refuseHarmfulPicture(value);
    else if (!isOutline(key, value)) refuseHarmfulPictures(value);
  }
};

/** Drawings have very many points, and nothing else. */
const isOutline = (key: string, value: unknown): boolean =>
  (key === 'path' || key === 'points') && Array.isArray(value);

/** Undoing a step and printing load the same pictures again. */
const harmless = new Set<string>();
const MOST_KNOWN = 100;

const refuseHarmfulPicture = (url: string): void => {
  if (harmless.has(url)) return;
  // Nothing is loaded from the network, or from where the design once lay.
  if (!url.startsWith('data:')) throw new Error('its picture lies outside the design');
  const [head = '', content = ''] = url.split(',', 2);
  const isBase64 = head.endsWith(';base64');
  if (!head.startsWith('data:image/svg'))
    refuseHugePicture(isBase64 ? beginningOf(content) : new Uint8Array());
  else refuseHarmfulDrawing(isBase64 ? textOfInlineSVG(url) : decodeURIComponent(url.slice(head.length + 1)));
  if (harmless.size >= MOST_KNOWN) harmless.clear();
  harmless.add(url);
};

/** A picture says its size at its beginning; a photo may tell much else before. */
const beginningOf = (base64: string): Uint8Array => {
  const beginning = bytesOfBase64(base64.slice(0, Math.min(BEGINNING, base64.length - (base64.length % 4))));
  return base64.length <= BEGINNING || pictureSize(beginning) ? beginning : bytesOfBase64(base64);
};
const BEGINNING = 80_000;

const MOST_PARTS = 200_000;

/** A drawing may hold pictures, and repeat its parts within each other until no computer can draw it. */
const refuseHarmfulDrawing = (svg: string): void => {
  const drawing = new DOMParser().parseFromString(svg, 'image/svg+xml');
  for (const element of drawing.querySelectorAll('*')) {
    const texts = element.localName === 'style' ? [element.textContent] : [...element.attributes];
    for (const text of texts) {
      const value = typeof text === 'string' ? text : text.value;
      for (const [picture] of value.matchAll(/data:image\/[^"'()\s]+/g)) refuseHarmfulPicture(picture);
    }
  }
  if (countParts(drawing) > MOST_PARTS) throw new Error('its picture has too many parts to be drawn');
};

/** All parts that are drawn; those that are used again count again. */
const countParts = (drawing: Document): number => {
  const known = new Map<Element, number>();
  const partsOf = (element: Element): number => {
    const count = known.get(element);
    if (count !== undefined) return count;
    // What contains itself is not drawn.
    known.set(element, 0);
    const used = element.localName === 'use' ? drawing.getElementById(referenceOf(element)) : null;
    const parts = [...element.children, ...(used ? [used] : [])];
    const sum = parts.reduce((total, part) => total + partsOf(part), 1);
    known.set(element, sum);
    return sum;
  };
  return partsOf(drawing.documentElement);
};

const referenceOf = (use: Element): string =>
  (use.getAttribute('href') ?? use.getAttribute('xlink:href') ?? '').replace(/^#/, '');
