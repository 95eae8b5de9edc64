import { breaksInWords } from './lineBreaks';
import type { TextBox } from './TextBox';

// Texts of earlier versions never end a line inside a Japanese, Chinese or Thai word. That is how they were set up, as
// long as the label shows all of it.

/** Ends the lines of such a text at the label's edge, which is so far from its middle, when it would run over that. */
export const endAtEdge = (text: TextBox, edge: number): void => {
  const isSettled =
    text.cutsWords || text.endsAtEdge || text.isEditing || text.autoFit || text.splitByGrapheme;
  if (isSettled || text.angle % 360 !== 0 || !breaksInWords(text.text)) return;
  const left = text.getPointByOrigin('left', 'center').x;
  const right = left + text.getScaledWidth();
  const free = text.getScaledWidth() - text.calcTextWidth() * text.scaleX;
  const before = text.textAlign === 'center' ? free / 2 : text.textAlign === 'right' ? free : 0;
  if (left + before >= -edge - ROUNDING && right - free + before <= edge + ROUNDING) return;
  const rooms: Readonly<Record<string, number>> = { left: edge - left, right: right + edge };
  const room = rooms[text.originX] ?? edge * 2 - Math.abs(left + right);
  if (room <= 0) return;
  const asked = text.askedWidth ?? text.width;
  text.endsAtEdge = true;
  text.set('width', Math.min(asked, room / text.scaleX));
  text.askedWidth = asked;
  text.setCoords();
};

/** In dots. */
const ROUNDING = 1;

/** Other words may have room again. */
export const forgetEdge = (text: TextBox): void => {
  if (!text.endsAtEdge) return;
  text.endsAtEdge = false;
  text.set('width', text.askedWidth);
};
