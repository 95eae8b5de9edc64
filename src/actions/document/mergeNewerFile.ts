import { MOCK_TARGET_PRINTER } from '../../model/constants';
import { appStateWithCanvas } from '../../model/designFile';
import { listedPrinter } from '../../model/designPrinter';
import type { Moment } from '../../model/openFile';
import type { AppSavedRecord, AppStateRecord, ScrollBoundsRecord } from '../../model/records';
import type { AppThunk, Dispatch, GetState } from '../../model/store';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { withTypedTextOf } from '../../variables/typedElsewhere';
import { chosenRowsNow, noteGoneRows, shownRowNow } from '../data/chosenRows';
import { recordForRows } from '../data/recordForRows';
import { updateLabelConfig } from '../label/label';
import { completeLabel } from '../printers/printers';
import { updateCanvasRecord } from '../record/canvasRecord';
import { bringPrintedCounters } from '../variables/printedCounters';
import { mergeVariables } from '../variables/variableValues';
import { updatedSavedWindowState } from '../window/windowMeta';
import { withVariableNames } from './loadedDesign';
import { hasSameRows, momentOf } from './ownWork';

// A newer version comes into a window in which people work and for which other programs print. The window itself stays as
// it is: its place and view, its printer, the rows that were read here, and what was typed or printed since.

export interface WindowInUse {
  readonly before: AppStateRecord;
  readonly position: ScrollBoundsRecord;
  readonly moment: Moment;
}

/** The newer version as this window shows it, and what it brings along. */
export const takeIntoWindow = (
  newer: AppSavedRecord,
  state: AppStateRecord,
): { readonly design: AppSavedRecord; readonly inUse: WindowInUse } => {
  const position = LabelSizeShapeHandler.getInstance().getPosition();
  const { zoom } = state.canvasRecord.present;
  const shown = withUsablePrinter({ ...newer, canvasRecord: { ...newer.canvasRecord, zoom } }, state);
  return keepsRows(newer, state)
    ? { design: withRowsOf(state, shown), inUse: { before: state, position, moment: momentOf(state, newer) } }
    : withOtherRows(shown, state, position);
};

const keepsRows = (newer: AppSavedRecord, { saved, dataImport }: AppStateRecord): boolean =>
  saved !== null && hasSameRows(saved.dataImport, newer.dataImport) && dataImport.data.length > 0;

/** Rows that were read here are newer than those in the file, and may stand in another order. */
const withRowsOf = (state: AppStateRecord, newer: AppSavedRecord): AppSavedRecord => {
  const { label: labelConfig, gone } = chosenRowsNow(newer.labelConfig, newer.dataImport, state.dataImport);
  noteGoneRows(newer.dataImport, gone);
  const design = appStateWithCanvas({ ...state, labelConfig }, newer.canvasRecord);
  return { ...newer, labelConfig, canvasRecord: recordForRows(design) };
};

/** The colleague has chosen another list: it shows the same article, and prints those that were chosen here. */
const withOtherRows = (newer: AppSavedRecord, state: AppStateRecord, position: ScrollBoundsRecord) => {
  const named = withVariableNames(newer.dataImport);
  const hadRows = state.dataImport.data.length > 0;
  const dataImport = hadRows ? { ...named, selectedRow: shownRowNow(state.dataImport, named) } : named;
  const { label: labelConfig, gone } = chosenRowsNow(state.labelConfig, state.dataImport, named);
  noteGoneRows(state.dataImport, gone);
  const design = appStateWithCanvas(
    { ...state, dataImport, labelConfig: newer.labelConfig },
    newer.canvasRecord,
  );
  return {
    design: { ...newer, dataImport, canvasRecord: recordForRows(design) },
    inUse: { before: state, position, moment: momentOf({ ...state, labelConfig }, newer) },
  };
};

/** Another printer counts when the colleague has chosen it for the design and it is known here. */
const withUsablePrinter = (newer: AppSavedRecord, state: AppStateRecord): AppSavedRecord => {
  const { saved, printers, labelConfig } = state;
  const { printerId: id, printerNickname: nickname } = newer;
  const isSame = id === saved?.printerId && nickname === saved.printerNickname;
  const isUsable = isSame || listedPrinter({ id, nickname }, printers) !== null;
  if (isUsable && !isPrinterChosenHere(state)) return newer;
  const target = labelConfig.printerConfig[MOCK_TARGET_PRINTER] ?? null;
  const printerConfig = { ...newer.labelConfig.printerConfig, [MOCK_TARGET_PRINTER]: target };
  const { printerId, printerNickname, printerName } = isUsable ? newer : (saved ?? newer);
  return {
    ...newer,
    printerId,
    printerNickname,
    printerName,
    labelConfig: { ...newer.labelConfig, printerConfig },
  };
};

/** For the labels of whoever sits here: the design's file has another one. */
const isPrinterChosenHere = ({ saved, designPrinter }: AppStateRecord): boolean =>
  designPrinter?.id !== saved?.printerId;

/** The steps of a load that are others than for a window that opens. */
export const stepsInUse = (
  newer: AppSavedRecord,
  { before, position, moment }: WindowInUse,
  dispatch: Dispatch,
  getState: GetState,
) => {
  const nothing = () => {};
  const hasSamePrinter = newer.printerId === before.designPrinter?.id;
  return {
    ui: nothing,
    windowMeta: nothing,
    ...(isPrinterChosenHere(before) && { designPrinter: nothing }),
    ...(hasSamePrinter && { printer: () => dispatch(completeLabel()) }),
    ...(keepsRows(newer, before) && { dataImport: nothing, importedRow: nothing }),
    view: () => {
      const { labelConfig, canvasRecord } = getState();
      const view = LabelSizeShapeHandler.getInstance();
      if (canvasRecord.present.zoom > 0) view.zoomTo(canvasRecord.present.zoom, labelConfig);
      view.setPosition(position);
    },
    // Behind the baseline: the file doesn't hold it.
    printedCounters: async () => {
      await dispatch(bringMoment(moment, before));
      await dispatch(bringPrintedCounters());
    },
  };
};

const bringMoment =
  ({ values, printerConfig }: Moment, before: AppStateRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { labelConfig, canvasRecord } = getState();
    dispatch(
      updateLabelConfig({
        ...labelConfig,
        printerConfig: { ...labelConfig.printerConfig, ...printerConfig },
      }),
    );
    const record = mergeVariables(canvasRecord.present, values);
    const typed = before.canvasRecord.present.variables;
    const variables = record.variables.map((variable) => withTypedTextOf(variable, typed));
    await dispatch(updateCanvasRecord({ ...record, variables }, 'minor'));
    await dispatch(updatedSavedWindowState());
  };
