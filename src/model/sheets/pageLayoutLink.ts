import {
  labelsPerSheet,
  type SheetGeometry,
  type SheetLabelSize,
  SheetSpacingTolerance,
  usableSheetHeight,
  usableSheetWidth,
  verifyLabel,
  verifySheet,
} from './geometry';
import type { SheetLayout } from './templates';

// A page layout as a link that can be copied, pasted and opened by other programs.

export const SheetURLPrefix = 'tavrel://sheet/';

/** The largest page that a PDF can hold. */
const LARGEST_PAGE_INCHES = 200;
/** Nobody could read one; a design makes it larger, and then it lies over its neighbours. */
const LEAST_LABEL_INCHES = 0.1;
/** No stock comes near it; more places would only keep the previews busy. */
const MOST_LABELS = 10_000;

/** A design whose page is unusable has none to give. */
export const encodePayload = (
  layout: { readonly [Part in keyof SheetLayout]: SheetLayout[Part] | null },
): string => {
  const bytes = new TextEncoder().encode(JSON.stringify(layout));
  return encodeURIComponent(btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')));
};

/** The page layout of a link's payload; null when it holds none or one that no printer could use. */
export const decodePayload = (payload: string): SheetLayout | null => {
  try {
    const base64 = decodeURIComponent(payload).replace(/[^A-Za-z0-9+/]/g, '');
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    return checkedLayout(JSON.parse(new TextDecoder().decode(bytes)));
  } catch (error) {
    console.warn(`decodePayload error:${error}`);
    return null;
  }
};

export const embedSheetPayloadInURL = (payload: string): string => SheetURLPrefix + payload;

export const parseSheetPayloadFromURL = (link: string): string | null =>
  link.startsWith(SheetURLPrefix) ? link.slice(SheetURLPrefix.length) : null;

/** Any web page can offer a link, so its lengths are checked here; what is missing counts as 0. */
const checkedLayout = (layout: unknown): SheetLayout | null => {
  const { sheet: page, label: size } = fieldsOf(layout);
  if (!page || !size) return null;
  const length = lengthsOf(page);
  const sheet: SheetGeometry = {
    scale: length('scale') || 1,
    width: length('width'),
    height: length('height'),
    marginTop: length('marginTop'),
    marginRight: length('marginRight'),
    marginBottom: length('marginBottom'),
    marginLeft: length('marginLeft'),
    colSpacing: length('colSpacing'),
    rowSpacing: length('rowSpacing'),
  };
  const labelLength = lengthsOf(size);
  const label: SheetLabelSize = {
    width: labelLength('width'),
    height: labelLength('height'),
    roundness: labelLength('roundness'),
    ...(fieldsOf(size).rotate === true && { rotate: true }),
  };
  const usable =
    verifySheet(sheet) &&
    verifyLabel(label) &&
    Math.min(label.width, label.height) >= LEAST_LABEL_INCHES &&
    isOnPage(label.width, sheet.width, usableSheetWidth(sheet)) &&
    isOnPage(label.height, sheet.height, usableSheetHeight(sheet)) &&
    Math.max(sheet.width, sheet.height) * sheet.scale <= LARGEST_PAGE_INCHES &&
    labelsPerSheet(label, sheet) <= MOST_LABELS;
  return usable ? { sheet, label } : null;
};

/** A single label may reach into the margins of its page. */
const isOnPage = (length: number, page: number, usable: number): boolean =>
  usable > 0 && length <= page + SheetSpacingTolerance;

const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};

const lengthsOf = (value: unknown) => (field: string) => {
  const length = Number(fieldsOf(value)[field] ?? 0);
  return length <= LARGEST_PAGE_INCHES ? length : Number.NaN;
};
