import type { Bounds } from '../types';

// Where new windows stand. Everything is in pixels of the screen.

/** The size of a window that was not given one. */
export const NEW_SIZE = { width: 1110, height: 768 };

/** How far a new window stands from the one before it: that one's title stays in sight. */
const STEP = 28;

/** What the system's title takes of the height. */
const TITLE = 32;

/** The lowest titles there are: under them a window stands at the very top. */
const LOW_TITLE = 20;

/** Whether a window of these bounds can stay where it stands: the system may have moved it to have its title in sight. */
export const isInPlace = (bounds: Bounds, place: Bounds): boolean =>
  bounds.width === place.width &&
  bounds.height === place.height &&
  Math.abs(bounds.x - place.x) <= TITLE &&
  Math.abs(bounds.y - place.y) <= TITLE;

export type Size = Pick<Bounds, 'width' | 'height'>;

/** Where a window's bounds may lie. On Linux the title stands above them, elsewhere they hold it. */
const roomUnderTitle = (area: Bounds, title = LOW_TITLE): Bounds =>
  process.platform === 'linux' ? { ...area, y: area.y + title, height: area.height - title } : area;

/** The size itself, or the least one that a window may have, as far as its screen has room for it. */
export const sizeAtLeast = (size: Size, least?: Size, free?: Bounds): Size => {
  const room = free && roomUnderTitle(free);
  const grown = (side: keyof Size): number =>
    Math.max(size[side], Math.min(least?.[side] ?? 0, room?.[side] ?? Number.POSITIVE_INFINITY));
  return { width: grown('width'), height: grown('height') };
};

/** A place for a new window: in the middle of the free area, or beside the window used last, and never on another. */
export const newWindowPlace = (size: Size, free: Bounds, taken: readonly Bounds[], last?: Bounds): Bounds => {
  const area = roomUnderTitle(free, TITLE);
  const width = Math.min(size.width, area.width);
  const height = Math.min(size.height, area.height);
  const room = { x: area.width - width, y: area.height - height };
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

/**
 * The place itself when the window isn't larger than the area and its title can be seen and grasped, else the nearest
 * one that fits into the area.
 */
export const placeInSight = (place: Bounds, free: Bounds): Bounds => {
  const seen = Math.min(place.x + place.width, free.x + free.width) - Math.max(place.x, free.x);
  const area = roomUnderTitle(free);
  const width = Math.min(place.width, area.width);
  const height = Math.min(place.height, area.height);
  const fits = width === place.width && height === place.height;
  if (fits && seen >= 100 && place.y >= area.y && place.y <= area.y + area.height - TITLE) return place;
  return {
    x: Math.max(area.x, Math.min(place.x, area.x + area.width - width)),
    y: Math.max(area.y, Math.min(place.y, area.y + area.height - height)),
    width,
    height,
  };
};
