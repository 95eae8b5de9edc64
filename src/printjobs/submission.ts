/*
 * Turns a wanted print into a plan of labels and the callbacks that give each planned label its
 * state, data and place, and passes both to printLabels. Given values take precedence over data
 * rows. Both ways await prepareVariables before they work out any amounts. A label's source is an
 * index into the data rows or the given maps, or SHOWN_ROW for the label as the design shows it.
 */
import type { Values } from '../lib/values';
import { COLLATE_ROWS_AND_COPIES } from '../model/constants';
import type { AppStateRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { prepareVariables } from '../variables/libraries';
import { copiesForRows, copiesForValues, resolveSets, stateForRow } from './amounts';
import { differsByCopy } from './counters';
import { withGivenValues } from './givenValues';
import { labelsAfter, NotPrintable, type PlannedLabel, planRows, planValues, SHOWN_ROW } from './plan';
import type { Print } from './print';
import { type DrawnPrint, type PlannedLabels, printLabels } from './printLabels';

/** Plans the labels, draws and queues them. */
export const drawPrint = (print: Print): AppThunk<Promise<DrawnPrint>> =>
  print.wanted.values ? submitLabelJobForVariables(print, print.wanted.values) : submitLabelJobForRows(print);

/** Renders and queues the labels of data rows, or the one that the design shows. */
export const submitLabelJobForRows = (print: Print): AppThunk<Promise<DrawnPrint>> =>
  printLabels(print, labelsOfRows(print));

/**
 * Starts when submitLabelJobForRows is called, not when its thunk is dispatched; printLabels
 * receives the promise.
 */
const labelsOfRows = async ({ design, wanted }: Print): Promise<PlannedLabels> => {
  await prepareVariables(design);
  const { dataImport, labelConfig, canvasRecord } = design;
  const { copies, labelsOut = 0 } = wanted;
  const rows = wanted.rows ?? [SHOWN_ROW];
  const sets = resolveSets(wanted.sets, design);
  const amounts = await copiesForRows(copies, rows, design);
  const rowOf = ({ source }: PlannedLabel) => (source === SHOWN_ROW ? dataImport.selectedRow : source);
  const plan = planRows({
    rows,
    sets,
    // A row whose amount is an error still counts as one label, so that stateOf can throw the
    // error when that label's turn comes.
    copiesOf: (row) => {
      const amount = amounts.get(row)!;
      return typeof amount === 'number' ? amount : 1;
    },
    // Rows with different numbers of copies can't take turns.
    isCollated: Boolean(labelConfig.printerConfig[COLLATE_ROWS_AND_COPIES]) && isPlainNumber(copies),
    rendersEachCopy: differsByCopy(canvasRecord.present.variables),
  });
  return {
    plan: labelsAfter(labelsOut, plan),
    // Sources count from 0 and the row shown to people from 1, so source 0 is row 1.
    placeOf: (label) => ({ ...label, row: rowOf(label) + 1, rows: dataImport.data.length, sets }),
    stateOf: (design, { source }) => {
      const amount = amounts.get(source);
      if (amount instanceof NotPrintable) throw amount;
      return source === SHOWN_ROW ? design : stateForRow(design, source);
    },
    // Without data there is no row to find, and the label gets an empty map.
    dataOf: (label) => dataImport.data[rowOf(label)] ?? {},
    givenTo: ({ source }) => (source === SHOWN_ROW ? {} : (dataImport.data[source] ?? {})),
  };
};

/**
 * 3 and "3" pass; "0", "2.5" and a text that refers to a variable don't, and such prints aren't
 * collated.
 */
const isPlainNumber = (copies: unknown): boolean => /^[1-9]\d*$/.test(String(copies));

/** Renders and queues a label for each map of values. */
export const submitLabelJobForVariables = (
  print: Print,
  values: readonly Values[],
): AppThunk<Promise<DrawnPrint>> => printLabels(print, labelsOfValues(print, values));

const labelsOfValues = async ({ design, wanted }: Print, maps: readonly Values[]): Promise<PlannedLabels> => {
  await prepareVariables(design);
  const sets = resolveSets(wanted.sets, design);
  const withValues = (design: AppStateRecord, source: number) => withGivenValues(design, maps, source);
  return {
    plan: planValues({
      count: maps.length,
      // The amount is resolved with the map's own values in place, so copies may refer to a
      // variable that differs from map to map.
      copiesOf: (source) => copiesForValues(wanted.copies, withValues(design, source)),
      sets,
      rendersEachCopy: differsByCopy(design.canvasRecord.present.variables),
    }),
    // No data row stands behind these labels, so there is no number to give.
    placeOf: (label) => ({ ...label, row: 'NA', rows: 'NA', sets }),
    stateOf: (design, { source }) => withValues(design, source),
    dataOf: ({ source }) => maps[source]!,
    givenTo: ({ source }) => maps[source]!,
  };
};
