/*
 * Lets a component follow one object's geometry on the canvas, whose state lives outside React.
 * After each drawing of the canvas the geometry is read anew, and the component renders again only
 * if a value differs.
 */
import { useRef, useSyncExternalStore } from 'react';
import { isEqual } from '../../lib/values';
import type { LabelConfigRecord } from '../../model/records';
import { getUserCanvas } from '../../render/canvases';
import { geometryOf, type ObjectGeometry } from '../../render/objectGeometry';
import { useAppState } from '../../widgets/appStore';

export interface ShownGeometry extends ObjectGeometry {
  readonly isRotatable: boolean;
}

/** An object's place and size as the canvas draws them now; null when it isn't there. */
export const useObjectGeometry = (id: string): ShownGeometry | null => {
  const label = useAppState(({ labelConfig }) => labelConfig);
  const latest = useRef<ShownGeometry>(null);
  return useSyncExternalStore(onDrawn, () => {
    const geometry = read(id, label);
    // `read` builds a new object each time, while `useSyncExternalStore` compares by identity.
    // Handing back the old object for equal values keeps React from rendering without end.
    if (!isEqual(geometry, latest.current)) latest.current = geometry;
    return latest.current;
  });
};

/**
 * What `on` returns serves as the unsubscribe function. Standing outside the hook, `onDrawn` stays
 * the same function, so React doesn't subscribe anew at each render.
 */
const onDrawn = (notify: () => void) => getUserCanvas().on('after:render', notify);

const read = (id: string, label: LabelConfigRecord): ShownGeometry | null => {
  const object = getUserCanvas().getObjectByUUID(id);
  const geometry = object && geometryOf(object, label);
  if (!geometry) return null;
  // Each of the three can rule out turning; 'mtr' is Fabric's name for the rotation handle.
  const isRotatable = object.hasControls && !object.lockRotation && object.isControlVisible('mtr');
  return { ...geometry, isRotatable };
};
