import { rowText } from '../actions/data/meantRows';
import { mergeVariables, resolveVariableStateForRow } from '../actions/variables/variableValues';
import type { Values } from '../lib/values';
import { COLLATE_ROWS_AND_COPIES, SHEET_PRINT_SKIP } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { rowsNow, type Table } from '../variables/rowIdentity';
import { copiesForRows, copiesForValues, stateForRow } from './amounts';
import { differsByCopy } from './counters';
import { labelsAfter, NotPrintable, type PlannedLabel, planRows, planValues, SHOWN_ROW } from './plan';
import { type PrintFailures, printLabels } from './printLabels';
import { asSaved, leavingBlank, savedLabel, withGiven, withSavedRows } from './savedValues';

export interface RequestContext {
  /** The reference of a remote command. */
  readonly requestRef?: string;
  /** In place of the window's printer. */
  readonly printer?: PrinterRecord;
  /** Settings of the label for this command alone. */
  readonly label?: Partial<LabelConfigRecord>;
  /** Variables that it gives come from another computer. */
  readonly hasForeignValues?: boolean;
  /** Where it names neither rows nor values, the label is as the design's file has it, whatever the window shows. */
  readonly isOfFile?: boolean;
  /** An order of the batch folder prints the window's rows in the layout of the design's file. */
  readonly isOrder?: boolean;
  /** Its sender gets the label's picture in place of a print. */
  readonly wantsPicture?: boolean;
  /** Its sender gets the labels, as a picture or a document. */
  readonly returnsLabels?: boolean;
  /** Aborted when nobody waits for further labels. */
  readonly signal?: AbortSignal;
}

/** What a window shows at a moment: its data row, and values of variables. */
export interface Shown {
  readonly row: number;
  readonly values: Values;
  /** The rows of which it is one, where they may have changed by the time of the print. */
  readonly table?: Table;
}

export interface RowsSubmission {
  readonly copies: unknown;
  readonly sets: number;
  /** Indexes of data rows; null for the data as the window shows it. */
  readonly rows: readonly number[] | null;
  /** Places to leave empty on the first sheet page. */
  readonly skip?: unknown;
  readonly labelsOut?: number;
  /** What the window showed, in place of what it shows by now. */
  readonly shown?: Shown;
  readonly requestContext?: RequestContext;
}

/** Renders and queues the labels of data rows. */
export const submitLabelJobForRows =
  (
    printer: PrinterRecord,
    { rows, copies, sets, skip, labelsOut = 0, requestContext, shown }: RowsSubmission,
  ): AppThunk<Promise<PrintFailures>> =>
  async (dispatch, getState) => {
    const isOfFile = requestContext?.isOfFile;
    const shownLabel = (design: AppStateRecord) => (isOfFile ? savedLabel(design) : withShown(design, shown));
    const design = isOfFile ? withSavedRows(getState()) : getState();
    const state = rows ? design : shownLabel(design);
    const { dataImport, labelConfig, canvasRecord } = state;
    const wanted = rows ?? [SHOWN_ROW];
    /** Rows that a program names bring their own values. */
    const basis = rows && requestContext ? asSaved : (design: AppStateRecord) => design;
    const amounts = await copiesForRows(copies, wanted, basis(state));
    const rowOf = ({ source }: PlannedLabel) => (source === SHOWN_ROW ? dataImport.selectedRow : source);
    const plan = planRows({
      rows: wanted,
      sets: Math.max(1, sets),
      copiesOf: (row) => amounts.get(row)!,
      // Rows with different numbers of copies can't take turns.
      isCollated: Boolean(labelConfig.printerConfig[COLLATE_ROWS_AND_COPIES]) && isPlainNumber(copies),
      rendersEachCopy: differsByCopy(canvasRecord.present.variables),
    });
    return dispatch(
      printLabels(printer, {
        plan: labelsAfter(labelsOut, plan),
        stopsAtFailure: true,
        settings: skipping(skip),
        ...requestContext,
        isJustTyped: shown !== undefined,
        hasForeignValues: false,
        placeOf: (label) => ({
          ...label,
          row: rowOf(label) + 1,
          rows: dataImport.data.length,
          sets,
        }),
        stateOf: (design, { source: row }) =>
          row === SHOWN_ROW ? shownLabel(design) : stateForRow(basis(design), row),
        dataOf: (label) => dataImport.data[rowOf(label)] ?? {},
        givenTo: ({ source }) => (source === SHOWN_ROW ? {} : (dataImport.data[source] ?? {})),
      }),
    );
  };

