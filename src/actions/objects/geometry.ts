import type { AppThunk } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { type ObjectGeometry, setGeometry } from '../../render/objectGeometry';
import { commitObjectModified } from './modified';

interface GeometryOptions {
  /** Width and height change together. */
  readonly keepsProportions?: boolean;
  /** The user still chooses: no step for undo yet. */
  readonly isPreview?: boolean;
}

/** Moves, turns or sizes an object as numbers say. */
export const changeGeometry =
  (
    id: string,
    geometry: Partial<ObjectGeometry>,
    { keepsProportions, isPreview }: GeometryOptions = {},
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const object = getUserCanvas().getObjectByUUID(id);
    if (!object) return;
    setGeometry(object, geometry, getState().labelConfig, keepsProportions);
    const isSized = 'width' in geometry || 'height' in geometry;
    await dispatch(commitObjectModified(object, { isSized, isPreview }));
  };
