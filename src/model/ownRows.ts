import { isEqual } from '../lib/values';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_ROWS_CHOSEN, PRINTER_SETS } from './constants';
import type { AppStateRecord, CanvasRecord, LabelConfigRecord, RowsInUse, VariableRecord } from './records';
import { KIND_PREFIX_SYS } from './variableKinds';
import { isSetUp, resolveObjectsToVariables } from './variableUpkeep';

// An order's rows take the place of the user's own in the window, and nowhere else: what is saved, compared with the file
// and printed by other programs has his.

const CHOICE = [PRINTER_ROWS, PRINTER_ROWS_CHOSEN];

/** The rows that the window shows. */
export const rowsInUse = ({ dataImport, labelConfig, canvasRecord }: AppStateRecord): RowsInUse => {
  const { header, data, corrections, dataSource, selectedRow, timestamp, renderUid } = dataImport;
  const { variables, variablesCached } = canvasRecord.present;
  const choice = Object.entries(labelConfig.printerConfig).filter(([key]) => CHOICE.includes(key));
  return {
    rows: { header, data, corrections, dataSource, selectedRow, timestamp, renderUid },
    chosen: Object.fromEntries(choice),
    variables,
    variablesCached,
  };
};

/** The design with other rows in use. All that was changed since and isn't theirs stays. */
export const withRowsInUse = (state: AppStateRecord, inUse: RowsInUse): AppStateRecord => {
  const labelConfig = withChoice(state.labelConfig, inUse);
  const { printerConfig } = labelConfig;
  const { canvasRecord } = state;
  const present = resolveObjectsToVariables(
    withVariables(canvasRecord.present, inUse),
    inUse.rows.header,
    printerConfig[PRINTER_COPIES],
    printerConfig[PRINTER_SETS],
  );
  return {
    ...state,
    dataImport: { ...state.dataImport, ...inUse.rows, own: null },
    labelConfig,
    canvasRecord: { ...canvasRecord, present },
  };
};

type Parts = Pick<AppStateRecord, 'dataImport' | 'labelConfig'> & { readonly present: CanvasRecord };

/** The screens ask after each letter that is typed. */
let last: { readonly of: Parts; readonly own: Parts } | null = null;

/** The design as its user has set it up, also while the window shows an order. */
export const ownDesign = (state: AppStateRecord): AppStateRecord => {
  const { dataImport, labelConfig, canvasRecord } = state;
  const { present } = canvasRecord;
  if (!dataImport.own) return state;
  const { of } = last ?? {};
  if (of?.dataImport !== dataImport || of.labelConfig !== labelConfig || of.present !== present) {
    const own = withRowsInUse(state, dataImport.own);
    last = { of: { dataImport, labelConfig, present }, own: { ...own, present: own.canvasRecord.present } };
  }
  const { own } = last!;
  return {
    ...state,
    dataImport: own.dataImport,
    labelConfig: own.labelConfig,
    canvasRecord: { ...canvasRecord, present: own.present },
  };
};

const withChoice = (label: LabelConfigRecord, { chosen }: RowsInUse): LabelConfigRecord => {
  const others = Object.entries(label.printerConfig).filter(([key]) => !CHOICE.includes(key));
  const printerConfig = { ...Object.fromEntries(others), ...chosen };
  return isEqual(printerConfig, label.printerConfig) ? label : { ...label, printerConfig };
};

const withVariables = (present: CanvasRecord, inUse: RowsInUse): CanvasRecord => {
  const before = byName(inUse.variables);
  const now = byName(present.variables);
  const current = ({ name }: VariableRecord): VariableRecord[] => {
    const [earlier, later] = [before.get(name), now.get(name)];
    if (earlier && later) return [ofRows(later, earlier)];
    if (later) return withoutColumn(later);
    // It went with its column; any other was removed by the user.
    return earlier?.dataBacked ? [earlier] : [];
  };
  const merge = (first: readonly VariableRecord[], second: readonly VariableRecord[]) => {
    const names = new Set(first.map(({ name }) => name));
    return [...first, ...second.filter(({ name }) => !names.has(name))].flatMap(current);
  };
  const placed = (list: readonly VariableRecord[]) =>
    list.flatMap(({ name }) => (before.has(name) && now.has(name) ? [name] : []));
  const isMoved = !isEqual(placed(inUse.variablesCached), placed(present.variablesCached));
  return {
    ...present,
    variables: merge(inUse.variables, present.variables),
    variablesCached: isMoved
      ? merge(present.variablesCached, inUse.variablesCached)
      : merge(inUse.variablesCached, present.variablesCached),
  };
};

const byName = (variables: readonly VariableRecord[]): ReadonlyMap<string, VariableRecord> =>
  new Map(variables.map((variable) => [variable.name, variable]));

/** A variable as it is set up now, with what these rows gave it. */
const ofRows = (current: VariableRecord, before: VariableRecord): VariableRecord => {
  const isOfRows = current.dataBacked || before.dataBacked || current.kind === KIND_PREFIX_SYS;
  if (!isOfRows) return current;
  // The title of a column may have given it a kind.
  const { kind, config } = current.dataBacked && !isSetUp(current) && !isSetUp(before) ? before : current;
  const { value, dataBacked } = before;
  return { ...current, kind, config, value, dataBacked };
};

/** One that the label shows by now, or that was set up, outlasts the column that brought it. */
const withoutColumn = (variable: VariableRecord): VariableRecord[] => {
  if (!variable.dataBacked) return [variable];
  return variable.inUse || isSetUp(variable) ? [{ ...variable, dataBacked: false, value: '' }] : [];
};
