import type { CanvasObjectRecord, CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { updateCanvasRecord } from '../record/canvasRecord';

// What is selected is no change of the design: the record keeps its state id.

/** Selects exactly these objects. */
export const requestSelection =
  (ids: readonly string[]): AppThunk<Promise<null>> =>
  (dispatch, getState) =>
    dispatch(
      updateCanvasRecord(
        withFlags(getState().canvasRecord.present, ({ id }) => ({
          selected: ids.includes(id),
          highlighted: false,
        })),
        'minor',
      ),
    );

export const requestSelect = (id: string) => requestSelection([id]);

/** Everything but what is hidden on print, which can only be selected alone. */
export const selectAllObjects = (): AppThunk<Promise<null>> => (dispatch, getState) =>
  dispatch(
    requestSelection(
      getState()
        .canvasRecord.present.objects.filter(({ hideOnPrint }) => !hideOnPrint)
        .map(({ id }) => id),
    ),
  );

export const requestDeselect = (): AppThunk<Promise<null>> => async (dispatch, getState) => {
  const { present } = getState().canvasRecord;
  const record = withFlags(present, () => ({ selected: false, highlighted: false, editing: false }));
  if (record !== present) return dispatch(updateCanvasRecord(record, 'minor'));
  CanvasManager.getUserInstance().selectObjects([]);
  return null;
};

/** Ends the typing in a text, which stays selected. */
export const endTyping = () => storeFlags(() => ({ editing: false }));

/** Takes over what is selected on the canvas. `left`: the text that is no longer typed in, which is one change with it. */
export const takeCanvasSelection = (left?: string) => {
  const selected = new Set(CanvasManager.getUserInstance().getCanvasSelectedUUIDs());
  return storeFlags(({ id }) => ({ selected: selected.has(id), ...(id === left && { editing: false }) }));
};

/** Marks the object under the pointer, or none. */
export const highlight = (pointedAt: string | null) =>
  storeFlags(({ id }) => ({ highlighted: id === pointedAt }), 'unrendered');

type Flags = Partial<Pick<CanvasObjectRecord, 'selected' | 'highlighted' | 'editing'>>;
type FlagsOf = (object: CanvasObjectRecord) => Flags;

const storeFlags =
  (flagsOf: FlagsOf, mode: 'minor' | 'unrendered' = 'minor'): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const record = withFlags(present, flagsOf);
    if (record !== present) await dispatch(updateCanvasRecord(record, mode));
  };

/** The very record when all its objects have these flags already. */
const withFlags = (record: CanvasRecord, flagsOf: FlagsOf): CanvasRecord => {
  const objects = record.objects.map((object) => {
    const flags = flagsOf(object);
    const differs = (Object.keys(flags) as (keyof Flags)[]).some((flag) => object[flag] !== flags[flag]);
    return differs ? { ...object, ...flags } : object;
  });
  return objects.some((object, i) => object !== record.objects[i]) ? { ...record, objects } : record;
};
