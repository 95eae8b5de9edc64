import type { Path } from 'fabric';
import { ELEMENT_DRAW } from '../model/constants';
import { CanvasObjectRecord } from '../model/records';
import { INK_COLOR } from './colors';

/** In dots. */
export const DRAWN_WIDTH = 3;

/** Makes an object of the design out of a stroke that the user has drawn, and gives its record. */
export const setupPath = (path: Path, stroke: string): CanvasObjectRecord => {
  const uuid = crypto.randomUUID();
  const { x: left, y: top } = path.getCenterPoint();
  const look = { strokeWidth: DRAWN_WIDTH, stroke, originX: 'center', originY: 'center', left, top } as const;
  path.set({ ...look, uuid, strokeUniform: true });
  path.setCoords();
  return CanvasObjectRecord({ id: uuid, type: ELEMENT_DRAW, config: { ...look, strokeKey: INK_COLOR } });
};
