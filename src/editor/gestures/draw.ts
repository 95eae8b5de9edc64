/*
 * Sets up the pencil for drawing by hand and hands each finished path to the store.
 */
import { type Canvas, type Path, PencilBrush } from 'fabric';
import { addStroke } from '../../actions/window/drawing';
import type { Store } from '../../model/store';
import { DRAWN_WIDTH } from '../../render/drawnPath';

/** Makes objects of what is drawn by hand. */
export const followDrawing = (canvas: Canvas, { dispatch, getState }: Store): void => {
  const brush = new PencilBrush(canvas);
  brush.width = DRAWN_WIDTH;
  canvas.freeDrawingBrush = brush;
  // The ink may have changed since the last stroke, so it is read before each one begins.
  canvas.on('mouse:down:before', () => {
    brush.color = getState().canvasRecord.present.ink;
  });
  canvas.on('path:created', ({ path }) => void dispatch(addStroke(path as Path)));
};
