import { isLoading } from '../../model/busy';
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
import { isOfWalk, noteStep } from './walk';

/** What undo and redo add to the busy counter while they run. */
export const UNDO_RENDER_COUNT = 1000;

/** Stores the record as a step that can be undone, and renders it. */
export const updateCanvasRecord =
  (record: CanvasRecord): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    if (isOfWalk(dispatch) || isLoading(getState())) return dispatch(updateCanvasRecordMinor(record));
    noteStep();
    dispatch(CANVAS_UPDATE(change(getState(), verifyObjectOrderValidity(record) ?? record)));
    dispatch(changeToDesignIfSelected(record));
    await dispatch(updatedSavedWindowState());
    return dispatch(applyCanvasRecord());
  };

/** Stores the record outside the undo history, and renders it. */
export const updateCanvasRecordMinor =
  (record: CanvasRecord): AppThunk<Promise<null>> =>
  (dispatch, getState) => {
    dispatch(changeToDesignIfSelected(record));
    dispatch(CANVAS_MINOR_UPDATE(change(getState(), record)));
    return dispatch(applyCanvasRecord());
  };

/** Stores, outside the undo history, what the canvas shows already or never shows. */
export const storeUnrendered =
  (record: CanvasRecord): AppThunk =>
  (dispatch, getState) => {
    dispatch(CANVAS_MINOR_UPDATE(change(getState(), record)));
  };

/** Keeps the zoom with the design. */
export const storeZoom =
  (zoom: number): AppThunk =>
  (dispatch, getState) =>
    dispatch(storeUnrendered({ ...getState().canvasRecord.present, zoom }));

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

/** Resolves the variables of the present record again and renders it. */
export const refreshCanvas = (): AppThunk<Promise<null>> => (dispatch, getState) =>
  dispatch(updateCanvasRecord(getState().canvasRecord.present));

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
    const { ui, printQueue } = getState();
    if (ui.tabIndex === UI_TAB_DESIGN || printQueue.spoolingProgress !== null) return;
    if (record.objects.some(({ selected }) => selected)) dispatch(showTab(UI_TAB_DESIGN));
  };
