import { ActiveSelection, type FabricObject, Point, type TransformActionHandler } from 'fabric';
import type { LabelConfigRecord } from '../../model/records';
import { kindOnCanvas } from '../../render/kinds/kinds';
import type { Guides } from '../guides/Guides';
import { type Snap, toGrid, toWholeDots } from './grid';

/**
 * What the pointer does to an object that it drags: onto the grid, and onto what it lines up with. With Ctrl or Cmd
 * held, the object goes wherever the pointer is.
 */
export const moveObject = (
  target: FabricObject,
  label: LabelConfigRecord,
  guides: Guides,
): TransformActionHandler => {
  const snapToGrid = toGrid(label);
  const place = placing(target);
  guides.begin(target);
  return (event, { ex, ey }, x, y) => {
    const way = new Point(x - ex, y - ey);
    if (target.lockMovementX) return false;
    const isFree = event.ctrlKey || event.metaKey;
    const before = target.getXY();
    place(way, isFree ? toWholeDots : snapToGrid);
    if (isFree) guides.clear();
    else guides.catch(target);
    return !target.getXY().eq(before);
  };
};

/** Puts the object so far from where it stands now, with the point on the grid that is meant by its place. */
const placing = (target: FabricObject): ((way: Point, snap: Snap) => void) => {
  const [originX, originY] = snapAnchor(target);
  const start = target.getPointByOrigin(originX, originY);
  if (target instanceof ActiveSelection) {
    // Its objects stand on whole dots, and shall again.
    const middle = target.getCenterPoint();
    return (way, snap) => {
      const shift = toWholeDots(snap(start.add(way)).subtract(start));
      target.setPositionByOrigin(middle.add(shift), 'center', 'center');
    };
  }
  return (way, snap) => target.setPositionByOrigin(snap(start.add(way)), originX, originY);
};

const snapAnchor = (target: FabricObject) =>
  target instanceof ActiveSelection
    ? (['left', 'top'] as const)
    : (kindOnCanvas(target).snapAnchor?.(target) ?? (['left', 'top'] as const));
