import { chosenRowsNow } from '../actions/data/chosenRows';
import { newestRowsTaken } from '../actions/data/newestRows';
import { lostColumns } from '../actions/data/shownColumns';
import { finishChanges } from '../actions/document/finishChanges';
import { showNewerFile } from '../actions/document/newerFile';
import { changedPicturesShown } from '../actions/objects/changedPictures';
import { resolveVariableStateForRow, stateForRow, withValues } from '../actions/variables/variableValues';
import { isSameList } from '../import/dataSource';
import type { Values } from '../lib/values';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_SETS, SHEET_PRINT_SKIP } from '../model/constants';
import type { AppStateRecord, PrinterRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { isCounter } from '../model/variableKinds';
import { loadVariableLibraries } from '../variables/libraries';
import { movedRows, type Table } from '../variables/movedRows';
import { parseRowStringIntoRows } from '../variables/rowText';
import { valuesLocale } from '../variables/valuesLocale';
import { allowOutput } from './allowOutput';
import { NotPrintable } from './plan';
import { type Asker, askers, type Print, type WantedLabels } from './print';
import { savedDesign } from './savedDesign';
import { shownDesign } from './shownDesign';

/** What differs from the design's own settings. */
export interface LabelOptions {
  /** A number, or a text that holds one or refers to a variable. */
  readonly copies?: number | string | null;
  readonly sets?: number | string | null;
  /** Prints a label for each map of variable values, in place of data rows. */
  readonly variables?: Values | readonly Values[] | null;
  /** These come from another computer. */
  readonly areForeign?: boolean;
  readonly useSelectedRow?: boolean;
  /** With `useSelectedRow`: what a form held when its print was asked for. */
  readonly shown?: Shown;
  /** Which data rows, in the language of row texts. */
  readonly rows?: string | null;
  /** Places to leave empty on the first sheet page. */
  readonly skip?: number | null;
  /** So many of these labels came out before, and don't print again. */
  readonly labelsOut?: number;
}

/** What a label shows at a moment: its data row, and values of variables. */
export interface Shown {
  readonly row: number;
  readonly values: Values;
  /** The rows of which it is one, where they may have changed by the time of the print. */
  readonly table?: Table;
}

/** Where a print comes from that no person at the window has asked for. */
export interface RequestContext {
  /** The reference of a remote command. */
  readonly requestRef?: string;
  readonly asker?: Exclude<Asker, 'person'>;
  /** In place of the window's printer. */
  readonly printer?: PrinterRecord;
  /** In place of the design as it was saved. */
  readonly design?: AppStateRecord;
  /** Aborted when nobody waits for further labels. */
  readonly signal?: AbortSignal;
}

/**
 * The print that somebody at the window asks for: what the window shows, with all that was typed. Null when he has changed
 * his mind. Fails with what prevents it.
 */
export const printOfPerson =
  (options: LabelOptions = {}): AppThunk<Promise<Print | null>> =>
  async (dispatch, getState) => {
    await dispatch(showNewerFile());
    const atClick = getState();
    await dispatch(typedStored());
    const shown = options.shown ?? labelNow(getState());
    await newestRowsTaken();
    await dispatch(typedStored());
    if (!(await dispatch(changedPicturesShown()))) return null;
    await loadVariableLibraries();

    const state = getState();
    const printer = state.selectedPrinter;
    if (!printer) {
      console.warn('no printer selected');
      return null;
    }
    const wanted = wantedLabels(options, state);
    if (wanted.rows && state.dataImport.isEmpty) throw new NotPrintable('No matching rows');
    const isOfShownRow = !wanted.rows && !wanted.values && !options.useSelectedRow;
    // Nobody has asked for the row that shows in their place. The window names those that are gone.
    if (isOfShownRow && areChosenGone(atClick, state)) return null;
    const design = shownDesign(state);
    const print = {
      id: `print-${crypto.randomUUID()}`,
      asker: 'person',
      // Scales and typing go on after the click.
      design: withSkip(wanted.rows ? design : asItWas(design, shown), options),
      printer,
      wanted,
      isJustTyped: options.shown !== undefined,
    } as const;
    return (await dispatch(allowOutput(print))) ? print : null;
  };

/** The print of another program, or of an order of the batch folder. The window shows nothing of it, and stays as it is. */
export const printOfProgram =
  (options: LabelOptions, context: RequestContext): AppThunk<Promise<Print | null>> =>
  async (dispatch, getState) => {
    const { requestRef, asker = 'program', signal } = context;
    const design = context.design ?? savedDesign(getState());
    const printer = context.printer ?? design.selectedPrinter;
    if (!printer) return null;
    await loadVariableLibraries();
    const wanted = wantedLabels(options, design);
    const lost = wanted.values || askers[asker].mayLackColumns ? [] : lostColumns(design);
    if (lost.length > 0)
      throw new NotPrintable(`The data has no column ${lost.join(', ')} any more, which the label shows.`);
    const print = {
      id: requestRef ?? crypto.randomUUID(),
      asker,
      design: withSkip(design, options),
      printer,
      wanted,
      signal,
    };
    return (await dispatch(allowOutput(print))) ? print : null;
  };

/** Fails when what was typed can't be stored, or isn't drawn in time. */
const typedStored = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const unfinished = await dispatch(finishChanges());
  if (unfinished === 'unstored')
    throw new NotPrintable('What was changed last could not be stored, so nothing was printed.');
  if (unfinished)
    throw new NotPrintable(
      `The label is still being drawn, so nothing was printed. renderCount: ${getState().ui.renderCount}`,
    );
};

