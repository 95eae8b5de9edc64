import type { FabricObject, IText, Point } from 'fabric';
import type { Values } from '../../lib/values';
import { holdAnchor } from '../kinds/anchor';
import type { HandleDrag } from '../kinds/kind';
import { CurvedText, SMALLEST_ARC } from './CurvedText';
import { autoShrink, givenWidth } from './fit';

/** The gaps between the letters of a line belong to the text, the rest of its box doesn't. */
export const isAtLine = (object: FabricObject, { x, y }: Point, reach: number): boolean => {
  const text = object as IText;
  if (text.isEditing || text instanceof CurvedText) return true;
  let top = -text.height / 2;
  return text._textLines.some((_line, number) => {
    const start = text._getLineLeftOffset(number) - text.width / 2;
    const bottom = top + text.getHeightOfLine(number);
    const isInside =
      x >= start - reach &&
      x <= start + text.getLineWidth(number) + reach &&
      y >= top - reach &&
      y <= bottom + reach;
    top = bottom;
    return isInside;
  });
};

/** What a text does when one of its handles is dragged. */
export const dragTextHandle = (drag: HandleDrag): boolean => {
  const { target, action, originX } = drag.transform;
  if (target instanceof CurvedText) return holdAnchor(drag.transform, () => dragArc(target, drag));
  if (action !== 'resizing') return drag.scale();
  // When its lines break anew, the text grows away from the side by which it is held.
  return holdAnchor({ target, originX, originY: target.originY }, () => {
    const isChanged = drag.scale();
    const text = target as IText;
    if (!text.autoFit) return isChanged;
    // The library makes no box narrower than its line, which is about to be scaled.
    autoShrink(text);
    return true;
  });
};

/** From now on, fitting the text keeps to the size that the user has given it. */
export const keepTextSize = async (object: FabricObject, config: Values): Promise<void> => {
  if (!(object instanceof CurvedText))
    object.set({ staticWidth: givenWidth(object, config), scaleMax: object.scaleX });
};

const dragArc = (text: CurvedText, { scale }: HandleDrag): boolean => {
  const { scaleX, scaleY, width, height, path } = text;
  if (!path || !scale()) return false;
  const stretched = (length: number, before: number, by: number): number =>
    Math.max(SMALLEST_ARC, before * by - (before - length)) / length;
  const byWidth = stretched(path.width, width, text.scaleX / scaleX);
  const byHeight = stretched(path.height, height, text.scaleY / scaleY);
  text.set({ scaleX, scaleY });
  text.stretchArc(byWidth, byHeight);
  return true;
};
