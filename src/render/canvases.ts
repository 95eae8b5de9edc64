import { StaticCanvas } from 'fabric';
import './handles';
import { DesignCanvas } from './DesignCanvas';
import { CANVAS_ID_USER, type CanvasId, CanvasSettings } from './fabricSetup';

const canvases = new Map<CanvasId, StaticCanvas>();

/** The canvas on the page element with that id, made on the first call. */
export function getCanvas(id: typeof CANVAS_ID_USER): DesignCanvas;
export function getCanvas(id: CanvasId): StaticCanvas;
export function getCanvas(id: CanvasId): StaticCanvas {
  const known = canvases.get(id);
  if (known) return known;
  const settings = CanvasSettings[id];
  const canvas = settings.selection ? new DesignCanvas(id, settings) : new StaticCanvas(id, settings);
  canvases.set(id, canvas);
  return canvas;
}

export const getUserCanvas = (): DesignCanvas => getCanvas(CANVAS_ID_USER);

/** The next call of `getCanvas` makes a new one, on whatever element then has the id. */
export const forgetCanvases = (): void => canvases.clear();