const wantedLabels = (options: LabelOptions, design: AppStateRecord): WantedLabels => {
  const { variables, areForeign, labelsOut, copies, sets } = options;
  const { printerConfig } = design.labelConfig;
  const values = variables && Object.keys(variables).length > 0 ? [variables].flat() : null;
  return {
    copies: copies || printerConfig[PRINTER_COPIES] || 1,
    sets: sets ?? printerConfig[PRINTER_SETS],
    rows: values || options.useSelectedRow ? null : rowsToPrint(options.rows, design),
    values,
    areForeign,
    labelsOut,
  };
};

/** Null for the label as the design has it. */
const rowsToPrint = (rows: string | null | undefined, design: AppStateRecord): readonly number[] | null => {
  try {
    const text = rows ?? design.labelConfig.printerConfig[PRINTER_ROWS];
    return parseRowStringIntoRows(text, design.dataImport, valuesLocale(design));
  } catch (error) {
    throw new NotPrintable((error as Error).message);
  }
};

const withSkip = (design: AppStateRecord, { skip }: LabelOptions): AppStateRecord => {
  const { labelConfig } = design;
  const { printerConfig } = labelConfig;
  const places = skip ?? printerConfig[SHEET_PRINT_SKIP] ?? 0;
  return {
    ...design,
    labelConfig: { ...labelConfig, printerConfig: { ...printerConfig, [SHEET_PRINT_SKIP]: places } },
  };
};

/** Whether the list was read anew since, and has none of the rows any more that were chosen then. */
const areChosenGone = ({ labelConfig, dataImport }: AppStateRecord, { dataImport: now }: AppStateRecord) =>
  isSameList(dataImport.dataSource, now.dataSource) &&
  chosenRowsNow(labelConfig, dataImport, now).gone.length > 0;

/** Serial numbers are taken later: an old one would count as typed. */
const labelNow = ({ dataImport, canvasRecord }: AppStateRecord): Shown => ({
  row: dataImport.selectedRow,
  values: Object.fromEntries(
    canvasRecord.present.variables
      .filter((variable) => !isCounter(variable))
      .map(({ name, value }) => [name, value]),
  ),
  table: dataImport,
});

/** Where the row stands that was shown then; -1 for one that the newest list no longer has. */
const rowNow = ({ row, table }: Shown, { dataImport }: AppStateRecord): number =>
  !table || table.data === dataImport.data ? row : (movedRows(table, dataImport)[row] ?? -1);

/** The design with what a label showed at a moment. A row that the newest list no longer has prints as it was. */
const asItWas = (design: AppStateRecord, shown: Shown): AppStateRecord => {
  const { row, values, table = design.dataImport } = shown;
  const { dataImport } = design;
  if (table.data === dataImport.data)
    return withValues({ ...design, dataImport: { ...dataImport, selectedRow: row } }, values);
  const now = rowNow(shown, design);
  if (now >= 0) return withValues(stateForRow(design, now), typedOver(design, shown));
  const { header, data } = table;
  return withValues(stateForRow({ ...design, dataImport: { ...dataImport, header, data } }, row), values);
};

/** A form holds the texts of its row, too: only what was typed lies over a newer one. */
const typedOver = (design: AppStateRecord, { row, values, table }: Shown): Values => {
  const before = { ...design, dataImport: { ...design.dataImport, ...table } };
  const ofRow = new Map(
    resolveVariableStateForRow(before, row)
      .variables.filter(({ dataBacked }) => dataBacked)
      .map(({ name, value }) => [name, String(value ?? '')]),
  );
  return Object.fromEntries(Object.entries(values).filter(([name, value]) => ofRow.get(name) !== value));
};