const skipping = (skip: unknown): Values => (skip === undefined ? {} : { [SHEET_PRINT_SKIP]: skip });

export interface VariablesSubmission {
  readonly copies: unknown;
  readonly sets: number;
  /** Each map gives variables by name the values of one label. */
  readonly variables: Values | readonly Values[];
  /** Places to leave empty on the first sheet page. */
  readonly skip?: unknown;
  readonly requestContext?: RequestContext;
}

/** Renders and queues a label for each map of values. */
export const submitLabelJobForVariables =
  (
    printer: PrinterRecord,
    { copies, sets, variables, skip, requestContext }: VariablesSubmission,
  ): AppThunk<Promise<PrintFailures>> =>
  (dispatch, getState) => {
    const state = getState();
    const maps: readonly Values[] = Array.isArray(variables) ? variables : [variables];
    const withValues = (design: AppStateRecord, source: number) =>
      withGiven(leavingBlank(asSaved(design), maps[source]!), maps, source);
    const plan = planValues({
      count: maps.length,
      copiesOf: (source) => copiesForValues(copies, withValues(state, source)),
      sets,
      rendersEachCopy: differsByCopy(state.canvasRecord.present.variables),
    });
    return dispatch(
      printLabels(printer, {
        plan,
        stopsAtFailure: false,
        settings: skipping(skip),
        ...requestContext,
        // The labels that a program gives are its rows.
        placeOf: (label) => ({ ...label, row: label.source + 1, rows: maps.length, sets }),
        stateOf: (design, { source }) => withValues(design, source),
        dataOf: ({ source }) => maps[source]!,
        givenTo: ({ source }) => maps[source]!,
      }),
    );
  };

/** What was shown, with its row as the data has it by now. What was typed over it stays. */
export const shownNow = (state: AppStateRecord, shown?: Shown): Shown | undefined => {
  if (!shown?.table || shown.table.data === state.dataImport.data || !(shown.row in shown.table.data))
    return shown;
  const row = rowsNow(shown.table, state.dataImport)(shown.row);
  if (row === null)
    throw new NotPrintable(
      `The data has changed in this moment, and "${rowText(shown.table, shown.row)}" is no longer in it, or not as it was. Please choose a row, and print again.`,
    );
  const before = { ...state, dataImport: { ...state.dataImport, ...shown.table } };
  const textsOf = (design: AppStateRecord, index: number) =>
    new Map(
      resolveVariableStateForRow(design, index)
        .variables.filter(({ dataBacked }) => dataBacked)
        .map(({ name, value }) => [name, String(value ?? '')]),
    );
  const [then, now] = [textsOf(before, shown.row), textsOf(state, row)];
  const values = Object.entries(shown.values).map(([name, value]) => [
    name,
    then.has(name) && then.get(name) === value ? now.get(name) : value,
  ]);
  return { row, values: Object.fromEntries(values) };
};

export const withShown = (design: AppStateRecord, shown?: Shown): AppStateRecord => {
  if (!shown) return design;
  const dataImport = { ...design.dataImport, selectedRow: shown.row };
  return withVariables({ ...design, dataImport }, shown.values);
};

const withVariables = (design: AppStateRecord, values: Values): AppStateRecord =>
  appStateWithCanvas(design, mergeVariables(design.canvasRecord.present, values));

const isPlainNumber = (copies: unknown): boolean => /^[1-9]\d*$/.test(String(copies));
