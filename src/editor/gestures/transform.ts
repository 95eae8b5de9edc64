import type { Canvas } from 'fabric';
import { resolveDynamicSizes } from '../../actions/objects/dynamicSizes';
import { commitObjectModified } from '../../actions/objects/modified';
import type { Store } from '../../model/store';
import type { Guides } from '../guides/Guides';
import { moveObject } from './move';

/** Rotation goes in such steps, in degrees, unless Shift, Ctrl or Cmd is held. */
const ANGLE_STEP = 15;

/** Moves, sizes and turns objects, and stores the outcome when the button is released: one step for each. */
export const followTransforms = (canvas: Canvas, { dispatch, getState }: Store, guides: Guides): void => {
  canvas.on('before:transform', ({ transform }) => {
    const { target, action } = transform;
    if (action === 'drag')
      transform.actionHandler = moveObject(canvas, target, getState().labelConfig, guides);
  });

  canvas.on('mouse:move:before', ({ e }) => {
    const target = canvas.getActiveObject();
    if (target) target.snapAngle = e.shiftKey || e.ctrlKey || e.metaKey ? 0 : ANGLE_STEP;
  });

  canvas.on('mouse:up', async ({ transform }) => {
    guides.clear();
    if (!transform?.actionPerformed) return;
    const { target, action } = transform;
    // Several selected objects have no record together.
    const object = target.uuid ? target : undefined;
    if (object && action !== 'drag' && action !== 'rotate')
      await dispatch(resolveDynamicSizes([object.uuid]));
    await dispatch(commitObjectModified(object));
  });
};
