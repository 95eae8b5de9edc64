import type { Values } from '../../lib/values';
import {
  MM_IN_INCHES,
  SHEET_MARGIN_BOTTOM,
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_RIGHT,
  SHEET_MARGIN_TOP,
  SHEET_PRINT_SKIP,
  SHEET_SIZE_DEFAULT_INCH,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_SCALE,
  SHEET_SIZE_WIDTH,
  SHEET_SPACING_H,
  SHEET_SPACING_V,
} from '../constants';
import { Direction, gridCoordForOffset, parseFillOrder } from './fillOrder';

// Where labels lie on a page. All lengths are inches from the page's top-left corner.

/** One page for labels. */
export interface SheetGeometry {
  /** Enlarges the whole printed page. */
  readonly scale: number;
  readonly width: number;
  readonly height: number;
  readonly marginTop: number;
  readonly marginRight: number;
  readonly marginBottom: number;
  readonly marginLeft: number;
  /** Gaps between labels; a page without gaps centres its labels in equal cells. */
  readonly colSpacing: number | null;
  readonly rowSpacing: number | null;
}

export interface SheetLabelSize {
  readonly width: number;
  readonly height: number;
  /** Twice the label's corner fraction: 0 is square, 1 fully round. */
  readonly roundness: number;
  /** The label is laid out turned by 90 degrees. */
  readonly rotate?: boolean;
}

type Size = Pick<SheetLabelSize, 'width' | 'height'>;

export interface SheetPosition {
  /** Counted in fill order. */
  readonly column: number;
  readonly row: number;
  readonly x: number;
  readonly y: number;
}

export const LayoutSpaced = 'LayoutSpaced';
export const LayoutCentered = 'LayoutCentered';
export type LayoutKind = typeof LayoutSpaced | typeof LayoutCentered;

/** Stock whose last label reaches this far past the margin still counts it. */
export const SheetSpacingTolerance = 0.035;

/** Half a tenth of a millimetre for each edge of the page and the label. */
const ROUNDING = 0.005;

/** The page of a design's printer settings, which must also tell whether they are metric; null when unusable. */
export const sheetFromPrinterConfig = (config: Values): SheetGeometry | null => {
  if (typeof config.metric !== 'boolean') {
    console.warn('metric is not set properly');
    return null;
  }
  const unit = config.metric ? MM_IN_INCHES : 1;
  const inches = (key: string): number => toNumber(config[key]) / unit;
  const sheet: SheetGeometry = {
    scale: toNumber(Number.parseFloat(config[SHEET_SIZE_SCALE])) || 1,
    width: config[SHEET_SIZE_WIDTH] ? inches(SHEET_SIZE_WIDTH) : SHEET_SIZE_DEFAULT_INCH.width,
    height: config[SHEET_SIZE_HEIGHT] ? inches(SHEET_SIZE_HEIGHT) : SHEET_SIZE_DEFAULT_INCH.height,
    marginTop: inches(SHEET_MARGIN_TOP),
    marginRight: inches(SHEET_MARGIN_RIGHT),
    marginBottom: inches(SHEET_MARGIN_BOTTOM),
    marginLeft: inches(SHEET_MARGIN_LEFT),
    colSpacing: inches(SHEET_SPACING_H),
    rowSpacing: inches(SHEET_SPACING_V),
  };
  if (verifySheet(sheet)) return sheet;
  console.warn('can not verify sheet');
  return null;
};

export const layoutKind = (sheet: SheetGeometry | null): LayoutKind | null => {
  if (!sheet) return null;
  const { colSpacing, rowSpacing, marginBottom } = sheet;
  if (colSpacing !== null && rowSpacing !== null)
    return colSpacing >= 0 && rowSpacing >= 0 ? LayoutSpaced : null;
  return colSpacing === null && rowSpacing === null && marginBottom >= 0 ? LayoutCentered : null;
};

export const verifySheet = (sheet: SheetGeometry): boolean =>
  layoutKind(sheet) !== null &&
  Object.values(sheet).every((length) => length === null || length >= 0) &&
  sheet.width > 0 &&
  sheet.height > 0;

