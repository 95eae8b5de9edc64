/*
 * Turns the geometry of a sheet into pixel sizes and SVG paths. drawSheet picks one scale for both
 * axes, asks positionFor for one place after another and adds each outline to the path of its
 * colour, so a page needs at most three paths however many labels it has. The arrow uses the same
 * scale and gets its sign from arrowFor. Sheet and label have to be in the same unit, since one
 * factor converts both.
 */
import {
  parseFillOrder,
  positionFor,
  type SheetGeometry,
  type SheetLabelSize,
  type SheetPosition,
} from '../../model/sheets';

export const DisplayStyle = {
  pageColor: '#DDD',
  labelColor: '#FFF',
  labelColorPrinted: '#2185D0',
  labelColorSkipped: '#AAA',
  labelStroke: '#333',
  maxWidth: 200,
  maxHeight: 230,
} as const;

/** Labels that are so many are too small to be told apart. */
const MOST_DRAWN = 10_000;

interface SheetToDraw {
  readonly sheet: SheetGeometry;
  readonly label: SheetLabelSize;
  readonly places: number;
  /** Places that stay empty, and labels to print behind them. */
  readonly skip: number;
  readonly copies: number;
  readonly direction: unknown;
}

export interface SheetDrawing {
  readonly width: number;
  readonly height: number;
  /** The outlines of labels of one colour, as one path. */
  readonly labels: readonly { readonly color: string; readonly path: string }[];
  /** Stands on the first label and points to the next. */
  readonly arrow: {
    readonly text: string;
    readonly x: number;
    readonly y: number;
    readonly size: number;
  } | null;
}

/** A page to scale, in pixels. */
export const drawSheet = ({ sheet, label, places, skip, copies, direction }: SheetToDraw): SheetDrawing => {
  // The smaller factor keeps both sides within the limits: 8.5 by 11 gives min(23.5, 20.9).
  const scale = Math.min(DisplayStyle.maxWidth / sheet.width, DisplayStyle.maxHeight / sheet.height);
  const [width, height] = [label.width * scale, label.height * scale];
  // Half the shorter side is the largest radius that fits. A roundness above 1 is cut to 1, or the
  // straight pieces in `outline` would get negative lengths.
  const radius = (Math.min(width, height) * Math.min(label.roundness, 1)) / 2;
  // A Map keeps the order of insertion, so skipped labels come first, then printed ones, then the
  // rest; SVG paints later paths over earlier ones.
  const paths = new Map([
    [DisplayStyle.labelColorSkipped, ''],
    [DisplayStyle.labelColorPrinted, ''],
    [DisplayStyle.labelColor, ''],
  ] as [string, string][]);
  for (let index = 0; index < Math.min(places, MOST_DRAWN); index++) {
    const place = positionFor(label, sheet, index, direction);
    // Without a position the page has no more room, and fewer labels than `places` are drawn.
    if (!place) break;
    const color = colorOf(index, skip, copies);
    paths.set(color, paths.get(color)! + outline(place, scale, width, height, radius));
  }
  // Looked up apart from the loop, so the arrow doesn't depend on how many labels are drawn. Where
  // there is no position, the arrow is left out.
  const first = positionFor(label, sheet, skip, direction);
  return {
    width: sheet.width * scale + 1,
    height: sheet.height * scale + 2,
    labels: [...paths].flatMap(([color, path]) => (path ? { color, path } : [])),
    arrow: first && {
      text: arrowFor(direction),
      x: first.x * scale + width / 2,
      y: first.y * scale + height / 2,
      size: Math.max(9, Math.min(width * 0.55, height * 0.72)),
    },
  };
};

/**
 * With 3 skipped and 2 copies, places 0 to 2 are skipped, 3 and 4 print, and those from 5 on stay
 * plain.
 */
const colorOf = (index: number, skip: number, copies: number): string => {
  if (index < skip) return DisplayStyle.labelColorSkipped;
  return index < skip + copies ? DisplayStyle.labelColorPrinted : DisplayStyle.labelColor;
};

const outline = (
  { x, y }: SheetPosition,
  scale: number,
  width: number,
  height: number,
  r: number,
): string => {
  const [across, down] = [width - 2 * r, height - 2 * r];
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  // Starts behind the top left corner and runs clockwise, with a quarter arc after each straight
  // side. A radius of 0 leaves a plain rectangle.
  return `M${x * scale + r} ${y * scale}h${across}${corner(r, r)}v${down}${corner(-r, r)}h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}z`;
};

/** The direction in which labels follow each other. */
export const arrowFor = (direction: unknown): string => {
  // Only the start along the filling axis counts: rows look at `hStart`, columns at `vStart`.
  const { axis, hStart, vStart } = parseFillOrder(direction);
  if (axis === 'rows') return hStart === 'right' ? '←' : '→';
  return vStart === 'bottom' ? '↑' : '↓';
};
