import { Circle, type FabricObject, Line, Rect, Triangle } from 'fabric';
import type { Values } from '../../lib/values';
import {
  ELEMENT_SHAPE_CIRCLE,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_SHAPE_TRIANGLE,
} from '../../model/constants';
import { CanvasObjectRecord } from '../../model/records';
import { convertKeyToColorWithState, HIDDEN_COLOR, INK_COLOR } from '../colors';
import type { KindOnCanvas } from './kind';
import { dragLineEnd } from './lineEnds';
import type { LabelContext } from './newObject';

/** Half the length of a new line, in dots. */
const HALF_LINE = 100;

interface NewShape {
  readonly draw: () => FabricObject;
  /** Settings that only this shape has. */
  readonly config?: Values;
}

const newShapes: Readonly<Record<string, NewShape>> = {
  [ELEMENT_SHAPE_CIRCLE]: { draw: () => new Circle({ radius: 50 }) },
  [ELEMENT_SHAPE_LINE]: {
    draw: () =>
      new Line([-HALF_LINE, 0, HALF_LINE, 0], {
        originX: 'left',
        originY: 'center',
        left: -HALF_LINE,
        top: 0,
        lockSkewingX: true,
        lockSkewingY: true,
      }),
  },
  [ELEMENT_SHAPE_SQUARE]: { draw: () => new Rect({ width: 100, height: 100 }), config: { roundness: 0 } },
  [ELEMENT_SHAPE_TRIANGLE]: { draw: () => new Triangle({ width: 100, height: 100 }) },
};

/** Puts a new shape onto the canvas, in the middle of the label. */
export const newShape = ({ uuid, type, canvas, state }: LabelContext): CanvasObjectRecord => {
  const made = newShapes[type];
  if (!made) throw new Error(`newShape unknown type ${type}`);
  const look = {
    fill: convertKeyToColorWithState(HIDDEN_COLOR, state),
    stroke: convertKeyToColorWithState(INK_COLOR, state),
    strokeWidth: 5,
  };
  const object = made.draw();
  object.set({ ...look, uuid, strokeUniform: true, lockScalingFlip: true });
  canvas.add(object);
  const config = { ...look, fillKey: HIDDEN_COLOR, strokeKey: INK_COLOR, originX: 'left', originY: 'top' };
  return CanvasObjectRecord({ id: uuid, type, config: { ...config, ...made.config } });
};

/** Shapes and drawings: the canvas library draws them, and their settings are those of all objects. */
export const shape: KindOnCanvas = { make: newShape };

export const line: KindOnCanvas = { make: newShape, handles: 'ends', dragHandle: dragLineEnd };
