/*
 * Translates a page layout into the list of changes that gives a design this page. Layout lengths
 * are in inches and leave as strings in the design's unit, while roundness becomes a number and
 * the scale stays free of units. The label's own shape goes into fields of the design, the sheet's
 * sizes, margins and spacings into printer settings. Nothing is stored here: the caller applies
 * the list.
 */
import { roundToPrecision } from '../../lib/numbers';
import {
  MM_IN_INCHES,
  MOCK_MODE,
  SHEET_MARGIN_BOTTOM,
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_RIGHT,
  SHEET_MARGIN_TOP,
  SHEET_NAME,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_SCALE,
  SHEET_SIZE_WIDTH,
  SHEET_SPACING_H,
  SHEET_SPACING_V,
} from '../../model/constants';
import type { SheetLayout, SheetTemplate } from '../../model/sheets';
import { type LabelChange, printerSetting } from './labelChanges';

/** A page layout; those of makers also have a name and product numbers. */
export type SheetDefinition = SheetLayout & Partial<SheetTemplate>;

/**
 * Upper limit for half of a layout's roundness: 0.07 gives 0.035, but 1 would give 0.5 and is held
 * at 0.499.
 */
const MOST_ROUND = 0.499;

/** What a page layout changes in a design, in the design's unit. */
export const changesForSheet = (
  { name, skus, sheet, label }: SheetDefinition,
  metric: boolean,
  mockMode?: string,
): LabelChange[] => {
  // A missing length counts as zero and becomes '0'. Inches keep three decimals and millimetres
  // one, so 2.625 gives '2.625' or '66.7'.
  const measure = (inches: number | null | undefined) =>
    String(roundToPrecision((inches ?? 0) * (metric ? MM_IN_INCHES : 1), metric ? 1 : 3));
  // Decides below which side becomes the width. Only the label's sides are swapped; the sheet's
  // sizes and margins stay as they are.
  const rotate = label.rotate ?? false;
  // Only the first product number can name the sheet. Without any, `sku` is undefined and the
  // layout's own name is used.
  const [sku] = skus ?? [];
  return [
    { name: 'roundPercent', value: Math.min(label.roundness / 2, MOST_ROUND) },
    { name: 'rotate', value: rotate },
    { name: 'heightMeasure', value: measure(rotate ? label.width : label.height) },
    { name: 'widthMeasure', value: measure(rotate ? label.height : label.width) },
    // Fine alignment is what the scale is for: it keeps its decimals in either unit.
    printerSetting(SHEET_SIZE_SCALE, String(roundToPrecision(sheet.scale, 3))),
    printerSetting(SHEET_SIZE_WIDTH, measure(sheet.width)),
    printerSetting(SHEET_SIZE_HEIGHT, measure(sheet.height)),
    printerSetting(SHEET_MARGIN_LEFT, measure(sheet.marginLeft)),
    printerSetting(SHEET_MARGIN_RIGHT, measure(sheet.marginRight)),
    printerSetting(SHEET_MARGIN_TOP, measure(sheet.marginTop)),
    printerSetting(SHEET_MARGIN_BOTTOM, measure(sheet.marginBottom)),
    printerSetting(SHEET_SPACING_H, measure(sheet.colSpacing)),
    printerSetting(SHEET_SPACING_V, measure(sheet.rowSpacing)),
    printerSetting(SHEET_NAME, sku?.id && sku.mfg?.name ? `${sku.mfg.name} ${sku.id}` : name),
    ...(mockMode === undefined ? [] : [printerSetting(MOCK_MODE, mockMode)]),
  ];
};