export const verifyLabel = ({ width, height, roundness }: SheetLabelSize): boolean =>
  width > 0 && height > 0 && roundness >= 0;

export const usableSheetWidth = (sheet: SheetGeometry): number =>
  layoutKind(sheet) ? sheet.width - sheet.marginLeft - sheet.marginRight : 0;

export const usableSheetHeight = (sheet: SheetGeometry): number =>
  layoutKind(sheet) ? sheet.height - sheet.marginTop - sheet.marginBottom : 0;

/** Labels across; at least 1, even when none fits. */
export const numberColumns = (label: Size, sheet: SheetGeometry): number =>
  numberThatFit(
    usableSheetWidth(sheet),
    [sheet.marginLeft, sheet.marginRight],
    label.width,
    sheet.colSpacing,
  );

/** Labels down; at least 1, even when none fits. */
export const numberRows = (label: Size, sheet: SheetGeometry): number =>
  numberThatFit(
    usableSheetHeight(sheet),
    [sheet.marginTop, sheet.marginBottom],
    label.height,
    sheet.rowSpacing,
  );

export const labelsPerSheet = (label: Size, sheet: SheetGeometry): number =>
  numberRows(label, sheet) * numberColumns(label, sheet);

/** The middle of a cell of a page that centres its labels. */
export const columnCenter = (label: Size, sheet: SheetGeometry, column: number): number =>
  sheet.marginLeft + (usableSheetWidth(sheet) / numberColumns(label, sheet)) * (column + 0.5);

export const rowCenter = (label: Size, sheet: SheetGeometry, row: number): number =>
  sheet.marginTop + (usableSheetHeight(sheet) / numberRows(label, sheet)) * (row + 0.5);

/** The place of the offset-th label; null beyond the end of the page. */
export const positionFor = (
  label: Size,
  sheet: SheetGeometry,
  offset: number,
  order: unknown = Direction.LeftToRight,
): SheetPosition | null => {
  const kind = layoutKind(sheet);
  const rows = numberRows(label, sheet);
  const columns = numberColumns(label, sheet);
  if (!kind || offset >= rows * columns) return null;

  const { column, row } = gridCoordForOffset(offset, rows, columns, order);
  const fromRight = parseFillOrder(order).hStart === 'right';
  if (kind === LayoutCentered) {
    const cell = fromRight ? columns - 1 - column : column;
    const x = columnCenter(label, sheet, cell) - label.width / 2;
    return { column, row, x, y: rowCenter(label, sheet, row) - label.height / 2 };
  }
  const across = column * (label.width + sheet.colSpacing!);
  // Right-hand columns keep their distance from the right margin: they are no mirrored left-hand grid.
  const x = fromRight ? sheet.width - sheet.marginRight - label.width - across : sheet.marginLeft + across;
  return { column, row, x, y: sheet.marginTop + row * (label.height + sheet.rowSpacing!) };
};

/** From inches to dots or points. */
export const scalePosition = (position: SheetPosition, factor: number): SheetPosition => ({
  ...position,
  x: position.x * factor,
  y: position.y * factor,
});

export const labelDotsToSizeInches = (width: number, height: number, dpi: number): Size => ({
  width: width / dpi,
  height: height / dpi,
});

type Margins = readonly [before: number, behind: number];

const numberThatFit = (
  usable: number,
  [before, behind]: Margins,
  size: number,
  gap: number | null,
): number => {
  const step = size + (gap ?? 0);
  if (!(step > 0)) return 1;
  // Where the first label keeps off the page's edge, the last one doesn't run over the other one.
  const tolerance = before > 0 && behind === 0 ? ROUNDING : SheetSpacingTolerance;
  const room = gap === null ? usable : usable + tolerance + gap;
  return Math.max(1, Math.floor(room / step));
};

const toNumber = (value: unknown): number => {
  const number = Number(value || 0);
  return Number.isFinite(number) ? number : 0;
};

/** How many places of the first page stay empty; one is always left for a label. */
export const skippedPlaces = (printerConfig: Values, places: number): number =>
  Math.max(0, Math.min(Number(printerConfig[SHEET_PRINT_SKIP]) || 0, places - 1));
