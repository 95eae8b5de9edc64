import { SerialQueue } from '../../lib/serialQueue';
import type { Values } from '../../lib/values';
import type { CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { FormDiffHandler } from '../../render/FormDiffHandler';
import { showStored, updateCanvasRecord } from '../record/canvasRecord';
import { inBurst } from '../undo';
import { incrementRendering } from '../window/ui';

// The road of every changed setting of an object: onto the canvas, into the record, and into the undo history.

// Each change is applied to what the one before has stored.
const queue = new SerialQueue();

/** What else the same step changes on the canvas and in the record. Runs once, right before the step is stored. */
type AlsoChange = (record: CanvasRecord) => CanvasRecord;

/**
 * Changes settings of an object as one step. Resolves with false when the change was dropped, because the object is
 * gone or a setting could not be applied: the canvas then shows the stored record again.
 */
export const updateObjectConfig =
  (id: string, changes: Values, alsoChange?: AlsoChange): AppThunk<Promise<boolean>> =>
  (dispatch, getState) =>
    queue.add(async () => {
      dispatch(incrementRendering(1));
      try {
        const isStored = await dispatch(apply(id, changes, alsoChange));
        if (!isStored) await showStored(getState);
        return isStored;
      } catch (error) {
        console.error('updateObjectConfig:', error);
        await showStored(getState);
        return false;
      } finally {
        dispatch(incrementRendering(-1));
      }
    });

const apply =
  (id: string, changes: Values, alsoChange?: AlsoChange): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    await CanvasManager.getUserInstance().built();
    const before = getState();
    const isThere = before.canvasRecord.present.objects.some((object) => object.id === id);
    if (!isThere || !getUserCanvas().getObjectByUUID(id)) return false;
    let after = before;
    for (const [property, value] of Object.entries(changes))
      after = await FormDiffHandler.handleElementChange(after, id, property, value);
    // Drawing takes a moment: what was stored meanwhile gets the change, too, and is not written back.
    if (getState().canvasRecord.present !== before.canvasRecord.present)
      return dispatch(apply(id, changes, alsoChange));
    const { present } = after.canvasRecord;
    const store = updateCanvasRecord(alsoChange?.(present) ?? present);
    const isGradual = !alsoChange && !Object.values(changes).some(isToggle);
    await dispatch(isGradual ? inBurst(`set ${id} ${Object.keys(changes)}`, () => store) : store);
    return true;
  };

/** What is typed or dragged goes through many values on its way to one; each press of a button counts. */
const isToggle = (value: unknown): boolean =>
  typeof value === 'boolean' || (typeof value === 'string' && UUID.test(value));

/** Markup is switched by a value that is only new. */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;
