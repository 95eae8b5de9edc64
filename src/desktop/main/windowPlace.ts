import type { Bounds } from '../types';

// Where new windows stand. Everything is in pixels of the screen.

/** How far a new window stands from the one before it: that one's title stays in sight. */
const STEP = 28;

/** What the system's frame adds to a window's height. */
const FRAME = 32;

type Size = Pick<Bounds, 'width' | 'height'>;

/** A place for a new window: in the middle of the free area, or beside the window used last, and never on another. */
export const newWindowPlace = (size: Size, area: Bounds, taken: readonly Bounds[], last?: Bounds): Bounds => {
  const width = Math.min(size.width, area.width);
  const height = Math.min(size.height, area.height - FRAME);
  const room = { x: area.width - width, y: area.height - FRAME - height };
  const isTaken = (x: number, y: number) =>
    taken.some((other) => Math.abs(other.x - x) < STEP && Math.abs(other.y - y) < STEP);
  let x = last ? last.x - area.x + STEP : Math.round(room.x / 2);
  let y = last ? last.y - area.y + STEP : Math.round(room.y / 2);
  for (let tries = 0; ; tries++) {
    if (x < 0 || x > room.x) x = 0;
    if (y < 0 || y > room.y) y = 0;
    // On a full screen windows have to lie on each other.
    if (tries === 100 || !isTaken(area.x + x, area.y + y))
      return { x: area.x + x, y: area.y + y, width, height };
    x += STEP;
    y += STEP;
  }
};

/** The place itself when its title can be seen and grasped, else the nearest one that fits into the area. */
export const placeInSight = (place: Bounds, area: Bounds): Bounds => {
  const seen = Math.min(place.x + place.width, area.x + area.width) - Math.max(place.x, area.x);
  const isInSight = seen >= 100 && place.y >= area.y && place.y <= area.y + area.height - FRAME;
  if (isInSight) return place;
  const width = Math.min(place.width, area.width);
  const height = Math.min(place.height, area.height - FRAME);
  return {
    x: Math.max(area.x, Math.min(place.x, area.x + area.width - width)),
    y: Math.max(area.y, Math.min(place.y, area.y + area.height - FRAME - height)),
    width,
    height,
  };
};
