import type { Values } from '../lib/values';
import type { AppStateRecord, CanvasRecord } from '../model/records';
import { resolveVariableString } from '../model/references';
import { shownValues } from '../variables/valueMap';
import { normalizeColor } from './colorTexts';

// An object keeps each colour twice: as a key, which says what the user chose, and as the colour it gives now.
// Design files hold the keys: they never change.

export const INK_COLOR = 'INK_COLOR';
export const LABEL_COLOR = 'LABEL_COLOR';
export const HIDDEN_COLOR = 'none';

/** The design's own colours: of its label and of its ink. */
export type DesignColors = Pick<CanvasRecord, 'fill' | 'ink'>;

/** The colour of a key; null for no paint. References to variables must be replaced before. */
export const convertKeyToColor = (key: unknown, { fill, ink }: DesignColors): string | null => {
  if (key === '') return ink;
  if (typeof key !== 'string') return null;
  if (key === INK_COLOR) return ink;
  if (key === LABEL_COLOR) return fill;
  if (key === HIDDEN_COLOR) return null;
  const color = key.replace(/\s/g, '');
  // Tables have "B8860B", which a canvas takes for no colour.
  if (/^([0-9a-f]{3}){1,2}$/i.test(color)) return `#${color}`;
  return /^c(\d|myk\()/i.test(color) ? (normalizeColor(color) ?? color) : color;
};

export const convertKeyToColorWithState = (key: unknown, state: AppStateRecord): string | null => {
  const canvasRecord = state.canvasRecord.present;
  const refersToVariables = typeof key === 'string' && key.startsWith('{');
  return convertKeyToColor(
    refersToVariables ? resolveVariableString(key, shownValues(state)) : key,
    canvasRecord,
  );
};

/** The key of a colour stored before there were keys. */
export const convertLegacyColorToKey = (color: string | null | undefined): string => {
  if (color === 'none') return HIDDEN_COLOR;
  return !color || color === '#000000' ? INK_COLOR : LABEL_COLOR;
};

export const isKeyCustomColor = (key: string | null | undefined): boolean =>
  !!key && ![INK_COLOR, LABEL_COLOR, HIDDEN_COLOR].includes(key) && !key.startsWith('{');

/** The colours and keys that change; null when none does. Keys with variables wait for the variables' values. */
export const recoloredConfig = (
  { fill, fillKey, stroke, strokeKey }: Values,
  colors: DesignColors,
): Values | null => {
  const newFillKey = fillKey || convertLegacyColorToKey(fill);
  const newStrokeKey = strokeKey || convertLegacyColorToKey(stroke);
  const newFill = convertKeyToColor(newFillKey, colors);
  const newStroke = convertKeyToColor(newStrokeKey, colors);
  const changes = {
    ...(fill && fill !== newFill && !newFillKey.startsWith('{') && { fill: newFill, fillKey: newFillKey }),
    ...(stroke !== newStroke &&
      stroke !== 'none' &&
      !newStrokeKey.startsWith('{') && { stroke: newStroke, strokeKey: newStrokeKey }),
  };
  return Object.keys(changes).length > 0 ? changes : null;
};
