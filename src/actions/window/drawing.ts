import type { AppThunk } from '../../model/store';
import { setDrawingModeAnimated } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { updateCanvasRecordMinor } from '../record/canvasRecord';

/** Switches drawing by hand; nothing stays selected. */
export const toggleDrawing = (): AppThunk<Promise<null>> => (dispatch, getState) => {
  const { present } = getState().canvasRecord;
  const drawing = !present.drawing;
  setDrawingModeAnimated(drawing);
  const objects = present.objects.map((object) =>
    object.selected ? { ...object, selected: false } : object,
  );
  return dispatch(updateCanvasRecordMinor({ ...present, drawing, objects }));
};

export const setDrawing =
  (enabled: boolean): AppThunk<Promise<null>> =>
  async (dispatch) =>
    getUserCanvas().isDrawingMode === enabled ? null : dispatch(toggleDrawing());
