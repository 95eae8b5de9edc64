import { isFileSource } from '../../import/dataSource';
import { getOpenFile } from '../../model/openFile';
import { rowsInUse, withRowsInUse } from '../../model/ownRows';
import type { AppStateRecord, ImportRecord, RowsInUse } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { updateLabelConfig } from '../label/label';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { dataFileOf } from './dataFilePath';
import { updateDataImport } from './dataImport';
import { noteLackOf } from './lostColumns';
import { noteOutdatedSteps } from './recordForRows';
import { noteRowsFile } from './rowsFile';

// The rows that the user has set up, while the window shows those of an order.

/** Brings back what is known of rows that are out of sight: what the label lacks there. */
const known = new WeakMap<RowsInUse['chosen'], () => void>();

const outOfSight = (state: AppStateRecord): RowsInUse => {
  const inUse = rowsInUse(state);
  const { lackingColumns } = getOpenFile();
  known.set(inUse.chosen, () => noteLackOf(lackingColumns));
  return inUse;
};

/** What the rows of an order stand in for; null when the user has set up none. */
export const rowsBehindOrder = (state: AppStateRecord): RowsInUse | null => {
  const { own, dataSource, data } = state.dataImport;
  const isNone = dataSource ? dataSource.config.isOrder : data.length === 0;
  return own || isNone ? own : outOfSight(state);
};

/** Puts other rows in the place of the shown ones. There is nothing to undo, and nothing to save. */
const showRows =
  (inUse: RowsInUse, own: RowsInUse | null): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    const before = getState();
    const state = withRowsInUse(before, inUse);
    const { dataSource } = state.dataImport;
    const path = isFileSource(dataSource) ? dataFileOf(dataSource, state) : null;
    if (path) noteRowsFile(dataSource!, path, state, { isAutomatic: true });
    known.get(inUse.chosen)?.();
    noteOutdatedSteps(before.canvasRecord);
    dispatch(updateDataImport({ ...state.dataImport, own }));
    if (state.labelConfig !== before.labelConfig) dispatch(updateLabelConfig(state.labelConfig));
    return dispatch(updateCanvasRecordMinor(state.canvasRecord.present));
  };

/** Whether an order that is out of sight for a moment comes back. */
let comesBack = false;

/** Brings the user's own rows back. */
export const showOwnRows = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  comesBack = false;
  const { own } = getState().dataImport;
  if (own) await dispatch(showRows(own, null));
};

/** Runs what is meant for the user's own rows. An order that the window showed is there again afterwards. */
export const onOwnRows =
  <Result>(action: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  async (dispatch, getState) => {
    const { own } = getState().dataImport;
    if (!own) return dispatch(action);
    const order = outOfSight(getState());
    const drawn = dispatch(showOwnRows());
    comesBack = true;
    try {
      return await dispatch(action);
    } finally {
      await drawn;
      if (comesBack) await dispatch(showRows(order, outOfSight(getState())));
    }
  };

/** A print was asked for with the user's own rows in sight: an order that came since must not take their place. */
export const showRowsOf =
  (asked: ImportRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!asked.own && getState().dataImport.own && !asked.dataSource?.config.isOrder)
      await dispatch(showOwnRows());
  };
