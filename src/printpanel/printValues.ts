/*
 * Turns the stored settings of a design into what the Print tab shows, without changing the
 * design. printValuesOf fills in defaults and, in the two modes that put labels on a page, hands
 * over to withSheet, which lays out the page, counts the labels on it and adjusts the fields that
 * depend on this count. The selector at the end keeps its result for as long as the state holds
 * the same labelConfig object.
 */
import { createSelector } from '@reduxjs/toolkit';
import { roundToPrecision } from '../lib/numbers';
import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  DITHER_CONFIG_THRESHOLD_VALUE,
  MM_IN_INCHES,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_SHEET,
  PRINTER_COPIES,
  PRINTER_SETS,
  SHEET_PRINT_DEBUG,
  SHEET_PRINT_SKIP,
  SHEET_SIZE_DEFAULT_INCH,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
} from '../model/constants';
import type { AppStateRecord, LabelConfigRecord } from '../model/records';
import {
  exactLayout,
  labelsPerSheet,
  type SheetGeometry,
  type SheetLabelSize,
  sheetFromPrinterConfig,
  verifyLabel,
  verifySheet,
} from '../model/sheets';
import { labelSizeInches } from '../render/labelDimensions';

export interface PrintValues {
  /** What the fields of the Print tab show while nothing is being typed. */
  readonly fields: Values;
  /** The page and the label on it, while the design prints many labels on a page. */
  readonly sheet: SheetGeometry | null;
  readonly label: SheetLabelSize | null;
  /**
   * Null in the other modes, and also when the page or the label doesn't pass its check.
   */
  readonly numberLabelsPerPage: number | null;
}

/** The print settings of a design as the Print tab shows them; some are adjusted for showing only. */
export const printValuesOf = (labelConfig: LabelConfigRecord): PrintValues => {
  const { printerConfig, ditherConfig } = labelConfig;
  // The defaults stand after the spread, so that they replace a stored null; a stored 0 stays,
  // because ?? lets it through.
  const fields = {
    ...printerConfig,
    autosizeOnPrint: labelConfig.autosizeOnPrint,
    fullColor: printerConfig[COLOR_MODE] === COLOR_MODE_FULL,
    printLabelBackground: labelConfig.printLabelBackground,
    restrictColors: labelConfig.restrictColors,
    fullSVG: labelConfig.fullSVG,
    [PRINTER_SETS]: printerConfig[PRINTER_SETS] ?? 1,
    [DITHER_CONFIG_THRESHOLD_VALUE]: ditherConfig[DITHER_CONFIG_THRESHOLD_VALUE] ?? 0.5,
  };
  const mode = printerConfig[MOCK_MODE];
  if (mode !== MOCK_MODE_SHEET && mode !== MOCK_MODE_BATCH_PDF)
    return { fields, sheet: null, label: null, numberLabelsPerPage: null };
  return withSheet(fields, labelConfig, mode === MOCK_MODE_BATCH_PDF);
};

const withSheet = (values: Values, labelConfig: LabelConfigRecord, isBatch: boolean): PrintValues => {
  const { metric } = labelConfig;
  const measure = (inches: number) => roundToPrecision(metric ? inches * MM_IN_INCHES : inches, 1);
  // The size is filled in before the layout, so that the page is computed from the same numbers
  // that the fields show.
  const fields = {
    ...values,
    [SHEET_SIZE_HEIGHT]: values[SHEET_SIZE_HEIGHT] ?? measure(SHEET_SIZE_DEFAULT_INCH.height),
    [SHEET_SIZE_WIDTH]: values[SHEET_SIZE_WIDTH] ?? measure(SHEET_SIZE_DEFAULT_INCH.width),
    [SHEET_PRINT_DEBUG]: values[SHEET_PRINT_DEBUG] === true,
  };
  const { sheet, label } = sheetLayout({ ...fields, metric }, labelConfig);
  const isUsable = sheet && verifySheet(sheet) && verifyLabel(label);
  const perPage = isUsable ? labelsPerSheet(label, sheet) : null;
  const skip = values[SHEET_PRINT_SKIP];
  // With 10 labels on a page a stored skip of 12 shows as 9, while 9 stays 9. A batch is spread
  // last and so wins: it skips nothing, and its copies are the labels of one page, or null without
  // a count.
  return {
    fields: {
      ...fields,
      ...(perPage !== null && skip > perPage - 1 && { [SHEET_PRINT_SKIP]: perPage - 1 }),
      ...(isBatch && { [SHEET_PRINT_SKIP]: 0, [PRINTER_COPIES]: perPage }),
    },
    sheet,
    label,
    numberLabelsPerPage: perPage,
  };
};

/** The page as it prints, with the label on it. */
const sheetLayout = (config: Values, labelConfig: LabelConfigRecord) => {
  const sheet = sheetFromPrinterConfig(config);
  const label = labelOnSheet(labelConfig);
  if (!sheet || !config.metric) return { sheet, label };
  const exact = exactLayout({ sheet, label });
  // Only width and height come from the exact layout; the label keeps its roundness.
  return { sheet: exact.sheet, label: { ...label, width: exact.label.width, height: exact.label.height } };
};

const labelOnSheet = (labelConfig: LabelConfigRecord): SheetLabelSize => ({
  ...labelSizeInches(labelConfig),
  roundness: labelConfig.roundPercent * 2,
});

export const printValues = createSelector([({ labelConfig }: AppStateRecord) => labelConfig], printValuesOf);
