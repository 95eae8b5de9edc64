/*
 * Connects texts on the canvas with the functions that lay them out, size them and fit them. A
 * changed setting runs its rule first, and `drawAfterChange` then lays the text out by its record,
 * which is why many rules do nothing. A new text gets its point size before its width, and its
 * place last, since each step builds on the scale or height left by the one before.
 */
import { type FabricObject, type FabricText, IText } from 'fabric';
import { CANVAS_DPI } from '../../model/windowDpi';
import { isStandIn } from '../images/StandIn';
import { calculateLabelDimensions } from '../labelDimensions';
import { CurvedText } from '../text/CurvedText';
import { changeTextType } from '../text/changeTextType';
import { fitText } from '../text/fit';
import { endAtEdge } from '../text/labelEdge';
import { fontOfNewTexts, newText } from '../text/newText';
import { calcFontSizeWithCanvasObject, changePtSize } from '../text/pointSize';
import { showText } from '../text/showText';
import { setStyledText } from '../text/styledText';
import { TextBox } from '../text/TextBox';
import { dragTextHandle, isAtLine, keepTextSize } from '../text/textHandles';
import type { KindOnCanvas, SettingRule } from './kind';
import { roomOnLabel } from './newObject';
import { setAutoFit, setFont, setPointSize, toggleMarkup } from './textSettings';

/** The text is laid out anew after each change, by its record. */
const byLayout: SettingRule = () => {};
const changeType: SettingRule = ({ object, config }) => changeTextType(object.uuid, object.canvas!, config);

/** The size of new texts, in points. */
const NEW_TEXT_SIZE = 12;

export const text: KindOnCanvas = {
  make: (context, content) => {
    const { uuid, canvas, state } = context;
    const { left, top, bottom, innerWidth } = roomOnLabel(state);
    const corner = { left: Math.round(left), top: Math.round(top) };
    const record = newText(context, fontOfNewTexts(state), content as string | null, corner);
    changePtSize(uuid, canvas, NEW_TEXT_SIZE, CANVAS_DPI / state.labelConfig.dpi);
    const object = canvas.getObjectByUUID(uuid)!;
    // The width is in the text's own units, before scaling: a room of 600 dots at a scale of 2
    // needs a width of 300.
    object.set({ width: innerWidth / object.scaleX });
    standAlone(object, bottom);
    return record;
  },

  show: (object, { record, substitution, state }) => {
    showText(object as IText, record, substitution, state.fonts);
    if (object instanceof TextBox) endAtEdge(object, calculateLabelDimensions(state.labelConfig).width / 2);
  },

  drawAfterChange: (edit) => {
    const textObject = edit.object as IText;
    // While the user types, the object holds the text with its markup, and laying it out by the
    // record would replace that.
    if (textObject.isEditing) return;
    // Fitting measures the lines as they are, so the new text has to be on the object first.
    edit.showText();
    fitText(textObject);
  },

  refresh: (object, { config }, { fonts }) => {
    if (!isStandIn(object)) setStyledText(object as FabricText, config.text, fonts);
  },

  // Gives null, so that nothing is stored, for a curved text and for a size that equals the
  // record's.
  measure: (config, object) => {
    if (object instanceof CurvedText) return null;
    const calcPtSize = calcFontSizeWithCanvasObject(object as IText);
    // A typed size is a text.
    return calcPtSize === Number(config.calcPtSize) ? null : { sizes: { calcPtSize }, isChanged: true };
  },

  isAt: isAtLine,
  dragHandle: dragTextHandle,
  hold: (object, visible) => object instanceof CurvedText && object.rescale(null, { visible }),
  sized: keepTextSize,
  proportions: () => 'always',
  snapAnchor: ({ originX, originY }) => [originX, originY],

  settings: {
    text: byLayout,
    capitalize: byLayout,
    substring: byLayout,
    removeEmptyLines: byLayout,
    removeEmptyLinesIgnorePunct: byLayout,
    splitByGrapheme: byLayout,
    calcPtSize: setPointSize,
    fontId: setFont,
    // These three are kept as tags in the text itself, so the rule stores a changed `text`.
    fontWeight: (edit) => toggleMarkup(edit, 'b'),
    fontStyle: (edit) => toggleMarkup(edit, 'i'),
    underline: (edit) => toggleMarkup(edit, 'u'),
    autoFit: setAutoFit,
    multiline: changeType,
    curved: changeType,
  },
};

/** Moves a new text down until it doesn't lie on another one; below the label's edge `bottom` begins the next column. */
const standAlone = (text: FabricObject, bottom: number): void => {
  // The start is kept for two uses: each new column begins at this `top`, and the end compares
  // with it to see whether the text has moved.
  const { left, top } = text;
  const height = Math.ceil(text.getScaledHeight());
  const others = text.canvas!.getObjects().filter((other) => other !== text && other instanceof IText);
  const boxes = others.map((other) => other.getBoundingRect());
  const isTaken = () =>
    boxes.some((other) => {
      // An overlap of up to a dot is allowed. With a height of 50 and another such text at the
      // same top of -100, one step down to -50 is enough.
      const isBelow = text.top > other.top + other.height - 1;
      const isAbove = text.top + height < other.top + 1;
      // Texts count when their left edges are less than a dot apart. One in the next column, 10
      // dots further, is therefore free to lie over those of the first.
      return Math.abs(other.left - text.left) < 1 && !isBelow && !isAbove;
    });
  while (isTaken()) {
    text.top += height;
    if (text.top + height > bottom) text.set({ left: text.left + COLUMN, top });
  }
  // Assigning `top` doesn't update the corners that the canvas library uses to find the object
  // under the pointer.
  if (text.left !== left || text.top !== top) text.setCoords();
};

/** How far such texts lie beside each other, in dots. */
const COLUMN = 10;
