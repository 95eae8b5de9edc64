import { type FabricObject, type FabricText, IText, Point, type StaticCanvas } from 'fabric';
import { CurvedText } from './CurvedText';
import { leftOfLine } from './rightToLeft';

/** How much of a letter's size may lie beyond the edge: letters have room around them, and lines below them. */
const TOLERANCE = 0.3;

/** Whether letters of a text lie beyond the edge of the label that the canvas shows: "617." in place of "617.25". */
export const isTextCutOff = (object: FabricObject, canvas: StaticCanvas): boolean => {
  if (!(object instanceof IText) || object instanceof CurvedText) return false;
  const matrix = object.calcTransformMatrix();
  const [, , , , x, y] = canvas.viewportTransform;
  const { x: scale } = object.getObjectScaling();
  const margin = TOLERANCE * object.fontSize * scale;
  const isOutside = (place: number, length: number) => place < -margin || place > length + margin;
  return linesOf(object as FabricText).some((corners) =>
    corners.some((corner) => {
      const point = corner.transform(matrix);
      return isOutside(point.x + x, canvas.width) || isOutside(point.y + y, canvas.height);
    }),
  );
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
