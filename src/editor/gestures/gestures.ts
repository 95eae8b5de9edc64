import type { Canvas } from 'fabric';
import type { Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { Guides } from '../guides/Guides';
import { followCursorKeys } from './cursorKeys';
import { followDrawing } from './draw';
import { followTyping } from './editText';
import { dragSelected, pickByLook } from './pick';
import { followSelection } from './select';
import { followTransforms } from './transform';

/** Lets the user work on the label with pointer and keys. */
export const connectGestures = (store: Store): void => {
  const canvas = getUserCanvas();
  pickByLook(canvas);
  dragSelected(canvas);
  endWithButton(canvas);
  dragWords(canvas);
  followCursorKeys(canvas);
  const typing = followTyping(canvas, store);
  followSelection(canvas, store, typing);
  followDrawing(canvas, store);
  followTransforms(canvas, store, new Guides(canvas));
};

/** A button that was released where the page doesn't hear of it ends what it began. */
const endWithButton = (canvas: Canvas): void => {
  let isPressed = false;
  canvas.on('mouse:down', () => {
    isPressed = true;
  });
  canvas.on('mouse:up', () => {
    isPressed = false;
  });
  canvas.on('mouse:move:before', ({ e }) => {
    if (isPressed && 'buttons' in e && e.buttons === 0) canvas._onMouseUp(e);
  });
};

/** The browser's own dragging moves words of a text that is typed in. Anything else it would hold up for a moment. */
const dragWords = (canvas: Canvas): void => {
  const element = canvas.upperCanvasEl;
  element.draggable = false;
  canvas.on('text:editing:entered', () => {
    element.draggable = true;
  });
  canvas.on('text:editing:exited', () => {
    element.draggable = false;
  });
};
