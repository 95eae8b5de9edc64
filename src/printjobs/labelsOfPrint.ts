/*
 * Works out the labels a print consists of and passes them to printLabels as a promise. Maps of
 * values take precedence over data rows when a print has both. Either way the variables are
 * prepared first, then sets and copies are settled and the order is planned, and at the end each
 * planned label gets the data it is drawn with.
 */
import type { Values } from '../lib/values';
import { COLLATE_ROWS_AND_COPIES } from '../model/constants';
import type { AppThunk } from '../model/store';
import { prepareVariables } from '../variables/libraries';
import { copiesForRows, copiesForValues, resolveSets } from './amounts';
import { differsByCopy } from './counters';
import { withGivenValues } from './givenValues';
import { type LabelOfPrint, labelsAfter, NotPrintable, planRows, planValues, SHOWN_ROW } from './plan';
import type { Print } from './print';
import { type DrawnPrint, printLabels } from './printLabels';

/** Plans the labels, draws and queues them. */
export const drawPrint = (print: Print): AppThunk<Promise<DrawnPrint>> =>
  print.wanted.values ? submitLabelJobForVariables(print, print.wanted.values) : submitLabelJobForRows(print);

/** Renders and queues the labels of data rows, or the one that the design shows. */
export const submitLabelJobForRows = (print: Print): AppThunk<Promise<DrawnPrint>> =>
  printLabels(print, labelsOfRows(print));

const labelsOfRows = async ({ design, wanted }: Print): Promise<readonly LabelOfPrint[]> => {
  await prepareVariables(design);
  const { dataImport, labelConfig, canvasRecord } = design;
  const { copies, labelsOut = 0 } = wanted;
  // Without chosen rows there is a single source, SHOWN_ROW, which marks the design as it is
  // shown.
  const rows = wanted.rows ?? [SHOWN_ROW];
  const sets = resolveSets(wanted.sets, design);
  const amounts = await copiesForRows(copies, rows, design);
  const plan = planRows({
    rows,
    sets,
    // A row whose number of copies is refused still counts as one label, so that there is one to
    // carry the refusal.
    copiesOf: (row) => {
      const amount = amounts.get(row)!;
      return typeof amount === 'number' ? amount : 1;
    },
    // Rows with different numbers of copies can't take turns.
    isCollated: Boolean(labelConfig.printerConfig[COLLATE_ROWS_AND_COPIES]) && isPlainNumber(copies),
    rendersEachCopy: differsByCopy(canvasRecord.present.variables),
  });
  return labelsAfter(labelsOut, plan).map((label) => {
    const isShown = label.source === SHOWN_ROW;
    const row = isShown ? dataImport.selectedRow : label.source;
    // A row that does not exist gives empty data. Rows count from 0 here and from 1 on the label,
    // so index 0 becomes row 1.
    const data = dataImport.data[row] ?? {};
    const place = { row: row + 1, rows: dataImport.data.length, sets };
    const amount = amounts.get(label.source);
    const refusal = amount instanceof NotPrintable ? amount : undefined;
    return { ...label, ...place, data, given: isShown ? {} : data, refusal };
  });
};

/**
 * Takes 3 and "3", but not 0, "03", "2.5" or missing copies; with those the labels are not
 * collated.
 */
const isPlainNumber = (copies: unknown): boolean => /^[1-9]\d*$/.test(String(copies));

/** Renders and queues a label for each map of values. */
export const submitLabelJobForVariables = (
  print: Print,
  values: readonly Values[],
): AppThunk<Promise<DrawnPrint>> => printLabels(print, labelsOfValues(print, values));

const labelsOfValues = async (
  { design, wanted }: Print,
  maps: readonly Values[],
): Promise<readonly LabelOfPrint[]> => {
  await prepareVariables(design);
  const sets = resolveSets(wanted.sets, design);
  const plan = planValues({
    count: maps.length,
    // The source is an index into maps, and the copies are worked out from the design with that
    // map's values in place.
    copiesOf: (source) => copiesForValues(wanted.copies, withGivenValues(design, maps, source)),
    sets,
    rendersEachCopy: differsByCopy(design.canvasRecord.present.variables),
  });
  return plan.map((label) => {
    const data = maps[label.source]!;
    return { ...label, row: 'NA', rows: 'NA', sets, data, given: data };
  });
};
