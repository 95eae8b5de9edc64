// Which objects a moved one lines up with. Pure: the label's centre is the origin, one unit is a dot.

/** The upright box around an object: its middle, and half its sizes. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly halfWidth: number;
  readonly halfHeight: number;
}

/** A line that shows what is lined up: an upright one lies at an x, a level one at a y. */
export interface Guide {
  readonly isUpright: boolean;
  readonly at: number;
  readonly from: number;
  readonly to: number;
}

export interface Alignment {
  readonly x: number;
  readonly y: number;
  readonly guides: readonly Guide[];
}

/** Objects that are so near are lined up: in dots, and in pixels of the screen where those are larger. */
const MARGIN = 4;
const MARGIN_ON_SCREEN = 3;

/** How far guides run past the objects that they join. */
const OVERHANG = 5;
const HALF_CENTRE_LINE = 1000;

/** One axis of two boxes: where they are along it, and their extent across it. */
interface Axis {
  readonly at: number;
  readonly half: number;
  readonly across: number;
  readonly halfAcross: number;
}

const axisOf = ({ x, y, halfWidth, halfHeight }: Box, isUpright: boolean): Axis =>
  isUpright
    ? { at: x, half: halfWidth, across: y, halfAcross: halfHeight }
    : { at: y, half: halfHeight, across: x, halfAcross: halfWidth };

interface Match {
  /** Where the moved box's middle comes to lie. */
  readonly at: number;
  readonly guide: Guide;
}

/**
 * Where the moved box comes to lie among the others, which are given top first. Null stands for the moved one itself.
 * The last match counts: what lies lower wins over what lies higher, and the label's centre only over higher ones.
 */
export const align = (moved: Box, stack: readonly (Box | null)[], zoom: number): Alignment => {
  const margin = Math.max(MARGIN, Math.floor(MARGIN_ON_SCREEN / zoom));
  const [x, y] = [true, false].map((isUpright) => {
    const axis = axisOf(moved, isUpright);
    const matches = stack.flatMap((other) => [
      ...centreMatch(axis, isUpright, margin),
      ...(other ? edgeMatches(axis, axisOf(other, isUpright), isUpright, margin) : []),
    ]);
    const at = matches.at(-1)?.at ?? axis.at;
    // Of several that were near, only those are lined up that agree.
    const guides = matches.filter((match) => Math.abs(match.at - at) < 0.5).map(({ guide }) => guide);
    return { at, guides };
  }) as [{ at: number; guides: Guide[] }, { at: number; guides: Guide[] }];
  return { x: x.at, y: y.at, guides: [...x.guides, ...y.guides] };
};

const isNear = (a: number, b: number, margin: number): boolean =>
  Math.abs(Math.round(a) - Math.round(b)) <= margin;

const centreMatch = ({ at }: Axis, isUpright: boolean, margin: number): Match[] =>
  isNear(at, 0, margin)
    ? [{ at: 0, guide: { isUpright, at: 0, from: -HALF_CENTRE_LINE, to: HALF_CENTRE_LINE } }]
    : [];

/** Middles, then near edges, then far edges. */
const edgeMatches = (moved: Axis, other: Axis, isUpright: boolean, margin: number): Match[] =>
  [0, -1, 1].flatMap((side) => {
    const line = other.at + side * other.half;
    if (!isNear(moved.at + side * moved.half, line, margin)) return [];
    const ends = [moved, other].flatMap(({ across, halfAcross }) => [
      across - halfAcross - OVERHANG,
      across + halfAcross + OVERHANG,
    ]);
    const guide = { isUpright, at: line, from: Math.min(...ends), to: Math.max(...ends) };
    return [{ at: line - side * moved.half, guide }];
  });
