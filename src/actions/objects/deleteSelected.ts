import { type FabricObject, util } from 'fabric';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getCanvas, getUserCanvas } from '../../render/canvases';
import { CANVAS_ID_ANIMATION } from '../../render/fabricSetup';
import { updateCanvasRecord } from '../record/canvasRecord';

const FADE_MS = 400;

/** Takes the selected objects off the label. One that is hidden on print or being typed in stays. */
export const deleteSelected = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const manager = CanvasManager.getUserInstance();
  const canvas = getUserCanvas();
  await manager.built();
  const { present } = getState().canvasRecord;
  if (present.lockMovement || canvas.getActiveObject()?.hideOnPrint) return;
  const editing = new Set(present.objects.filter((object) => object.editing).map(({ id }) => id));
  const removed = manager.getCanvasSelectedObjects().filter(({ uuid }) => !editing.has(uuid));
  if (removed.length === 0) return;
  // Positions inside a selection are relative to it.
  canvas.discardActiveObject();
  canvas.remove(...removed);
  for (const object of removed) fadeOut(object);
  const gone = new Set(removed.map(({ uuid }) => uuid));
  const record = manager.updateCanvasRecordObjects(present, (objects) =>
    objects.filter(({ id }) => !gone.has(id)).map((object) => ({ ...object, selected: false })),
  );
  await dispatch(updateCanvasRecord(record));
};

/** The object vanishes before the eyes, on a canvas of its own. */
const fadeOut = (object: FabricObject): void => {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const canvas = getCanvas(CANVAS_ID_ANIMATION);
  canvas.add(object);
  object.animate(
    { opacity: 0 },
    {
      duration: FADE_MS,
      easing: util.ease.easeOutExpo,
      onChange: () => canvas.requestRenderAll(),
      onComplete: () => canvas.remove(object),
    },
  );
};
