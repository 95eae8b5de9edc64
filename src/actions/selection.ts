/*
 * Changes which objects are selected, highlighted or being edited, and stores that as a minor
 * update of the present record. The canvas manager applies the change to the record's objects, and
 * objects whose flags already fit pass through as they are.
 */
import type { CanvasObjectRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { CanvasManager } from '../render/CanvasManager';
import { updateCanvasRecordMinor } from './canvasRecord';

/** Selects exactly these objects. */
export const requestSelection =
  (ids: readonly string[]): AppThunk<Promise<null>> =>
  (dispatch, getState) =>
    dispatch(
      updateCanvasRecordMinor(
        CanvasManager.getUserInstance().updateCanvasRecordObjects(
          getState().canvasRecord.present,
          (objects) =>
            objects.map((object) =>
              withFlags(object, { selected: ids.includes(object.id), highlighted: false }),
            ),
        ),
      ),
    );

export const requestSelect = (id: string) => requestSelection([id]);

export const requestDeselect = (): AppThunk<Promise<null>> => async (dispatch, getState) => {
  const { present } = getState().canvasRecord;
  const record = CanvasManager.getUserInstance().updateCanvasRecordObjects(present, (objects) =>
    objects.map((object) => withFlags(object, { selected: false, highlighted: false, editing: false })),
  );
  // When the same record comes back, nothing is dispatched and the result is null.
  return record === present ? null : dispatch(updateCanvasRecordMinor(record));
};

type Flags = Partial<Pick<CanvasObjectRecord, 'selected' | 'highlighted' | 'editing'>>;

/** The very object when its flags are so already. */
const withFlags = (object: CanvasObjectRecord, flags: Flags): CanvasObjectRecord => {
  // Only the flags that were passed are compared, so an omitted one, such as editing in a
  // selection, keeps its value.
  const differs = (Object.keys(flags) as (keyof Flags)[]).some((flag) => object[flag] !== flags[flag]);
  return differs ? { ...object, ...flags } : object;
};
