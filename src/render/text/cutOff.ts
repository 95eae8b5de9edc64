import { type FabricObject, type FabricText, IText, Point, type StaticCanvas } from 'fabric';
import { CurvedText } from './CurvedText';
import { leftOfLine } from './rightToLeft';

/** How much of a letter's size may lie beyond the edge: letters have room around them, and lines below them. */
const TOLERANCE = 0.3;

/** How far letters of a text lie beyond the edge of the label that the canvas shows: "617." in place of "617.25". */
export const textCutOff = (object: FabricObject, canvas: StaticCanvas): number => {
  if (!(object instanceof IText) || object instanceof CurvedText) return 0;
  const matrix = object.calcTransformMatrix();
  const [, , , , x, y] = canvas.viewportTransform;
  const { x: scale } = object.getObjectScaling();
  const margin = TOLERANCE * object.fontSize * scale;
  const beyond = (place: number, length: number) => Math.max(-place, place - length) - margin;
  const corners = linesOf(object as FabricText).flat();
  return corners.reduce((most, corner) => {
    const point = corner.transform(matrix);
    return Math.max(most, beyond(point.x + x, canvas.width), beyond(point.y + y, canvas.height));
  }, 0);
};

/** The corners of each line with letters, from the text's middle. */
const linesOf = (text: FabricText): Point[][] => {
  let top = text._getTopOffset();
  return text._textLines.flatMap((letters, line) => {
    const above = top;
    top += text.getHeightOfLine(line);
    const width = text.getLineWidth(line);
    if (!letters.join('').trim() || width === 0) return [];
    const left = leftOfLine(text, line);
    const bottom = above + text.fontSize;
    return [
      [
        new Point(left, above),
        new Point(left + width, above),
        new Point(left, bottom),
        new Point(left + width, bottom),
      ],
    ];
  });
};
