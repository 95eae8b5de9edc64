import { ActiveSelection, type Canvas, FabricImage, type FabricObject } from 'fabric';
import { highlight, takeCanvasSelection } from '../../actions/objects/selection';
import type { Store } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import type { Typing } from './editText';

/** Takes over what the user selects and points at on the canvas. */
export const followSelection = (canvas: Canvas, { dispatch }: Store, typing: Typing): void => {
  const take = ({ e }: { e?: unknown }) => {
    // What the program selects is in the record already.
    if (!e) return;
    CanvasManager.getUserInstance().sanitizeSelection();
    void dispatch(takeCanvasSelection(typing.takeLeft()));
  };
  canvas.on({ 'selection:created': take, 'selection:updated': take, 'selection:cleared': take });

  canvas.on('mouse:up', ({ e, isClick }) => {
    const selection = canvas.getActiveObject();
    if (!isClick || !(selection instanceof ActiveSelection) || e.shiftKey || ('button' in e && e.button > 0))
      return;
    // A click on one of several selected objects means that one.
    const { target } = canvas.searchPossibleTargets(canvas.getObjects(), canvas.getScenePoint(e));
    if (target) canvas.setActiveObject(target, e);
    else canvas.discardActiveObject(e);
    canvas.requestRenderAll();
  });

  const point = (id: string | null) => dispatch(highlight(id));
  canvas.on('mouse:over', ({ target }) => target?.uuid && point(target.uuid));
  canvas.on('mouse:out', ({ target }) => target?.uuid && point(null));
  // A selected picture looks otherwise under the pointer.
  const showPicture = ({ target }: { target?: FabricObject }) => {
    if (target instanceof FabricImage) canvas.requestRenderAll();
  };
  canvas.on({ 'mouse:over': showPicture, 'mouse:out': showPicture, 'mouse:up': showPicture });
};
