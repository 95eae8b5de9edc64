/*
 * Turns free drawing on the user canvas on and off and takes finished strokes into the design.
 * Drawing is held twice, as the canvas's mode and as the record's `drawing` flag. A change sets
 * the mode first and then stores a record that agrees with it.
 */
import type { Path } from 'fabric';
import type { AppThunk } from '../../model/store';
import { CanvasManager, setDrawingModeAnimated } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { setupPath } from '../../render/drawnPath';
import { updateCanvasRecord } from '../record/canvasRecord';

/** Switches drawing by hand; nothing stays selected. */
export const toggleDrawing = (): AppThunk<Promise<null>> => (dispatch, getState) => {
  const { present } = getState().canvasRecord;
  const drawing = !present.drawing;
  setDrawingModeAnimated(drawing);
  const objects = present.objects.map((object) =>
    object.selected ? { ...object, selected: false } : object,
  );
  return dispatch(updateCanvasRecord({ ...present, drawing, objects }, 'minor'));
};

/**
 * Relies on canvas and record agreeing: the canvas decides whether to toggle, but the record's
 * flag is what gets flipped.
 */
export const setDrawing =
  (enabled: boolean): AppThunk<Promise<null>> =>
  async (dispatch) =>
    getUserCanvas().isDrawingMode === enabled ? null : dispatch(toggleDrawing());

/** What a click without a movement leaves. */
const COMMANDS_OF_A_DOT = 2;

/** Takes over a finished stroke, which ends drawing. */
export const addStroke =
  (path: Path): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    const manager = CanvasManager.getUserInstance();
    // A mere click is taken off the canvas again and drawing stays on, ready for a real stroke.
    if (path.path.length <= COMMANDS_OF_A_DOT) {
      getUserCanvas().remove(path);
      return;
    }
    const { present } = getState().canvasRecord;
    const stroke = setupPath(path, present.ink);
    setDrawingModeAnimated(false);
    const record = manager.pushObjectRecordOnCanvas(present, stroke, { select: true });
    await dispatch(updateCanvasRecord({ ...record, drawing: false }));
  };
