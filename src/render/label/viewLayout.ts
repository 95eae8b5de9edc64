import { roundUp } from '../../lib/numbers';

// How large the canvases are in a view of some size, and on which sides the view scrolls. Pure.

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface ViewLayout extends Size {
  readonly scrollsX: boolean;
  readonly scrollsY: boolean;
}

/** Room around the zoomed label, in pixels of the screen. */
const LabelPadding = 200;
/** Room that the feed arrow takes on the side where it shows. */
const ARROW_PADDING = 120;
const SCROLL_BAR_ALLOWANCE = 10;
/** How much of the padding a view may lack before it scrolls: the fitting zoom fills it to the pixel. */
const TIGHTER_BY = 20;

/** The zoom at which the whole label shows. `turned` labels have the arrow at their right side. */
export const fittingZoom = (room: Size, label: Size, turned: boolean): number =>
  Math.min(
    room.width / (label.width + 2 * LabelPadding + (turned ? ARROW_PADDING : 0)),
    room.height / (label.height + 2 * LabelPadding + (turned ? 0 : ARROW_PADDING)),
  );

export const layOutView = (room: Size, label: Size, zoom: number): ViewLayout => {
  // A small view of the label has smaller margins, so that the whole label shows without scroll bars.
  const padding = LabelPadding * Math.min(1, 2 * zoom);
  const content = { width: label.width * zoom + padding, height: label.height * zoom + padding };
  const fits = (length: number, roomForIt: number): boolean => length - TIGHTER_BY <= roomForIt;
  // A scroll bar takes room from the other side, which may then need one as well.
  const tooHigh = !fits(content.height, room.height);
  const scrollsX = !fits(content.width, room.width - (tooHigh ? SCROLL_BAR_ALLOWANCE : 0));
  const scrollsY = tooHigh || (scrollsX && !fits(content.height, room.height - SCROLL_BAR_ALLOWANCE));
  return {
    scrollsX,
    scrollsY,
    width: scrollsX ? Math.max(room.width, Math.floor(content.width)) : room.width,
    height: scrollsY ? Math.max(room.height, Math.floor(content.height)) : room.height,
  };
};

/**
 * How far objects move on one axis when the label gets another length, to keep their distance from the anchor. They
 * move by whole dots, as the label's printed picture does.
 */
export const shiftFor = (anchor: string, before: number, after: number): number => {
  const start = (length: number): number => Math.round(-length / 2);
  const end = (length: number): number => start(length) + roundUp(length);
  if (anchor === 'left' || anchor === 'top') return start(after) - start(before);
  return anchor === 'right' || anchor === 'bottom' ? end(after) - end(before) : 0;
};
