import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { isStandIn } from '../../render/images/StandIn';
import { kindOf } from '../../render/kinds/kinds';
import { withoutCounting } from '../record/baseline';
import { storeFromCanvas } from '../record/canvasRecord';

/**
 * Copies sizes that the canvas has worked out into the object records. Dynamic and catalogue images only when named:
 * what they show now may be another picture than the one that their settings were made with.
 */
export const resolveDynamicSizes =
  (forcedIds: readonly string[] = []): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const objects = measuredObjects(present.objects, forcedIds);
    if (objects !== present.objects)
      await dispatch(withoutCounting(storeFromCanvas({ ...present, objects }, 'minor')));
  };

/** The records with the sizes that the canvas has worked out; the same list when it says nothing new. */
export const measuredObjects = (
  objects: readonly CanvasObjectRecord[],
  forcedIds: readonly string[] = [],
): readonly CanvasObjectRecord[] => {
  const canvas = getUserCanvas();
  let isChanged = false;
  const measuredOnes = objects.map((record) => {
    const object = canvas.getObjectByUUID(record.id);
    const isShown = object !== undefined && !isStandIn(object);
    const measured =
      isShown && kindOf(record.type).measure?.(record.config, object, forcedIds.includes(record.id));
    if (!measured) return record;
    isChanged ||= measured.isChanged;
    return { ...record, config: { ...record.config, ...measured.sizes } };
  });
  return isChanged ? measuredOnes : objects;
};
