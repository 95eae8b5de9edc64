import type { Values } from '../../lib/values';
import type { CanvasObjectRecord, CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { adjustCanvasPropertiesForHideOnPrint } from '../../render/hideOnPrint';
import { calculateLabelDimensions } from '../../render/labelDimensions';
import { storeAndRebuild, storeFromCanvas, updateCanvasRecord } from '../record/canvasRecord';
import { requestSelect } from './selection';

/** More places than any design has: the stacking order ends before. */
const WHOLE_STACK = 9999;

/** A change of objects that are just being replaced, as after undo, would be lost, and the record say what isn't there. */
const builtCanvas = async (): Promise<CanvasManager> => {
  const manager = CanvasManager.getUserInstance();
  await manager.built();
  return manager;
};

/** Moves an object in the stacking order; up is towards the front. */
export const requestMove =
  (id: string, step: number, selectFirst = true): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    if (step === 0) return null;
    if (selectFirst) await dispatch(requestSelect(id));
    const manager = await builtCanvas();
    const moved = manager.adjustZ(getState().canvasRecord.present, id, step);
    return dispatch(storeFromCanvas(moved));
  };

export const requestMoveUp = (id: string, toTop = false) => requestMove(id, toTop ? WHOLE_STACK : 1);
export const requestMoveDown = (id: string, toBottom = false) =>
  requestMove(id, toBottom ? -WHOLE_STACK : -1);

export const requestRemove =
  (id: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const manager = await builtCanvas();
    const object = getUserCanvas().getObjectByUUID(id);
    if (object) getUserCanvas().remove(object);
    // A damaged design holds settings without their object, and can't be saved until they are gone.
    else console.error(`no element with id ${id}`);
    const record = manager.updateCanvasRecordObjects(getState().canvasRecord.present, (objects) =>
      objects.filter((entry) => entry.id !== id),
    );
    return dispatch(updateCanvasRecord(record));
  };

/** Shows or hides an object on paper. Setting it by hand takes the place of any condition. */
export const toggleHideOnPrint = (id: string, forced?: boolean) =>
  changeVisibility(id, (object) => ({
    ...object,
    hideOnPrint: forced ?? !object.hideOnPrint,
    config: { ...object.config, hideOnPrintKey: null },
  }));

/** Whether a picture that can't be loaded leaves its place empty. */
export const toggleHideOnError = (id: string) =>
  changeVisibility(id, (object) => ({
    ...object,
    config: { ...object.config, hideOnError: !object.config.hideOnError },
  }));

const changeVisibility =
  (id: string, change: (object: CanvasObjectRecord) => CanvasObjectRecord): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    await builtCanvas();
    const record = changedObject(getState().canvasRecord.present, id, change);
    if (!record) return null;
    const changed = record.objects.find((object) => object.id === id)!;
    const object = getUserCanvas().getObjectByUUID(id);
    if (object) adjustCanvasPropertiesForHideOnPrint(object, changed.hideOnPrint, changed);
    else console.error(`could not show or hide element with id ${id}`);
    return dispatch(storeFromCanvas(record));
  };

export const appendText =
  (id: string, text: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const record = changedConfig(getState().canvasRecord.present, id, (config) => ({
      text: `${config.text ?? ''} ${text}`,
    }));
    return record && dispatch(storeAndRebuild(record));
  };

/** Aligns one selected object with the label, several with each other. */
export const alignSelected =
  (alignment: string): AppThunk<Promise<null>> =>
  async (dispatch, getState) => {
    const manager = await builtCanvas();
    const { width, height } = calculateLabelDimensions(getState().labelConfig);
    manager.alignSelected(alignment, { labelHeight: height, labelWidth: width });
    return dispatch(storeFromCanvas(getState().canvasRecord.present));
  };

/** The record with one object changed; null when it doesn't have that object. */
export const changedObject = (
  record: CanvasRecord,
  id: string,
  change: (object: CanvasObjectRecord) => CanvasObjectRecord,
): CanvasRecord | null => {
  if (!record.objects.some((object) => object.id === id)) return null;
  return { ...record, objects: record.objects.map((object) => (object.id === id ? change(object) : object)) };
};

/** The record with some settings of one object changed; null when it doesn't have that object. */
export const changedConfig = (
  record: CanvasRecord,
  id: string,
  change: (config: Values) => Values,
): CanvasRecord | null =>
  changedObject(record, id, (object) => ({
    ...object,
    config: { ...object.config, ...change(object.config) },
  }));
