/*
 * Stores the lock in the record, drops the selection, then sets the canvas and the objects now on
 * it to match.
 */
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { updateCanvasRecord } from '../record/canvasRecord';
import { requestDeselect } from './selection';

/** Locks or frees the design: nothing on a locked one can be selected or moved. */
export const setLockMovement =
  (lockMovement: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    await dispatch(updateCanvasRecord({ ...getState().canvasRecord.present, lockMovement }, 'minor'));
    await dispatch(requestDeselect());
    const canvas = getUserCanvas();
    const hoverCursor = lockMovement ? 'default' : 'move';
    // In fabric this governs selecting several objects at once; a click on one heeds its own
    // selectable flag, set below.
    canvas.selection = !lockMovement;
    canvas.hoverCursor = hoverCursor;
    for (const object of canvas.getObjects()) object.set({ selectable: !lockMovement, hoverCursor });
  };
