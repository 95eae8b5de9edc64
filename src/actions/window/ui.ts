import { isEqual } from '../../lib/values';
import { request } from '../../messages/window/messages';
import type { UIStateRecord, WindowBoundsRecord } from '../../model/records';
import { type AppThunk, UI_UPDATE } from '../../model/store';

export const updateUI = (record: UIStateRecord) => UI_UPDATE({ record });

/** Changes some fields of the UI record; nothing is stored when none differs. */
export const changeUI =
  (changes: Partial<UIStateRecord>): AppThunk =>
  (dispatch, getState) => {
    const { ui } = getState();
    const differs = (Object.keys(changes) as (keyof UIStateRecord)[]).some(
      (field) => !isEqual(ui[field], changes[field]),
    );
    if (differs) dispatch(updateUI({ ...ui, ...changes }));
  };

/** Adds a signed amount to the window's busy counter. Whoever adds takes the same amount off again. */
export const incrementRendering =
  (amount: number): AppThunk =>
  (dispatch, getState) => {
    const { ui } = getState();
    dispatch(updateUI({ ...ui, renderCount: ui.renderCount + amount }));
  };

const setter =
  <Field extends keyof UIStateRecord>(field: Field) =>
  (value: UIStateRecord[Field]): AppThunk =>
    changeUI({ [field]: value });

export const selectDataTabIndex = setter('dataTabIndex');
export const selectHelpSettingsIndex = setter('helpSettingsIndex');
export const setUsbAvailable = setter('usbAvailable');
export const setFormPrintOnEnter = setter('formPrintOnEnter');
export const setFormPrintOnEnterOnlyLast = setter('formPrintOnEnterOnlyLast');
export const setFormPrintCopyVariable = setter('formPrintCopyVariable');
export const setFormPrintSetsVariable = setter('formPrintSetsVariable');
export const setFormClearOnPrint = setter('formClearOnPrint');
export const setTakePhotoIfMissingOnPrint = setter('takePhotoIfMissingOnPrint');
export const setShowDimensions = setter('showDimensions');
export const updateBounds = (bounds: WindowBoundsRecord): AppThunk => changeUI({ windowBounds: bounds });
export const setUsbError = (error?: string | null): AppThunk => changeUI({ usbError: error ?? null });

/** Moves a pinned design in this window at once and asks the main process for the same move. */
export const reorderPinnedDocumentSync =
  (from: number, to: number): AppThunk =>
  (dispatch, getState) => {
    const { pinnedDocs } = getState().ui;
    if (from === to || pinnedDocs.length < 2) return;
    if (!(from in pinnedDocs) || !(to in pinnedDocs)) {
      console.warn(`Invalid indices for reordering pinned documents: oldIndex=${from}, newIndex=${to}`);
      return;
    }
    dispatch(changeUI({ pinnedDocs: moved(pinnedDocs, from, to) }));
    request('pinnedOrderChanged', { from, to }).catch((error: Error) =>
      console.error(`reorderPinnedDocumentSync: ${error.message}`),
    );
  };

/** The list with one entry taken out at `from` and put in at `to`. */
export const moved = <T>(list: readonly T[], from: number, to: number): T[] => {
  const result = [...list];
  result.splice(to, 0, ...result.splice(from, 1));
  return result;
};
