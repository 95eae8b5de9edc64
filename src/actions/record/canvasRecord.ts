import { isLoading, isSpooling } from '../../model/busy';
import { PRINTER_COPIES, PRINTER_SETS, UI_TAB_DESIGN } from '../../model/constants';
import type { AppStateRecord, CanvasRecord } from '../../model/records';
import {
  type AppThunk,
  CANVAS_MINOR_UPDATE,
  CANVAS_UPDATE,
  type CanvasChange,
  type GetState,
} from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { showTab } from '../window/showTab';
import { updatedSavedWindowState } from '../window/windowMeta';
import { verifyObjectOrderValidity } from './objectOrder';

/**
 * `undoable` is a step for undo. `minor` is none. `unrendered` is none either, and the canvas shows it already or never
 * does.
 */
type StoreMode = 'undoable' | 'minor' | 'unrendered';

/** Stores each change of the label's record, and shows it. A design that is being opened has no steps yet. */
export const updateCanvasRecord =
  (record: CanvasRecord, mode: StoreMode = 'undoable'): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const state = getState();
    const isStep = mode === 'undoable' && !isLoading(state);
    if (isStep) dispatch(CANVAS_UPDATE(change(state, verifyObjectOrderValidity(record) ?? record)));
    else dispatch(CANVAS_MINOR_UPDATE(change(state, record)));
    if (mode === 'unrendered') return null;
    dispatch(changeToDesignIfSelected(record));
    if (isStep) await dispatch(updatedSavedWindowState());
    return dispatch(applyCanvasRecord());
  };

/** Stores what was changed on the canvas itself, with a snapshot of it. */
export const storeFromCanvas =
  (record: CanvasRecord, mode?: StoreMode): AppThunk<Promise<null>> =>
  (dispatch) =>
    dispatch(updateCanvasRecord(CanvasManager.getUserInstance().bumpCanvasRecordUuid(record), mode));

/** Stores what was changed in the record alone: the canvas is built anew from it. */
export const storeAndRebuild =
  (record: CanvasRecord, mode?: StoreMode): AppThunk<Promise<null>> =>
  (dispatch) =>
    dispatch(updateCanvasRecord(CanvasManager.getUserInstance().bumpCanvasRecordUuid(record, false), mode));

/** Puts the stored record onto the canvas; a failure is logged, never passed on. */
export const applyCanvasRecord = (): AppThunk<Promise<null>> => async (_dispatch, getState) => {
  try {
    await CanvasManager.getUserInstance().applyCanvasRecord(getState());
  } catch (error) {
    console.error('applyCanvasRecord error', error);
  }
  return null;
};

/** Takes back what dropped changes have done to the canvas. */
export const showStored = (getState: GetState): Promise<void> => {
  const manager = CanvasManager.getUserInstance();
  manager.renderedStateUuid = undefined;
  return manager.applyCanvasRecord(getState());
};

const change = ({ dataImport, labelConfig }: AppStateRecord, record: CanvasRecord): CanvasChange => ({
  record,
  header: dataImport.header,
  printerCopies: labelConfig.printerConfig[PRINTER_COPIES],
  printerSets: labelConfig.printerConfig[PRINTER_SETS] ?? null,
});

/** Selecting an object brings the Design tab forward, except while labels are rendered for a print. */
const changeToDesignIfSelected =
  (record: CanvasRecord): AppThunk =>
  (dispatch, getState) => {
    if (getState().ui.tabIndex === UI_TAB_DESIGN || isSpooling(getState())) return;
    if (record.objects.some(({ selected }) => selected)) dispatch(showTab(UI_TAB_DESIGN));
  };
