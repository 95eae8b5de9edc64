/*
 * Builds a text box with default settings, puts it on the canvas and returns the record that
 * describes it. The same placement values go into both, and the caller's options are then laid
 * over those of the object. The font id comes from the caller.
 */
import type { IText } from 'fabric';
import { DEFAULT_FONT_ID, ELEMENT_TEXT } from '../../model/constants';
import { type AppStateRecord, CanvasObjectRecord } from '../../model/records';
import { convertKeyToColorWithState, HIDDEN_COLOR, INK_COLOR } from '../colors';
import type { CreationContext } from '../fabricSetup';
import { TextBox } from './TextBox';

export const DEFAULT_TEXT = 'text';

const DEFAULT_WIDTH_MULTIPLIER = 4;
/**
 * Caps the starting width: a box that measures 50 starts at 200, one that measures 100 at 300.
 */
const MAX_WIDTH = 300;

export const fontOfNewTexts = ({ settings, fonts }: AppStateRecord): string => {
  const fontId = settings.DEFAULT_FONT || DEFAULT_FONT_ID;
  // A font without data gives way to the first sorted one, and an empty list to common families.
  return fonts.data[fontId] ? fontId : (fonts.sorted[0] ?? 'Arial, Helvetica, sans-serif');
};

/** Adds a text box to the canvas and gives its record. */
export const newText = (
  { uuid, canvas, state }: CreationContext,
  fontId: string,
  initialText?: string | null,
  options: Partial<IText> = {},
): CanvasObjectRecord => {
  const text = initialText || DEFAULT_TEXT;
  const textObject = new TextBox(text);
  const placement = {
    fill: state ? convertKeyToColorWithState(INK_COLOR, state) : '#000000',
    originX: 'left',
    originY: 'top',
    textAlign: 'left',
    charSpacing: textObject.charSpacing,
    lineHeight: 0.9,
    splitByGrapheme: false,
  } as const;
  // With cutsWords set, endAtEdge leaves the box alone. The width is worked out before set runs,
  // so it comes from the box as constructed, not from size 40 and the given font.
  textObject.set({
    cutsWords: true,
    ...placement,
    uuid,
    strokeWidth: 0,
    fontSize: 40,
    fontFamily: fontId,
    angle: 0,
    lockSkewingX: true,
    lockSkewingY: true,
    lockUniScaling: true,
    width: Math.min(textObject.width * DEFAULT_WIDTH_MULTIPLIER, MAX_WIDTH),
    ...options,
  });
  canvas.add(textObject);
  return CanvasObjectRecord({
    id: uuid,
    type: ELEMENT_TEXT,
    config: {
      ...placement,
      fontId,
      fillKey: INK_COLOR,
      text,
      lastText: text,
      stroke: null,
      strokeKey: HIDDEN_COLOR,
      strokeWidth: 0,
      multiline: true,
      curved: false,
    },
  });
};
